// Makes a level's ground from its map data: heights, textures, kinds of ground, and the light on it.
#pragma once
#include "battle/ground/ground.h"
#include "sdk/drawing/terrain_primitives.h"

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

// Takes the map of ground kinds and the ways between areas.
void eng_ground_kinds_load(CpuState&, u32 data, u32 size);
// Makes all cells' textures from the level's map data.
void eng_ground_cells_build(CpuState&, Ptr<CellSource> cells, u16 texture);
// Makes the frames of the animated tiles.
void eng_tile_frames_build(Ptr<FrameSource> frames, u16 texture, Ptr<TileFrame> out, u16 count);
// Finds the cells that are not flat.
void eng_ground_find_bent_cells(CpuState&);
// Takes the heights from the level's map data.
void eng_ground_heights_load(CpuState&, Ptr<GroundVertex> vertices, Ptr<Ram<s16>> heights, u32 columns, u32 rows);
// Finds the highest and lowest ground of each sector.
void eng_ground_sector_heights(CpuState&, Ptr<Ram<s16>> tops, Ptr<Ram<s16>> bottoms, Ptr<GroundVertex> vertices);

// --- Light -----------------------------------------------------------------------------------------
// Lights every corner of the ground.
void eng_ground_light(CpuState&);
