// A unit's frame.
#pragma once
#include "battle/units/unit.h"

// A unit's frame: buttons, actions, ground, motion, springs and areas.
void eng_unit_update(CpuState&, Ptr<Actor> unit);
// A unit's frame in full: timers, update, collisions, pick-ups, jets.
void eng_member_update(CpuState&, Ptr<Unit> unit);
