// What ground and air do to a unit: steps, splashes, frost, smoke, drifting.
#pragma once
#include "eng/units/unit.h"

// In which frames of the lower body's motion a foot comes down
struct StepFrames {
    Ram<s16> actions;      // UnitAction bits that the entry is for
    Ram<s16> first_foot;   // frame of the first sound
    Ram<s16> second_foot;  // frame of the second sound
};
static_assert(sizeof(StepFrames) == 6);

// Plays a step's sound in the frames in which a foot comes down.
constexpr GameRoutine<void(Ptr<Actor> unit, s16 first_sound, s16 second_sound)> eng_unit_step_sound{0x800524E0};
// What the ground under a unit does: splashes, steps, heat.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_ground_effects{0x800525D0};
// An inflated unit swells, drifts and slowly loses its air.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_float_step{0x80052DA0};
// Tints the palette of a unit that is colder than the level.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_clut_tint{0x8005C384};

// --- Called by address alone -----------------------------------------------------------------------
// A badly damaged unit smokes and complains.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit)> eng_unit_low_health_smoke{0x8005445C};
// Throws sparks instead of smoke when damaged.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit2_damage_sparks{0x80063140};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<StepFrames> step_frames{0x8004F438};  // [3]
// [8] code addresses in eng_unit_ground_effects by ground kind
inline constexpr Ptr<Ram<u32>> ground_effect_cases{0x8004F450};
inline constexpr Ptr<Ram<u32>> frost_colour{0x8004F750};  // [3] red, green, blue of frozen units, 0 to 31 each
