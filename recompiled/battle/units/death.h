// How units die, and what takes their place.
#pragma once
#include "battle/units/unit.h"

struct ReturningUnit;

inline constexpr Ptr<Ram<u32>> debris_colours{0x800B03FC};  // [62] 0x00bbggrr by kind

// A unit dies: drops its weapon and ammunition, cries, and breaks apart.
void eng_unit_die(CpuState&, Ptr<Unit> unit);
// Breaks a dead unit into two halves and debris.
void eng_unit_break_apart(CpuState&, Ptr<Unit> unit);

// --- What comes next -------------------------------------------------------------------------------
// Gives a unit the weapon and the carrier that its kind starts with.
void eng_unit_equip(CpuState&, Ptr<Actor> unit);
// A new unit gets the model, the equipment and the decisions of its kind.
void unit_come_to_life(CpuState&, Ptr<Actor> unit);
// It rises from the ground among sparkles, and walks along the nearest route.
void unit_appear(Ptr<Actor> unit);
// Puts a unit into a new map object; the old one is gone.
void unit_new_carrier(CpuState&, Ptr<Actor> unit, u16 map_object);
// Brings back the object of a marker, with sparkles, and frees the marker.
void eng_unit_return(CpuState&, Ptr<ReturningUnit> marker);
