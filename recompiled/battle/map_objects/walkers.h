// Motions and blows of map objects with legs.
#pragma once
#include "battle/map_objects/map_object.h"

struct MotionData;

inline constexpr Ptr<Ram<Ptr<MotionData>>> map_object_motion{0x80118084};    // packed poses of walkers
inline constexpr Ptr<Ram<Ptr<MotionData>>> giant_walker_motion{0x80118088};  // packed poses of the giant walker

// Starts a motion of the body (0) or an action (1).
void game_walker_start_motion(Ptr<Walker> walker, u32 motion, u16 slot, bool repeats, bool runs_forward);
// As game_walker_start_motion.
void game_giant_start_motion(Ptr<GiantWalker> giant, u32 motion, u16 slot, bool repeats, bool runs_forward);
// Whether its load stands on the ground and can be let go.
bool giant_has_put_down(const GiantWalker& giant);
