// Way points of a unit's route, and transit zones ahead of it.
#pragma once
#include "battle/units/unit.h"

struct TransitZone;

// The transit zone on the way ahead, if any.
Ptr<TransitZone> eng_unit_transit_zone_ahead(Ptr<Actor> unit, s32 distance);
// The nearest point of the unit's route that is not too close.
void eng_unit_nearest_route_point(CpuState&, Ptr<Actor> unit, Ptr<Point> out);
// The current route point, or the next one when the unit is there.
void eng_unit_route_point(CpuState&, Ptr<Actor> unit, Ptr<Point> out);
// A random point of the route; its z is its x, as in the game.
void eng_unit_random_route_point(Ptr<Actor> unit, Ptr<Point> out);
// The first point of the unit's route.
void eng_unit_first_route_point(Ptr<Actor> unit, Ptr<Point> out);
