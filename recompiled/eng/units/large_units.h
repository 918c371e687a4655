// Large units, which the computer drives. They swallow, toss and smash what is ahead.
#pragma once
#include "eng/units/unit.h"

// A large unit's frame: roars, swallows, may explode, then the common update.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_frame_step{0x80065268};
// Whether there is an object ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_object_ahead{0x8006564C};
// Throws the object ahead into the air.
constexpr GameRoutine<bool(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_launch_ahead{0x80065678};
// Destroys the object ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_break_ahead{0x800656EC};
// Kind 26 raises dust with one of its motions.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_dust_step{0x800661F8};
// Explodes when its time is up, with a crater.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_blast_step{0x800662B0};

// --- Construction ----------------------------------------------------------------------------------
// Prepares a record of the pool, once.
constexpr GameRoutine<Ptr<LargeUnit>(CpuState&, Ptr<LargeUnit> record)> eng_large_unit_ctor_default{0x80064EBC};
// Makes a large unit; it gets its model later.
constexpr GameRoutine<Ptr<LargeUnit>(CpuState&, Ptr<LargeUnit> record, bool is_registered)> eng_large_unit_ctor{
    0x80064F18};
// Destroys a large unit; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit, u32 flags)> eng_large_unit_dtor{0x800651DC};
// Takes a large unit out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_leave_world{0x80065248};
// Destroys a unit of class 8.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit, u32 flags)> eng_unit8_dtor{0x800663F8};
// Makes a unit of class 8.
constexpr GameRoutine<Ptr<LargeUnit>(CpuState&, Ptr<LargeUnit> record, bool is_registered)> eng_unit8_ctor{0x80066490};
// Makes a unit of class 9: takes blocks and swallows them.
constexpr GameRoutine<Ptr<LargeUnit>(CpuState&, Ptr<LargeUnit> record, bool is_registered)> eng_unit9_ctor{0x80066F8C};

// --- Called by address alone -----------------------------------------------------------------------
// 0.
constexpr GameRoutine<u32(Ptr<LargeUnit>)> eng_large_unit_query_false{0x80065238};
// 7: what kind of unit it is.
constexpr GameRoutine<u32(Ptr<LargeUnit>)> eng_large_unit_query_seven{0x80065240};
// Takes or kicks the block ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_take_object{0x80065390};
// Puts the block down ahead. Always 0.
constexpr GameRoutine<u16(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_put_down_object{0x80065590};
// Feels, tosses or smashes what is ahead, by the unit's abilities.
constexpr GameRoutine<bool(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_use_ahead{0x800655E8};
// Goes a quarter turn to one side.
constexpr GameRoutine<void(Ptr<LargeUnit> unit)> eng_large_unit_face_quarter_minus{0x8006574C};
// Goes a quarter turn to the other side.
constexpr GameRoutine<void(Ptr<LargeUnit> unit)> eng_large_unit_face_quarter_plus{0x80065768};
// Finds the model's parts by name and takes its box as shape.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_part_roles_setup{0x80065E20};
// Dies at once, with a cry.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_large_unit_die{0x800661AC};
// 0.
constexpr GameRoutine<u32(Ptr<LargeUnit>)> eng_large_unit_query_false_b{0x800661F0};
// Its frame: update, then landing on things, bouncing off and pushing out.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_unit8_frame_step{0x800664F8};
// 1.
constexpr GameRoutine<u32(Ptr<LargeUnit>)> eng_unit8_query_true{0x80066BF4};
// Strikes with one hand after the other. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<LargeUnit> unit)> eng_unit8_throw_alternate{0x80066BFC};
// Drops everything and starts the dying motion.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_unit8_die{0x80066D38};
// Destroys a unit of class 9.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit, u32 flags)> eng_unit9_dtor{0x80066EF4};
// Combo of three blows, the first a single one. Gives UnitAction bits.
constexpr GameRoutine<u16(CpuState&, Ptr<LargeUnit> unit)> eng_unit9_throw_triple{0x80066FD4};
// Places the taken block at the part that holds it.
constexpr GameRoutine<void(CpuState&, Ptr<LargeUnit> unit)> eng_unit9_hold_place{0x800672B8};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text large_second_hand_name{0x80050240};  // compared whole
inline constexpr Text large_first_hand_name{0x80050254};   // compared whole
inline constexpr Text large_torso_name_a{0x80050268};      // 9 characters compared
inline constexpr Text large_torso_name_b{0x80050274};      // 8 characters compared
inline constexpr Text large_torso_name_c{0x80050280};      // compared whole
inline constexpr Text large_other_name_a{0x8005028C};      // compared whole
inline constexpr Text large_other_name_b{0x800502A0};      // compared whole
inline constexpr Text large_holding_name{0x800502B4};      // 4 characters compared; the part that holds an object
