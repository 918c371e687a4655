// A unit's frame.
#pragma once
#include "eng/units/unit.h"

// A unit's frame: buttons, actions, ground, motion, springs and areas.
void eng_unit_update(CpuState&, Ptr<Actor> unit);
// A unit's frame in full: timers, update, collisions, pick-ups, jets.
void eng_unit_frame_step(CpuState&, Ptr<Unit> unit);
