// The giant walker of level 30: it pulls units aboard, leaps, and carries objects off.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

inline constexpr Ptr<Ram<s32>> boarding_call_time{0x80117440};  // frames until the giant walker calls while units board

// Throws all riders and the cargo off.
void game_carrier_unload(CpuState&, Ptr<GiantWalker> giant);
// The first unit that no player controls; null: none.
Ptr<Unit> game_mapobj_j_find_unit();
// Lets that unit say something, from where the first team's leader is.
void game_mapobj_j_unit_cue(CpuState&, Ptr<GiantWalker>, s16 cue);

// --- Leaps and loads -------------------------------------------------------------------------------
// Takes off for a point, unless it is near.
void game_mapobj_j_link_step(Ptr<GiantWalker> giant, Ptr<Point> point);
// Takes off for an object, to lift it.
void game_mapobj_j_link(Ptr<GiantWalker> giant, Ptr<WorldObject> target);
// The object that it carries; null: none.
Ptr<WorldObject> game_object_word_1820(Ptr<GiantWalker> giant);
