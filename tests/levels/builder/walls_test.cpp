/*
 * Follows the making of walls step by step: which half-cells units reach from their bases, the
 * outlines around these, the outlines moved sideways, and the heights along them. The later cases
 * run it all through builder_make_walls() and read the bytes of its two results, the CL2 and the
 * paths. Zones start closed, and each case opens what it needs.
 */
#include "levels/builder/walls.h"

#include "levels/builder/fields.h"
#include "tests/levels/builder/small_level.h"

namespace {

ZoneMap all_closed() {
    ZoneMap zones;
    std::fill(zones.all.begin(), zones.all.end(), kNoGo);
    return zones;
}

TEST(Walls, UnitsReachWhatLiesOpenFromTheirBases) {
    ZoneMap zones = all_closed();
    zones.at(5, 5) = kWater;
    zones.at(6, 5) = zones.at(7, 6) = kOpenGround;  // the second only touches at a corner
    // Water counts as open here. The base at (0, 0) stands on closed ground and adds nothing, so
    // two half-cells are reached.
    const ZoneMap reached = builder_reach_map(zones, {{5, 5}, {0, 0}});
    EXPECT_EQ(std::count(reached.all.begin(), reached.all.end(), 1), 2);
    EXPECT_TRUE(reached.at(5, 5) && reached.at(6, 5));
    for (const HalfCell base : {HalfCell{0, 128}, {128, 0}, {5, -1}})
        EXPECT_EQ(fault([&] { builder_reach_map(zones, {base}); }), "a base is off the map");
}

TEST(Walls, Outlines) {
    ZoneMap reached;
    reached.at(7, 5) = 1;
    // Points are (column, row), the other way round from at(). The line keeps the reached ground
    // on its right, and a closed one repeats its first point.
    EXPECT_EQ(builder_trace_outlines(reached), (std::vector<Outline>{{{5, 7}, {5, 8}, {6, 8}, {6, 7}, {5, 7}}}));
    reached.at(7, 5) = 0;
    reached.at(0, 5) = reached.at(0, 6) = 1;
    EXPECT_EQ(builder_trace_outlines(reached), (std::vector<Outline>{{{5, 0}, {5, 1}, {7, 1}, {7, 0}}}))
        << "open where the map ends";

    // Two half-cells that touch at a corner stay two outlines.
    reached = {};
    reached.at(10, 10) = reached.at(11, 11) = 1;
    EXPECT_EQ(builder_trace_outlines(reached).size(), 2u);
}

TEST(Walls, OffsetsAndHeights) {
    const Outline corner{{0, 0}, {512, 0}, {512, 512}};
    const std::vector<GridPoint> normals = builder_edge_normals(corner);
    EXPECT_EQ(normals, (std::vector<GridPoint>{{0, -1}, {1, 0}}));
    // Normals point to the right of the line, where the reached ground lies. An inner point moves
    // along the normals of both its edges, an end along its one.
    EXPECT_EQ(builder_offset_polyline(corner, normals, false, 384),
              (Outline{{0, -384}, {512 + 384, -384}, {512 + 384, 512}}));
    EXPECT_EQ(fault([] { builder_edge_normals({{0, 0}, {256, 256}}); }), "a wall edge off the grid");
    EXPECT_EQ(fault([] { builder_edge_normals({{0, 0}, {0, 0}}); }), "a zero-length wall edge");

    Heights heights;
    heights.at(0, 0) = 64 * 5 + 32;
    heights.at(0, 1) = 64 * 7;
    EXPECT_EQ(builder_wall_height(heights, {-16384, -16384}), 6) << "a half goes to the even number";
    // Halfway between the corners: (352 + 448) / 2 = 400, and 400 / 64 = 6.25.
    EXPECT_EQ(builder_wall_height(heights, {-16384 + 256, -16384}), 6);
    EXPECT_EQ(builder_wall_height(heights, {20000, 20000}), 0);
    EXPECT_EQ(fault([&] { builder_wall_height(heights, {1'000'001, 0}); }), "a wall point is off the map");
}

// One closed wall around a square of 4 x 4 half-cells in the middle of the map.
TEST(Walls, Files) {
    ZoneMap zones = all_closed();
    for (s32 row = 62; row < 66; ++row)
        for (s32 column = 62; column < 66; ++column) zones.at(row, column) = kOpenGround;
    const LevelWalls walls = builder_make_walls(zones, {{64, 64}}, {});

    std::vector<u8> path;
    builder_put_all<u32>(path, {1, 4});
    // The square runs from -512 to 512, and the path lies 384 inside it, at 128. The third and
    // fourth numbers point from each corner to the middle.
    for (const auto& [x, z, a, b] : {std::array<s16, 4>{-128, -128, 2048, 2048},
                                     {-128, 128, 2048, -2048},
                                     {128, 128, -2048, -2048},
                                     {128, -128, -2048, 2048}})
        builder_put_all<s16>(path, {x, z, a, b, 256, 0});
    EXPECT_EQ(walls.paths, path);

    const CheckedBytes cl2{walls.cl2, "past the end"};
    EXPECT_EQ(cl2.read<u32>(0), 1u);
    EXPECT_EQ(cl2.read<u32>(4), 5u | 4 << 16) << "five points, close to four tiles, the first path";
    EXPECT_EQ((cl2.read<std::array<s16, 4>>(8)), (std::array<s16, 4>{-512 - 64, 0, -512 - 64, 0}));
    EXPECT_EQ((cl2.read<std::array<s16, 4>>(8 + 5 * 8)), (std::array<s16, 4>{4096, 0, 0, 0}));
    // The count and the outline's header, five points, four normals and 8 bytes more: 88.
    const u64 tiles = 8 + 5 * 8 + 4 * 8 + 8;
    EXPECT_EQ(cl2.read<u32>(tiles + 4), 27u | 2 << 16) << "the tile south-west of the middle: two edges";
    // Each edge names its two outline points, then its two path points. The path does not repeat
    // its first point, so the last edge runs from 3 to 4 in one and from 3 to 0 in the other.
    EXPECT_EQ(cl2.read<u32>(tiles + 8), 0u | 1 << 8 | 0 << 16 | 1 << 24);
    EXPECT_EQ(cl2.read<u32>(tiles + 12), 3u | 4 << 8 | 3 << 16 | 0 << 24) << "the path ends where it began";
}

TEST(Walls, LongOutlinesBecomeSeveral) {
    ZoneMap zones = all_closed();
    // The 99 steps between columns give two corners each and the two sides four more: 202, or 203
    // points with the first repeated, just too many for one outline of 200.
    for (s32 column = 10; column < 110; ++column)  // a comb: 50 teeth, four corners each
        for (s32 row = 10; row < (column % 2 ? 12 : 20); ++row) zones.at(row, column) = kOpenGround;
    const LevelWalls walls = builder_make_walls(zones, {{10, 10}}, {});
    EXPECT_EQ(CheckedBytes({walls.cl2, ""}).read<u32>(0), 2u);
    EXPECT_EQ(CheckedBytes({walls.cl2, ""}).read<u16>(4), 200);
    // Skips the two counts and 199 points of 12 bytes, then reads the fifth number of the last
    // point, unsigned because it is above 32767.
    EXPECT_EQ(CheckedBytes({walls.paths, ""}).read<u16>(4 + 4 + 199 * 12 + 8), 46340) << "an open path's last point";
}

}  // namespace
