// Objects in motion: they fall, land, drift and slide, and warm up or cool down.
#pragma once
#include "battle/objects/world_object.h"

// what everything warms up or cools down to; a shot as warm as that heats nothing
inline constexpr Ptr<Ram<s32>> level_temperature{0x800B32D4};
constexpr s32 in_64ths(s32 degrees) { return s32(u32(degrees) * 64); }
constexpr s32 kFrozenTemperature = in_64ths(-100), kHotTemperature = in_64ths(50), kAblazeTemperature = in_64ths(75);
inline constexpr Ptr<Ram<s32>> highest_temperature{0x800B32FC};  // that hot ground heats to. Level data
inline constexpr Ptr<Ram<s32>> frost_factor{0x800B330C};  // 4096 / (-100 - level_temperature): 4096 is frozen through

// A frame's motion of who can enter transit zones: the transit that it is in, or zones and the common step.
void eng_object_motion_update(CpuState&, Ptr<HoldingObject> object);
// Moves an object: drifts, falls, lands, slides down slopes.
void eng_object_move_step(CpuState&, Ptr<WorldObject> object);
// Warms or cools an object; heat puffs and does damage.
void eng_object_temperature_update(CpuState&, Ptr<WorldObject> object);
// Heats or cools an object; below -99 it freezes through.
void eng_object_change_temperature(Ptr<WorldObject> object, s32 change, bool is_added);
