// Way points of a unit's route, and transit zones ahead of it.
#pragma once
#include "eng/units/unit.h"

struct TransitZone;

// The transit zone on the way ahead, if any.
constexpr GameRoutine<Ptr<TransitZone>(Ptr<Actor> unit, s32 distance)> eng_unit_area_ahead{0x8005B450};
// The nearest point of the unit's route that is not too close.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Point> out)> eng_route_point_nearest{0x8005B914};
// The current route point, or the next one when the unit is there.
constexpr GameRoutine<void(CpuState&, Ptr<Actor> unit, Ptr<Point> out)> eng_route_point_current{0x8005BA4C};
// A random point of the route; its z is its x, as in the game.
constexpr GameRoutine<void(Ptr<Actor> unit, Ptr<Point> out)> eng_route_point_random{0x8005BB7C};
// The first point of the unit's route.
constexpr GameRoutine<void(Ptr<Actor> unit, Ptr<Point> out)> eng_route_point_first{0x8005BC0C};
