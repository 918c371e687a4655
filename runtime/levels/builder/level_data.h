// The files of a level as records, read and written.
//
// The ground is 64 x 64 cells of 512 units around the origin: x runs to the east, z to the north. The builder's heights
// run downwards, like the console's y; files keep 64ths of them, upwards.
#pragma once
#include "levels/level_files.h"

#include <compare>

constexpr s32 kGroundCells = 64, kGroundVertices = kGroundCells + 1, kHalfCells = kPthSide;
constexpr s32 kCellSize = 512, kHalfCellSize = 256, kHeightStep = 64;
constexpr s32 kGroundEdge = kGroundCells / 2 * kCellSize;  // how far the ground reaches from the origin

struct Place {
    s32 x, z;
};

// Things all over the ground, one for each place. Rows run from south to north, columns from west to east.
template <class Thing, s32 kSide>
struct Grid {
    std::vector<Thing> all = std::vector<Thing>(kSide * kSide);

    Thing& at(s32 row, s32 column) { return all[row * kSide + column]; }
    const Thing& at(s32 row, s32 column) const { return all[row * kSide + column]; }
    static constexpr bool has(s32 row, s32 column) { return row >= 0 && row < kSide && column >= 0 && column < kSide; }
};

template <class Visit>
void for_each_cell(const Visit& visit) {
    for (s32 row = 0; row < kGroundCells; ++row)
        for (s32 column = 0; column < kGroundCells; ++column) visit(row, column);
}

using Heights = Grid<s32, kGroundVertices>;
using ZoneMap = Grid<u8, kHalfCells>;

std::array<s32, 4> cell_corners(const Heights& heights, s32 row, s32 column);  // the southern two, then the northern
s32 cell_slope(const Heights& heights, s32 row, s32 column);                   // from its lowest corner to its highest

// The first file whose name ends so. Fail: there is none.
std::size_t builder_find_entry(const std::vector<PackageFile>& files, std::string_view suffix);

// --- PND: the ground, and what stands on it -----------------------------------------------------------

struct CellKind {  // what a cell shows
    u16 tile;      // 64 texels wide, in the ground picture
    u8 palette;
    auto operator<=>(const CellKind&) const = default;
};

struct CellLook {   // all that one sees of a cell
    u8 u, page, v;  // where its south-west corner lies in the ground picture, whose pages are 256 texels wide
    s8 east_u, east_v, north_u, north_v;  // from there to the next corners
    u8 palette;

    bool textured() const { return u != 0xFF || page != 0xFF; }
    CellKind kind() const { return {u16(page << 2 | u >> 6), palette}; }
    bool tile13_plain() const { return kind().tile == 13 && palette != 111 && palette != 105; }

    bool operator==(const CellLook&) const = default;
    std::strong_ordering operator<=>(const CellLook& other) const {
        return std::memcmp(this, &other, sizeof other) <=> 0;
    }
};

struct PndCell {
    CellLook look;
    u8 kept[16];
    u8 split;  // 0: into triangles along the diagonal from south-west to north-east, otherwise along the other
    u8 kept_too[3];
    auto operator<=>(const PndCell&) const = default;
};
static_assert(sizeof(CellLook) == 8 && sizeof(PndCell) == 28);

using ModelName = std::array<char, 32>;
std::string builder_model_key(const ModelName& name);  // the name in small letters, as names are compared

struct LevelGround {
    std::vector<ModelName> models;
    std::vector<PndObject> objects;
    std::vector<PndObject> further_objects;  // vehicles and turrets; not read
    Grid<s16, kGroundVertices> heights;      // as the file has them
    Grid<PndCell, kGroundCells> cells;
    std::vector<u8> frames;  // of moving textures, unread; their count comes first
    std::vector<PndAnim> anims;
};
LevelGround builder_read_pnd(std::span<const u8> file);  // Fail: damaged, or another size
std::vector<ModelName> builder_read_pnd_models(std::span<const u8> file);
std::vector<u8> builder_write_pnd(const LevelGround& ground);

constexpr s32 object_x(const PndObject& object) { return object.x * 64 - kGroundEdge; }
constexpr s32 object_z(const PndObject& object) { return kGroundEdge - object.z * 64; }

// --- PLD: places and paths, in numbered blocks ----------------------------------------------------------

struct PldBase {
    s16 x, z;  // the south-west corner of its landing pad; the base is the pad's middle
    u16 width = kCellSize, depth = kCellSize;
};

struct LevelPlaces {
    std::array<u8, kPldHeader> header;
    std::array<std::vector<u8>, kPldBlocks> blocks;
};
LevelPlaces builder_read_pld(std::span<const u8> file);
std::vector<PldBase> builder_read_pld_bases(std::span<const u8> block);
std::vector<u8> builder_write_pld(const LevelPlaces& places);  // Fail: a block of no whole words

// --- PTH: what kind of ground each half-cell is -----------------------------------------------------------

enum Zone : u8 { kOpenGround = 0, kWater = 3, kNoGo = 0x10 };
ZoneMap builder_read_pth(std::span<const u8> file);
std::vector<u8> builder_write_pth(const ZoneMap& zones);
