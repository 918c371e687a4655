// Blows of units: a sphere that goes with a node of the unit's model.
#pragma once
#include "battle/units/unit.h"
#include "battle/weapons/shot.h"
