// Walls keep units on the ground that they can reach from their bases. They follow its outline.
#pragma once
#include "levels/builder/level_data.h"

struct HalfCell {
    s32 row, column;
};

struct LevelWalls {
    std::vector<u8> cl2;    // the file of the walls themselves
    std::vector<u8> paths;  // along each wall, a little inside: a block of the PLD file
    ZoneMap reached;        // 1 where units can get
};
LevelWalls builder_make_walls(const ZoneMap& zones, const std::vector<HalfCell>& bases, const Heights& heights);

ZoneMap builder_reach_map(const ZoneMap& zones, const std::vector<HalfCell>& bases);

struct GridPoint {  // a corner of half-cells, 0 to 128, or a place in the world
    s32 x, z;
    auto operator<=>(const GridPoint&) const = default;
};
using Outline = std::vector<GridPoint>;  // closed where it ends at its first point
std::vector<Outline> builder_trace_outlines(const ZoneMap& reached);

std::vector<GridPoint> builder_edge_normals(const Outline& points);  // one for each edge, of length 1
// The outline moved along its normals.
Outline builder_offset_polyline(const Outline& points, const std::vector<GridPoint>& normals, bool closed,
                                s32 distance);
s32 builder_wall_height(const Heights& heights, GridPoint place);  // as files have it, but downwards
