// Blows of units: a sphere that goes with a node of the unit's model.
#pragma once
#include "battle/units/unit.h"
#include "battle/weapons/shot.h"

// Lightning from a strike to a map object.
void game_strike_zap(Ptr<Shot> strike, Ptr<WorldObject> object);
