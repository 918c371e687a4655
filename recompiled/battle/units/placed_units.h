// Makes and destroys the units that a level places, in four classes and a common one.
#pragma once
#include "battle/units/unit.h"
#include "console/image_tables.h"

inline constexpr auto placed_rival_vtable = method_table<kEng, 0x80050628, 39>;
inline constexpr auto placed_fighter_vtable = method_table<kEng, 0x80050760, 39>;
inline constexpr auto climber_vtable = method_table<kEng, 0x80050898, 39>;
inline constexpr auto placed_unit_vtable = method_table<kEng, 0x800509D8, 39>;
inline constexpr auto placed_boxer_vtable = method_table<kEng, 0x80050B10, 39>;

// Prepares a record of the pool, once.
Ptr<PlacedUnit> eng_placed_unit_prepare(Ptr<PlacedUnit> record);
// Makes a placed unit: a cylinder that stands idle, without model.
Ptr<PlacedUnit> eng_placed_unit_ctor(CpuState&, Ptr<PlacedUnit> record, bool is_registered);
// Makes a placed unit of class 1, with a shape of its own.
Ptr<PlacedUnit> eng_placed_rival_ctor(CpuState&, Ptr<PlacedUnit> record, bool is_registered);
// Makes a placed unit of class 2.
Ptr<PlacedUnit> eng_placed_fighter_ctor(CpuState&, Ptr<PlacedUnit> record, bool is_registered);
// Makes a placed unit of class 3, which can take blocks.
Ptr<PlacedUnit> eng_climber_ctor(CpuState&, Ptr<PlacedUnit> record, bool is_registered);
// Makes a placed unit of class 4.
Ptr<PlacedUnit> eng_placed_boxer_ctor(CpuState&, Ptr<PlacedUnit> record, bool is_registered);
