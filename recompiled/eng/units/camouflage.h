// Objects that hide from others, their ammunition, and how a unit is run over.
#pragma once
#include "eng/units/unit.h"

// Gives up its camouflage, in a ring of light when it was hidden.
constexpr GameRoutine<void(CpuState&, Ptr<HoldingObject> object)> eng_object_ring_burst{0x80075410};
// The camouflage grows by one.
constexpr GameRoutine<void(Ptr<HoldingObject> object)> eng_object_count_up_206{0x80075514};
// Adds ammunition, up to 500.
constexpr GameRoutine<void(Ptr<HoldingObject> object, u16 amount)> eng_object_add_capped{0x8007563C};
// Whether an object is hidden from another; null: from anybody.
constexpr GameRoutine<bool(Ptr<HoldingObject> object, Ptr<Actor> seeker)> eng_object_flag8_test{0x80075EF8};
// Something runs into the unit: pushes it away or flattens it.
constexpr GameRoutine<void(CpuState&, Ptr<WorldObject> other, Ptr<Actor> unit)> eng_unit_impact{0x80076240};
// How it would die: burnt 0x10000, frozen 0x20000; both stay.
constexpr GameRoutine<void(Ptr<HoldingObject> object, u32 bits)> eng_object_set_mode_bits{0x800764BC};

// --- Called by address alone -----------------------------------------------------------------------
// Takes ammunition away.
constexpr GameRoutine<void(Ptr<HoldingObject> object, u16 amount)> eng_object_sub_184{0x80075628};
