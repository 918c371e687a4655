// Which unit a player's display and camera show.
#pragma once
#include "eng/match/player.h"
#include "eng/units/unit.h"

// From now on the player's display shows this unit; null: none.
void player_show_unit(CpuState&, Ptr<TeamInfo> player, Ptr<Unit> unit);
// The player's camera looks at the unit from afar, from the side that it has.
void player_look_at(Ptr<TeamInfo> player, Ptr<Actor> unit);
