// What units do that the level has placed: fire, take blocks, leap onto scenery.
#pragma once
#include "battle/units/unit.h"

// Throws the unit off the scenery that it clings to, backwards onto the ground.
void eng_climber_let_go(CpuState&, Ptr<PlacedUnit> unit);
