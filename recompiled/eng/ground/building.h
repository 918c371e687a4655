// Makes a level's ground from its map data: heights, textures, kinds of ground, and the light on it.
#pragma once
#include "eng/ground/ground.h"
#include "main/terrain_primitives.h"

// Where a cell's texture lies in the level's texture
struct TileTexture {
    Ram<u16> u;  // texel column; 0xffff: the cell has no texture
    Ram<u8> v;   // texel row
    TextureEdges edges;
    Ram<u8> clut_row;  // added to the texture's own
};
static_assert(sizeof(TileTexture) == 8);

// A cell in the level's map data
struct CellSource {
    TileTexture texture;
    Ram<u16> unused[8];
    Ram<u16> flags;  // only bits 0 and 1 are used
    Ram<u16> unused2;
};
static_assert(sizeof(CellSource) == 28);

// An animation frame in the level's map data, where it lies at any even address
struct FrameSource {
    TileTexture texture;
    Ram<u16> unused[2];
};
static_assert(sizeof(FrameSource) == 12);

// Protects the corners of ground of the kinds 3 and 4.
constexpr GameRoutine<void(CpuState&)> eng_ground_vertices_mark_kinds{0x800A64D0};
// Takes the map of ground kinds and the ways between areas.
constexpr GameRoutine<void(CpuState&, u32 data, u32 size)> eng_ground_kinds_load{0x800A65BC};
// Makes all cells' textures from the level's map data.
constexpr GameRoutine<void(CpuState&, Ptr<CellSource> cells, u16 texture)> eng_ground_cells_build{0x800A69B4};
// Makes the frames of the animated tiles.
constexpr GameRoutine<void(Ptr<FrameSource> frames, u16 texture, Ptr<TileFrame> out, u16 count)> eng_cell_frames_build{
    0x800A6F18};
// Finds the cells that are not flat.
constexpr GameRoutine<void(CpuState&)> eng_ground_split_flags{0x800A71AC};
// Takes the heights from the level's map data.
constexpr GameRoutine<void(CpuState&, Ptr<GroundVertex> vertices, Ptr<Ram<s16>> heights, u32 columns, u32 rows)>
    eng_ground_heights_load{0x800A7250};
// Finds the highest and lowest ground of each sector.
constexpr GameRoutine<void(CpuState&, Ptr<Ram<s16>> tops, Ptr<Ram<s16>> bottoms, Ptr<GroundVertex> vertices)>
    eng_ground_sector_heights{0x800A7FBC};

// --- Light -----------------------------------------------------------------------------------------
// Lights every corner of the ground.
constexpr GameRoutine<void(CpuState&)> eng_terrain_light{0x800A66EC};
// Chooses along which diagonal each flat cell is drawn. Draws a random number for each.
constexpr GameRoutine<void(CpuState&)> eng_ground_split_by_light{0x800A7068};
