// What units do that the level has placed: fire, take blocks, leap onto scenery.
#pragma once
#include "eng/units/unit.h"

// Throws the unit off the scenery that it clings to, backwards onto the ground.
void eng_object_settle(CpuState&, Ptr<PlacedUnit> unit);
