// Objects that hide from others, their ammunition, and how a unit is run over.
#pragma once
#include "battle/units/unit.h"

// Gives up its camouflage, in a ring of light when it was hidden.
void eng_holder_end_camouflage(CpuState&, Ptr<HoldingObject> object);
// The camouflage grows by one.
void eng_holder_grow_camouflage(Ptr<HoldingObject> object);
// Adds ammunition, up to 500.
void eng_holder_add_ammunition(Ptr<HoldingObject> object, u16 amount);
// Whether an object is hidden from another; null: from anybody.
bool eng_holder_is_hidden_from(Ptr<HoldingObject> object, Ptr<Actor> seeker);
// Something runs into the unit: pushes it away or flattens it.
void eng_unit_run_into(CpuState&, Ptr<WorldObject> other, Ptr<Actor> unit);
// How it would die: burnt 0x10000, frozen 0x20000; both stay.
void eng_holder_set_death(Ptr<HoldingObject> object, u32 bits);
