// Blows of units: a sphere that goes with a node of the unit's model.
#pragma once
#include "eng/units/unit.h"
#include "game/weapons/shot.h"

// Lightning from a strike to a map object.
void game_strike_zap(Ptr<Shot> strike, Ptr<WorldObject> object);
