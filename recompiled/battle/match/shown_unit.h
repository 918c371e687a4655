// Which unit a player's display and camera show.
#pragma once
#include "battle/match/player.h"
#include "battle/units/unit.h"

// The camera of the player whose unit this is. Null: nobody's.
inline Ptr<Camera> player_camera(Ptr<Actor> unit) { return unit->player ? unit->player->camera : Ptr<Camera>{}; }
// From now on the player's display shows this unit; null: none.
void player_show_unit(CpuState&, Ptr<MatchPlayer> player, Ptr<Unit> unit);
// In missions the camera watches how the player's new unit arrives.
void player_watch_arrival(CpuState&, Ptr<MatchPlayer> player, Ptr<Unit> unit);
// The player's camera looks at the unit from afar, from the side that it has.
void player_look_at(Ptr<MatchPlayer> player, Ptr<Actor> unit);
