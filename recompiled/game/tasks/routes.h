// Ways along paths and routes, point by point.
#pragma once
#include "eng/level/outline.h"
#include "eng/objects/world_object.h"

// The point of an obstacle's path where a unit starts around it. Null: none.
constexpr GameRoutine<Ptr<RoutePoint>(CpuState&, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                      Ptr<WorldObject> obstacle, u32 limit, u32 scale)>
    game_task_shape_route{0x800CBCD4};
// The same for an outline that a line search has met.
constexpr GameRoutine<Ptr<RoutePoint>(CpuState&, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector>,
                                      Ptr<CrossingResult> way, u32 limit, u32 scale)>
    game_task_route_points{0x800CBF78};
// A point of a path; number 0xffff: the last but one. False: there is none.
constexpr GameRoutine<bool(Ptr<Path> path, u16 number, Ptr<ShortVector> out)> game_task_point_pick{0x800CC438};

// --- Called by address alone -----------------------------------------------------------------------
// Moves on along a path; beyond its end to the first point.
constexpr GameRoutine<Ptr<RoutePoint>(Ptr<Path> path, Ptr<Ram<u16>> number, Ptr<Ram<u16>> step)> game_route_advance{
    0x800CC174};
// Moves a unit's way around an outline on by a point.
constexpr GameRoutine<Ptr<RoutePoint>(CpuState&, Ptr<Path> path, Ptr<CrossingResult> way)> game_route_cursor_step{
    0x800CC1B4};
// The next point on the shorter way around; notes the direction.
constexpr GameRoutine<u16(Ptr<Path> path, u16 from, u16 to)> game_route_next_toward{0x800CC2C8};
// Moves on along a route as its mode says.
constexpr GameRoutine<Ptr<RoutePoint>(Ptr<Route> route, Ptr<Ram<s16>> number, Ptr<Ram<s16>> step)>
    game_route_step_index{0x800CC4D8};
