// The giant walker of level 30: it pulls units aboard, leaps, and carries objects off.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/units/unit.h"

inline constexpr Ptr<Ram<s32>> boarding_call_time{0x80117440};  // frames until the giant walker calls while units board

// Throws all riders and the cargo off.
void game_giant_unload(CpuState&, Ptr<GiantWalker> giant);
// The first unit that no player controls; null: none.
Ptr<Unit> game_giant_find_speaker();
// Lets that unit say something, from where the first team's leader is.
void game_giant_let_speak(CpuState&, Ptr<GiantWalker>, s16 cue);

// --- Leaps and loads -------------------------------------------------------------------------------
// Takes off for a point, unless it is near.
void game_giant_fly_to_point(Ptr<GiantWalker> giant, Ptr<Point> point);
// Takes off for an object, to lift it.
void game_giant_fly_to_object(Ptr<GiantWalker> giant, Ptr<WorldObject> target);
// The object that it carries; null: none.
Ptr<WorldObject> game_giant_carried_object(Ptr<GiantWalker> giant);
