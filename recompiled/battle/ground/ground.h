// The ground: 64 x 64 cells between 65 x 65 corners, and a map of its kinds in twice that detail.
#pragma once
#include "console/calls.h"

#include <algorithm>

// Which area comes next on the way to another one
struct AreaLink {
    Ram<u16> goal;  // area to go to
    Ram<u16> next;  // area that comes next
};
static_assert(sizeof(AreaLink) == 4);

enum GroundCellFlag : u16 {
    kCellIsBent = 0x1,       // two triangles, not one plane
    kCellSplitsBc = 0x2,     // along B to C, else A to D
    kCellIsAnimated = 0x8,   // has a TileAnimation
    kCellHeading1 = 0x3F0,   // of the first normal, in 64ths of a turn
    kCellHeading2 = 0xFC00,  // of the second normal
};
// A square of ground: texture and normals
struct GroundCell {
    Ram<u16> uv_c;   // texel at corner C: v << 8, u
    Ram<u16> clut;   // as primitives name it
    Ram<u16> uv_d;   // texel at corner D
    Ram<u16> page;   // as primitives name it
    Ram<u16> uv_a;   // texel at corner A
    Ram<u16> flags;  // GroundCellFlag: flags and headings of the normals
    Ram<u16> uv_b;   // texel at corner B
    Ram<u8> ups[2];  // upward part of each normal, by 16; 255: straight up
};
static_assert(sizeof(GroundCell) == 16);

enum GroundVertexFlag : u16 {
    kVertexKeepsColour = 0x1,  // cannot be scorched
    kVertexKeepsHeight = 0x2,  // cannot be dug
};
// Corner of the ground's cells, 512 world units apart
struct GroundVertex {
    Ram<s16> height;  // smaller is higher
    Ram<u16> flags;   // GroundVertexFlag: marks of bases, water and the like
    Ram<u32> colour;  // 0x00bbggrr, lit once a level
};
static_assert(sizeof(GroundVertex) == 8);

// Extent of the level's map
struct MapBounds {
    Ram<s16> min_x;  // -0x4000 in every level
    Ram<u16> unused;
    Ram<s16> lowest_ground;  // largest height value
    Ram<u16> unused2;
    Ram<s16> min_z;  // likewise
    Ram<u16> unused3;
    Ram<s16> columns;  // of cells: 64
    Ram<u16> unused4;
    Ram<s16> rows;  // of cells: 64
    Ram<u16> unused5;
    Ram<s16> max_x;  // 0x4000 in every level
    Ram<u16> unused6;
    Ram<s16> highest_ground;  // smallest height value
    Ram<u16> unused7;
    Ram<s16> max_z;  // likewise
    Ram<u16> unused8;
};
static_assert(sizeof(MapBounds) == 32);

enum TileAnimationFlag : u16 {
    kTilePausesByChance = 0x1,  // up to the pause
    kTileSwings = 0x2,          // runs back and forth
    kTileRepeats = 0x4,         // else it ends with its last frame
};
enum TileAnimationState : u16 {
    kTileTimeLeft = 0xFF,      // of this frame
    kTileFramesLeft = 0x3F00,  // of this turn
    kTileRunsBack = 0x4000,    // runs back
};
// An animated cell
struct TileAnimation {
    Ram<u16> cell;         // row x 64 + column
    Ram<u16> frame_time;   // in game frames, less 1
    Ram<u16> pause;        // after each turn
    Ram<u16> flags;        // TileAnimationFlag
    Ram<u16> frames;       // how many
    Ram<u16> state;        // TileAnimationState
    Ram<u32> first_frame;  // in the table of frames
};
static_assert(sizeof(TileAnimation) == 16);

// Texture of a cell for one frame of its animation, laid out like a GroundCell
struct TileFrame {
    Ram<u16> uv_c;  // as in GroundCell
    Ram<u16> clut;  // changes with a base's owner
    Ram<u16> uv_d;  // as in GroundCell
    Ram<u16> page;  // as in GroundCell
    Ram<u16> uv_a;  // as in GroundCell
    Ram<u16> unused;
    Ram<u16> uv_b;  // as in GroundCell
    Ram<u16> unused2;
};
static_assert(sizeof(TileFrame) == 16);

// Ways out of an area of the map; an empty one is 4 bytes long
struct AreaLinkList {
    Ram<u16> count;  // of its links
    Ram<u16> unused;
    AreaLink links[1];  // as many as count says
};

// [192] textures of the added bases' animated cells: 6 bases, 4 cells each, 8 frames each. A cell's frames begin up to
// 15 bytes later, so that tile_frames reaches them in steps of 16
inline constexpr Ptr<TileFrame> added_base_frames{0x8000B400};
inline constexpr Ptr<Ram<Ptr<GroundVertex>>> ground_vertices{0x800BB3E4};  // 65 x 65
// largest height value of each of the 8 x 8 sectors
inline constexpr Ptr<Ram<Ptr<Ram<s16>>>> sector_bottoms{0x800BB3E8};
inline constexpr Ptr<Ram<Ptr<Ram<s16>>>> sector_tops{0x800BB3EC};     // argument of eng_ground_sector_heights
inline constexpr Ptr<Ram<Ptr<GroundCell>>> ground_cells{0x800BB3F4};  // 64 x 64
// 128 x 128 half-cells, as eng_ground_kind_at gives them
inline constexpr Ptr<Ram<Ptr<Ram<u8>>>> ground_kind_map{0x800BB3F8};
inline constexpr Ptr<Ram<Ptr<TileFrame>>> tile_frames{0x800BB3FC};          // 0 none
inline constexpr Ptr<Ram<Ptr<TileAnimation>>> tile_animations{0x800BB400};  // 0 none, whatever the count says
inline constexpr Ptr<Ram<u32>> tile_animation_count{0x800BB404};            // grows by the added bases' cells
// colour table of the animated tiles; a row further down for each side
inline constexpr Ptr<Ram<u32>> tile_clut{0x800BDFC8};
inline constexpr Ptr<Ram<Ptr<AreaLinkList>>> area_links{0x800BDFE0};  // [8] of each area; 0 none
inline constexpr Ptr<MapBounds> map_bounds{0x800BE008};

// --- Cells and their corners -------------------------------------------------------------------------
constexpr s32 kMapEdge = 0x4000, kCellWidth = 512;
constexpr u32 kCellsAcross = 64, kCornersAcross = 65;  // in a row, and rows

inline Ptr<GroundVertex> ground_vertex(u32 column, u32 row) {
    return *ground_vertices + (row * kCornersAcross + column);
}
inline Ptr<GroundCell> ground_cell(u32 column, u32 row) { return *ground_cells + (row * kCellsAcross + column); }

struct CellHeights {
    s32 a, b;  // a has the cell's column and row, b the next column
    s32 c, d;  // the same in the next row
};
inline CellHeights cell_heights(u32 column, u32 row) {
    const Ptr<GroundVertex> here = ground_vertex(column, row), next = here + kCornersAcross;
    return {here[0].height, here[1].height, next[0].height, next[1].height};
}

// Where a point lies in its cell. One beyond the map's edge counts as on it.
struct PlaceInCell {
    u32 column, row;
    s32 x, z;  // 0 to 511

    PlaceInCell(s32 world_x, s32 world_z)
        : column(cell(world_x)), row(cell(world_z)), x(on_map(world_x) & 511), z(on_map(world_z) & 511) {}

private:
    static s32 on_map(s32 at) { return std::clamp(at, -kMapEdge, kMapEdge - 1) + kMapEdge; }
    static u32 cell(s32 at) { return u32(on_map(at) / kCellWidth); }
};
