// Ways along paths and routes, point by point.
#pragma once
#include "eng/level/outline.h"
#include "eng/objects/world_object.h"

// The point of an obstacle's path where a unit starts around it. Null: none.
Ptr<RoutePoint> game_task_shape_route(CpuState&, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                      Ptr<WorldObject> obstacle, u32 limit, u32 scale);
// The same for an outline that a line search has met.
Ptr<RoutePoint> game_task_route_points(CpuState&, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector>,
                                       Ptr<CrossingResult> way, u32 limit, u32 scale);
// A point of a path; number 0xffff: the last but one. False: there is none.
bool game_task_point_pick(Ptr<Path> path, u16 number, Ptr<ShortVector> out);
