// What units pick up and carry: blocks, bombs, and the effects of crates.
#pragma once
#include "eng/units/unit.h"

struct Crate;

inline constexpr Ptr<Ram<u8>> random_crate_kinds{0x800B0504};  // [8] what a crate of kind 83 can be

// Whether the unit carries a block or bomb.
constexpr GameRoutine<bool(Ptr<Actor> unit)> eng_unit_in_object{0x800521DC};
// Takes the block or bomb ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit_take_nearby_object{0x8005EB38};

// --- Crates ----------------------------------------------------------------------------------------
// Gives the unit what is in a crate. False: the crate stays.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit, Ptr<Crate> crate)> eng_unit_collect_crate{0x8005E244};
// Puts the unit under a crate's effect for a time, with its sound.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, s16 effect, s16 frames)> eng_unit_reset_sound{0x8005E9C4};
// Ends the crate's effect and its sound.
constexpr GameRoutine<void(Ptr<Unit> unit)> eng_object_stop_sound{0x8005EAF4};

// --- Called by address alone -----------------------------------------------------------------------
// Puts the block down ahead. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<Unit> unit)> eng_unit_put_down_object{0x8005ECD0};
// Breaks the block ahead into crates, or lights and kicks a bomb.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit_break_nearby_object{0x8005ED54};
// Places the carried block between the hands, or where it would go.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_hold_place{0x8005F6BC};
// Takes the block ahead, or strikes what else is there.
constexpr GameRoutine<bool(CpuState&, Ptr<Unit> unit)> eng_unit3_take_or_give{0x80063364};
// Places the carried block in front of it.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit6_hold_place{0x800644B8};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> crate_cases{0x8004F888};  // [23] by crate kind - 62
