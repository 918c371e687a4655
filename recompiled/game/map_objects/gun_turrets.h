// Turrets that stand still, aimed by a rider or by themselves.
#pragma once
#include "eng/teams/team.h"
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"

// The nearest unit that a team fights; null team: of all. Null: none.
Ptr<Actor> game_mapobj_nearest_unit(CpuState&, Ptr<MapObject> object, Ptr<Team> team);
