// What units of teams run into, land on and pick up.
#pragma once
#include "eng/units/unit.h"

// After the unit has moved. False: something sharp has burst it.
bool unit_collide(CpuState&, Ptr<Unit> unit);
// Takes the crate that lies there.
void unit_pick_up(CpuState&, Ptr<Unit> unit);
