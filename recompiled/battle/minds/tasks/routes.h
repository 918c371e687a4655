// Ways along paths and routes, point by point.
#pragma once
#include "battle/level/outline.h"
#include "battle/units/unit.h"

// The point of an obstacle's path where a unit starts around it. Null: none.
Ptr<RoutePoint> game_path_around_object(CpuState&, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                        Ptr<WorldObject> obstacle, u32 limit, u32 scale);
// A point of a path; number 0xffff: the last but one. False: there is none.
bool game_path_point(Ptr<Path> path, u16 number, Ptr<ShortVector> out);

// --- Around an obstacle, for units and carriers ------------------------------------------------------
// Whether the unit is inside the obstacle, where no way leads around it.
bool stands_inside(CpuState&, Ptr<Actor> unit, Ptr<WorldObject> obstacle);
// On which side to pass it, if both are free. Null: on neither.
Ptr<Point> choose_side(Ptr<ShortVector> from, Ptr<Point> first, bool first_is_free, Ptr<Point> second,
                       bool second_is_free);
// Where the unit goes next along the path around the outline that a line search has met. Null: there is no path.
Ptr<RoutePoint> next_around_outline(CpuState&, Ptr<Actor> unit, Ptr<ShortVector> from, Ptr<ShortVector> to, u32 limit,
                                    u32 scale);
