// Objects in the world: how they enter and leave it, fall and slide, warm up, and are carried through transit zones.
#pragma once
#include "eng/objects/world_object.h"

// what everything warms up or cools down to; a shot as warm as that heats nothing
inline constexpr Ptr<Ram<s32>> level_temperature{0x800B32D4};
inline constexpr Ptr<Ram<s32>> highest_temperature{0x800B32FC};  // that hot ground heats to. Level data
inline constexpr Ptr<Ram<s32>> frost_factor{0x800B330C};  // 4096 / (-100 - level_temperature): 4096 is frozen through

// --- Motion ----------------------------------------------------------------------------------------
// Moves an object: drifts, falls, lands, slides down slopes.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object)> eng_object_move_step{0x8007353C};
// Warms or cools an object; heat puffs and does damage.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> object)> eng_object_fall_step{0x80073C88};
// Heats or cools an object; below -99 it freezes through.
constexpr GameRoutine<void(Ptr<WorldObject> object, s32 change, bool is_added)> eng_object_adjust_fall_speed{
    0x8007417C};

// --- Transits --------------------------------------------------------------------------------------
// A frame of the transit that an object is in, by its zone's kind.
constexpr GameRoutine<void(CpuState&, Ptr<HoldingObject> object)> eng_object_transit_step{0x800744C8};
// A frame's motion: a transit, or zones and the common step.
constexpr GameRoutine<void(CpuState&, Ptr<HoldingObject> object)> eng_object_motion_update{0x800755B0};
// Starts a transit when the object enters a zone. True: it did.
constexpr GameRoutine<bool(CpuState&, Ptr<HoldingObject> object)> eng_object_zone_check{0x80075D30};
// A frame of being swallowed by a pit and spat out by another.
constexpr GameRoutine<void(CpuState&, Ptr<HoldingObject> object, bool only_splashes)> eng_object_transit_pit{
    0x80075FA0};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> transit_cases{0x8005111C};  // [6] by zone kind
