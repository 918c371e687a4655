// Makes and destroys the units that a level places, in four classes and a common one.
#pragma once
#include "eng/units/unit.h"

inline constexpr Ptr<VirtualSlot> object1_vtable{0x80050628};      // [39]
inline constexpr Ptr<VirtualSlot> object2_vtable{0x80050760};      // [39]
inline constexpr Ptr<VirtualSlot> object3_vtable{0x80050898};      // [39]
inline constexpr Ptr<VirtualSlot> placed_unit_vtable{0x800509D8};  // [39]
inline constexpr Ptr<VirtualSlot> object4_vtable{0x80050B10};      // [39]

// Makes a placed unit of class 1, with a shape of its own.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record, bool is_registered)> eng_object1_ctor{
    0x800674D4};
// Destroys a placed unit of class 2.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, u32 flags)> eng_object2_dtor{0x80067660};
// Makes a placed unit of class 2.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record, bool is_registered)> eng_object2_ctor{
    0x800676F8};
// Makes a placed unit of class 3, which can take blocks.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record, bool is_registered)> eng_object3_ctor{
    0x80067858};
// Prepares a record of the pool, once.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record)> eng_placed_unit_ctor_default{0x800681D0};
// Makes a placed unit: a cylinder that stands idle, without model.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record, bool is_registered)> eng_placed_unit_ctor{
    0x8006822C};
// Destroys a placed unit; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, u32 flags)> eng_placed_unit_dtor{0x80068548};
// Takes a placed unit out of the world.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit)> eng_placed_unit_leave_world{0x800685F0};
// Makes a placed unit of class 4.
constexpr GameRoutine<Ptr<PlacedUnit>(CpuState&, Ptr<PlacedUnit> record, bool is_registered)> eng_object4_ctor{
    0x80069ABC};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a placed unit of class 1; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, u32 flags)> eng_object1_dtor{0x80067434};
// 1.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object1_returns1{0x80067650};
// 0.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object1_returns0{0x80067658};
// 7: what kind of unit it is.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object2_returns7{0x8006772C};
// 1.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object2_returns1{0x80067848};
// 0.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object2_returns0{0x80067850};
// Destroys a placed unit of class 3.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, u32 flags)> eng_object3_dtor{0x80067894};
// 8: what kind of unit it is.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_object3_returns8{0x8006792C};
// 0.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_placed_unit_returns0{0x800685E0};
// 8: what kind of unit it is.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_placed_unit_returns8{0x800685E8};
// 0.
constexpr GameRoutine<u32(Ptr<PlacedUnit>)> eng_placed_unit_returns0_b{0x80068780};
// Does nothing.
constexpr GameRoutine<void(Ptr<PlacedUnit>)> eng_empty_handler{0x80069748};
// Destroys a placed unit of class 4.
constexpr GameRoutine<void(CpuState&, Ptr<PlacedUnit> unit, u32 flags)> eng_object4_dtor{0x80069B3C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> object1_shape_offset{0x80050620};      // of the shape of placed units of class 1
inline constexpr Ptr<Point> placed_unit_shape_offset{0x800509D0};  // of the other classes' shapes
