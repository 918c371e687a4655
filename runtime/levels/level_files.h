// The seven files of a level, as the game and the level builder read them. All of it may come from a stranger.
#pragma once
#include "levels/bind.h"

#include <array>

enum LevelFile { kLevelGround, kLevelTextures, kLevelModels, kLevelPld, kLevelPnd, kLevelCl2, kLevelPth, kLevelFiles };

// Follows the counts, indexes and offsets of a level's archive as the game will, which trusts them. Fail: one leads
// past the data that it belongs to.
void level_check(std::span<const u8> bind);

// How many kinds of scenery the game must know for what stands in a level that passed the check.
u32 level_scenery_kinds(std::span<const u8> bind);

// --- PND: the ground, and what stands on it -----------------------------------------------------------

struct PndObject {
    s16 model;  // among the file's model names
    u16 unused_2;
    u16 x;  // 64 units each, from the western edge
    s16 y;
    u16 z;  // from the northern edge
    u16 type;
    s16 turn_x, turn_y, turn_z;
    u16 unused_18;
};
static_assert(sizeof(PndObject) == 20);

struct PndAnim {  // a ground cell whose texture moves
    u16 cell;     // row * 64 + column
    u16 ticks, pause, mode;
    u16 frames;
    u16 state;
    u32 first_frame;
};
static_assert(sizeof(PndAnim) == 16);

struct PndLayout {
    CheckedBytes bytes;
    u16 models, objects, columns, rows;  // columns and rows of vertices
    u32 frames, anims;
    u64 names_at;       // 32 bytes each
    u64 objects_at;     // PndObject
    u64 spawns_at;      // a u16 count and as many further PndObjects
    u64 heights_at;     // s16 each, row by row
    u64 cells_at;       // 28 bytes each
    u64 cell_words_at;  // 4 bytes for each cell, which nobody reads
    u64 frames_at;      // an s16 count and 12 bytes each
    u64 anims_at;       // a u16 count and as many PndAnims
    u64 end;            // where a file as the game's own ends

    u32 spawns() const { return bytes.read<u16>(spawns_at); }
};
PndLayout pnd_layout(std::span<const u8> file);  // Fail: no PND, or cut short

// --- PLD: places and paths ----------------------------------------------------------------------------

constexpr u32 kPldHeader = 8;  // the blocks' offsets count from its end
constexpr u32 kPldBlocks = 17;
std::array<u32, kPldBlocks> pld_offsets(std::span<const u8> file);  // Fail: no PLD

enum PldBlock {
    kPldBases,
    kPldFocusPoints,  // to which units go, and cameras look
    kPldPresets,      // crates that lie there from the start
    kPldCrateZones,
    kPldCrates,
    kPldUnits = 6,
    kPldWallPaths,
    kPldTunnels = 10,
    kPldDropPoints = 12,
    kPldSkyDrops,
    kPldTaskPoints,
    kPldMoreTaskPoints,
    kPldRoutes
};

// --- PTH: what kind of ground each half-cell is --------------------------------------------------------

constexpr u32 kPthSide = 128;
constexpr u32 kPthZones = kPthSide * kPthSide;  // then the links of eight areas

// --- LOD: a model, as the archive of models holds it ----------------------------------------------------

struct ModelHeader {
    char name[32];
    u16 details;  // how many levels of detail follow, the finest first
    u16 present;  // 0: no model
};
struct ModelDetail {
    u32 size;  // of this header; the pieces follow
    u16 unread, pieces;
};
struct ModelPiece {
    u32 size;                   // of this header; the length of the drawing commands follows, then these
    u8 turn_z, turn_y, turn_x;  // 256 units to a turn
    s8 x_high;                  // 7 bits of the place
    u32 place;                  // the rest of it: three numbers of 13 bits
    std::array<u8, 3> colour;
    u8 unread[17];
    char texture[8];
};
static_assert(sizeof(ModelHeader) == 36 && sizeof(ModelDetail) == 8 && sizeof(ModelPiece) == 40);
