// The door to the effects: shows one of 22 kinds at a point, or what a shot's launch, flight and burst look like.
#pragma once
#include "game/weapons/shot.h"

// Makes the effects of one of 22 kinds at a point, if it is visible.
constexpr GameRoutine<void(CpuState&, u32 kind, Ptr<Point> position, Ptr<ShortVector> vector)> eng_effect_spawn{
    0x800822C8};

// --- Of shots --------------------------------------------------------------------------------------
// Shows a small shot's impact.
constexpr GameRoutine<void(CpuState&, u32, Ptr<Shot> shot)> eng_object_spawn_low_effect{0x8008337C};
// Shows that a shot is fired, by its kind.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> eng_effect_spawn_checked{0x80083404};
// Shows a shot's burst, by its kind.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> eng_effect_burst_create{0x80083498};
// Leaves a trail behind a shot whose kind has one.
constexpr GameRoutine<void(CpuState&, Ptr<Shot> shot)> eng_object_effect_spawn{0x80083654};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> effect_cases{0x800512A0};  // [22] by effect kind, code addresses in eng_effect_spawn
inline constexpr Ptr<Ram<u32>> launch_effect_cases{0x800512F8};  // [57] by shot kind
inline constexpr Ptr<Ram<u32>> burst_effect_cases{0x800513E0};   // [82] by shot kind - 2
