// Makes and destroys units of teams, by their kind, and what units of all classes have in common.
#pragma once
#include "battle/units/unit.h"
#include "console/image_tables.h"

// only constructors and the destructor store it
inline constexpr auto actor_vtable = method_table<kEng, 0x8004F760, 36>;
inline constexpr auto unit_vtable = method_table<kEng, 0x8004F900, 37>;
inline constexpr auto plain_unit_vtable = method_table<kEng, 0x8004FA28, 37>;
inline constexpr auto sparking_unit_vtable = method_table<kEng, 0x8004FB50, 37>;
inline constexpr auto boxing_unit_vtable = method_table<kEng, 0x8004FC78, 37>;
inline constexpr auto pumping_unit_vtable = method_table<kEng, 0x8004FDA0, 37>;
inline constexpr auto hiding_unit_vtable = method_table<kEng, 0x8004FEC8, 37>;
inline constexpr auto hovering_unit_vtable = method_table<kEng, 0x8004FFF0, 37>;
inline constexpr auto waiting_unit_vtable = method_table<kEng, 0x80050118, 37>;
inline constexpr auto large_unit_vtable = method_table<kEng, 0x800502C0, 36>;
inline constexpr auto large_walker_vtable = method_table<kEng, 0x800503E0, 36>;
inline constexpr auto swallower_vtable = method_table<kEng, 0x80050500, 36>;

// Makes a unit of a team. Null for a kind without a class or not of this match, or when all records are in use.
Ptr<Unit> eng_unit_create(CpuState&, u16 kind);
// Makes a unit that the level places. Null likewise.
Ptr<Actor> eng_level_unit_create(CpuState&, u16 kind);
// Prepares a record of the pool, once.
Ptr<Unit> eng_unit_prepare(Ptr<Unit> record);

// --- For the constructors and destructors of all classes -------------------------------------------
void actor_prepare(Ptr<Actor> record, Ptr<VirtualSlot> vtable);  // once

// Makes a unit that stands still, is nobody's and has a mind; class, controller, model and shape are to come.
void actor_construct(CpuState&, Ptr<Actor> record, bool is_registered);
void actor_take_cylinder(Ptr<Actor> unit);  // as its shape

// Each class of a family begins its destructor with this: model and world know the object no more.
void actor_leave(CpuState&, Ptr<Actor> unit, Ptr<VirtualSlot> vtable);
// Leaves the team, silences the unit and destroys its mind, weapon and base parts.
void eng_actor_dtor(CpuState&, Ptr<Actor> unit, u32 flags);
