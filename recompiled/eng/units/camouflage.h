// Objects that hide from others, their ammunition, and how a unit is run over.
#pragma once
#include "eng/units/unit.h"

// Gives up its camouflage, in a ring of light when it was hidden.
void eng_object_ring_burst(CpuState&, Ptr<HoldingObject> object);
// The camouflage grows by one.
void eng_object_count_up_206(Ptr<HoldingObject> object);
// Adds ammunition, up to 500.
void eng_object_add_capped(Ptr<HoldingObject> object, u16 amount);
// Whether an object is hidden from another; null: from anybody.
bool eng_object_flag8_test(Ptr<HoldingObject> object, Ptr<Actor> seeker);
// Something runs into the unit: pushes it away or flattens it.
void eng_unit_impact(CpuState&, Ptr<WorldObject> other, Ptr<Actor> unit);
// How it would die: burnt 0x10000, frozen 0x20000; both stay.
void eng_object_set_mode_bits(Ptr<HoldingObject> object, u32 bits);
