// Way points of a unit's route, and transit zones ahead of it.
#pragma once
#include "eng/units/unit.h"

struct TransitZone;

// The transit zone on the way ahead, if any.
Ptr<TransitZone> eng_unit_area_ahead(Ptr<Actor> unit, s32 distance);
// The nearest point of the unit's route that is not too close.
void eng_route_point_nearest(CpuState&, Ptr<Actor> unit, Ptr<Point> out);
// The current route point, or the next one when the unit is there.
void eng_route_point_current(CpuState&, Ptr<Actor> unit, Ptr<Point> out);
// A random point of the route; its z is its x, as in the game.
void eng_route_point_random(Ptr<Actor> unit, Ptr<Point> out);
// The first point of the unit's route.
void eng_route_point_first(Ptr<Actor> unit, Ptr<Point> out);
