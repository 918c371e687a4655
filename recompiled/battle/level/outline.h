// Obstacles' outlines on the ground, the paths around them, and routes across the map.
#pragma once
#include "sdk/drawing/geometry.h"

// An edge of an OutlineChunk
struct OutlineEdge {
    Ram<u8> first;         // number of its first vertex; also of its normal
    Ram<u8> second;        // number of its second vertex
    Ram<u8> first_point;   // of the path, near the first vertex
    Ram<u8> second_point;  // of the path, near the second vertex
};
static_assert(sizeof(OutlineEdge) == 4);

// A point of a Path or Route
struct RoutePoint {
    Ram<s16> x;         // in the world
    Ram<s16> z;         // in the world
    Ram<s16> offset_x;  // 4096ths of the scale that a task asks for
    Ram<s16> offset_z;  // likewise
    Ram<u32> length;    // of the way to the next point
};
static_assert(sizeof(RoutePoint) == 12);

// Way points around an outline, for units that it stops
struct Path {
    Ram<u16> count;  // of its points
    Ram<u16> unused;
    Ram<Ptr<RoutePoint>> points;  // in the level data
    Ram<u8> first_pick;           // point chosen for the first place
    Ram<u8> second_pick;          // point chosen for the second place
    Ram<u16> direction;           // 1 forward, 0xffff backward
    Ram<Ptr<VirtualSlot>> vtable;
};
static_assert(sizeof(Path) == 16);

// An obstacle's polygon on the ground
struct Outline {
    Ram<Ptr<Point>> vertices;  // in the outline data
    Ram<Ptr<Point>> normals;   // of the edge that begins at each vertex
    Ram<u16> vertex_count;     // and of its normals
    Ram<u16> unread;           // 0
    Ram<u16> chunk_count, unused;
    Ram<Ptr<Path>> path;  // leads around it
};
static_assert(sizeof(Outline) == 20);

// Where a movement crosses outlines, and a unit's way around the one that stopped it
struct CrossingResult {
    Ram<Ptr<Outline>> outline;        // of the chunk tested last
    Ram<Ptr<OutlineEdge>> near_edge;  // where the way meets the outline
    Ram<Ptr<OutlineEdge>> far_edge;   // where the way leaves it
    Ram<u16> near_fraction;           // 512ths of the movement; 0xffff before the first test
    Ram<u16> far_fraction;            // 512ths of the movement
    Ram<u16> near_place;              // on its edge, in 512ths
    Ram<u16> far_place;               // on its edge, in 512ths
    Ram<u8> point;                    // of the outline's path, where the unit goes
    Ram<u8> exit_point;               // where it leaves the path
    Ram<s8> direction;                // along the path: 1, -1; 0 not chosen yet
    Ram<u8> unused;
};
static_assert(sizeof(CrossingResult) == 24);

// Way points that units of the computer walk along
struct Route : Path {
    Ram<u32> mode;  // at its ends: 0 wraps, 1 turns back, 2 random
};
static_assert(offsetof(Route, mode) == 16 && sizeof(Route) == 20);

// to the next point
constexpr GameMethod<Ptr<RoutePoint>(CpuState&, Ptr<Path> path, Ptr<Ram<s16>> number, Ptr<Ram<s16>> step)> path_advance{
    1};
constexpr GameMethod<u16(CpuState&, Ptr<Path> path, u16 from, u16 to)> path_next_toward{2};  // the shorter way around
// a unit's way around an outline
constexpr GameMethod<Ptr<RoutePoint>(CpuState&, Ptr<Path> path, Ptr<CrossingResult> way)> path_follow{3};
