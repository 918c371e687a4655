// Makes and destroys units of teams, by their kind.
#pragma once
#include "eng/units/unit.h"

inline constexpr Ptr<VirtualSlot> actor_vtable{0x8004F760};       // [36] only constructors and the destructor store it
inline constexpr Ptr<VirtualSlot> unit_vtable{0x8004F900};        // [37]
inline constexpr Ptr<VirtualSlot> unit1_vtable{0x8004FA28};       // [37]
inline constexpr Ptr<VirtualSlot> unit2_vtable{0x8004FB50};       // [37]
inline constexpr Ptr<VirtualSlot> unit3_vtable{0x8004FC78};       // [37]
inline constexpr Ptr<VirtualSlot> unit4_vtable{0x8004FDA0};       // [37]
inline constexpr Ptr<VirtualSlot> unit5_vtable{0x8004FEC8};       // [37]
inline constexpr Ptr<VirtualSlot> unit6_vtable{0x8004FFF0};       // [37]
inline constexpr Ptr<VirtualSlot> unit7_vtable{0x80050118};       // [37]
inline constexpr Ptr<VirtualSlot> large_unit_vtable{0x800502C0};  // [36]
inline constexpr Ptr<VirtualSlot> unit8_vtable{0x800503E0};       // [36]
inline constexpr Ptr<VirtualSlot> unit9_vtable{0x80050500};       // [36]

// Leaves the team, silences the unit and destroys its mind, weapon and base parts.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, u32 flags)> eng_actor_dtor{0x80052318};
// Prepares a record of the pool, once.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record)> eng_unit_ctor_default{0x8005CA30};
// Makes a unit, with model, shape and mind.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit_ctor{0x8005CA8C};
// Destroys a unit; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit_dtor{0x8005CE4C};
// Takes a unit out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit)> eng_unit_leave_world{0x8005CF14};
// Makes a unit of class 1.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit1_ctor{0x80062D24};
// Makes a unit of class 2.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit2_ctor{0x80062DF8};
// Makes a unit of class 3.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit3_ctor{0x80063330};
// Makes a unit of class 4.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit4_ctor{0x800639C0};
// Makes a unit of class 5.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit5_ctor{0x80063D08};
// Makes a unit of class 6.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit6_ctor{0x80063F38};
// Makes a unit of class 7: protected, without shape and lower body.
constexpr GameRoutine<Ptr<Unit>(CpuState&, Ptr<Unit> record, bool is_registered)> eng_unit7_ctor{0x80064A64};

// --- By kind ---------------------------------------------------------------------------------------
// Makes a unit of a team. Null for a kind without a class.
constexpr GameRoutine<Ptr<Unit>(CpuState&, u16 kind)> eng_unit_create{0x8006E91C};
// Makes a unit that the level places. Null for a kind without a class.
constexpr GameRoutine<Ptr<Actor>(CpuState&, u16 kind)> eng_object_create{0x8006EF14};

// --- Called by address alone -----------------------------------------------------------------------
// 0: its category is that of units.
constexpr GameRoutine<u32(Ptr<Unit>)> eng_unit_query_false{0x8005CF04};
// 1: it is a unit of a team.
constexpr GameRoutine<u32(Ptr<Unit>)> eng_unit_query_true{0x8005CF0C};
// Destroys a unit of class 1.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit1_dtor{0x80062C84};
// Destroys a unit of class 2.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit2_dtor{0x80062D58};
// Destroys a unit of class 3.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit3_dtor{0x80063290};
// Destroys a unit of class 4.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit4_dtor{0x80063920};
// Destroys a unit of class 5.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit5_dtor{0x80063C68};
// Destroys a unit of class 6.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit6_dtor{0x80063E98};
// Destroys a unit of class 7.
constexpr GameRoutine<void(CpuState&, Ptr<Unit> unit, u32 flags)> eng_unit7_dtor{0x80064A10};
// 0.
constexpr GameRoutine<u32(Ptr<Unit>)> eng_unit7_query_false_a{0x80064EAC};
// 0.
constexpr GameRoutine<u32(Ptr<Unit>)> eng_unit7_query_false_b{0x80064EB4};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> unit_shape_offset{0x8004F880};      // offset of a new unit's collision shape
inline constexpr Ptr<Ram<u32>> unit_class_cases{0x80050D64};    // [55] by unit kind
inline constexpr Ptr<Ram<u32>> object_class_cases{0x80050E44};  // [51] by kind - 7
