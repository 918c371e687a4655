// What a new level borrows from one of the game's own, its donor, and the models that donors lack.
#pragma once
#include "levels/builder/level_data.h"

#include <functional>
#include <map>

struct CompoundPart {  // a house or a flag pole, seen from its base
    s32 model, dx, dz;
    u16 type;
    s16 turn;
};

struct CellShape {
    std::array<s32, 4> corners;  // below the highest: south-west, south-east, north-west, north-east
    bool water;
    auto operator<=>(const CellShape&) const = default;
};
struct ShapedCells {
    CellShape shape;
    struct Cell {
        s32 height_sum;  // of its corners
        PndCell cell;
    };
    std::vector<Cell> cells;
};

struct ModelChoice {
    s32 model;  // among the level's model names
    u16 type;
    auto operator<=>(const ModelChoice&) const = default;
};
using ModelGroups = std::map<std::string_view, std::vector<ModelChoice>>;  // by the groups of the legend

constexpr u32 quarter_of(s32 x, s32 z) { return 2 * (x > 0) + (z > 0); }

struct DonorLevel {
    std::vector<ModelName> models;
    std::array<std::vector<CompoundPart>, 4> compounds;  // of each quarter: the house, then the flag pole
    std::vector<ModelChoice> fruit_trees;
    std::array<u8, kPldHeader> pld_header;
    u16 units;
    std::vector<ShapedCells> shapes;
    std::map<CellKind, std::vector<PndCell>> flat_cells;
    std::map<std::pair<s32, s32>, PndCell> pad_cells;  // the four of each base, by row and column
    std::vector<u8> frames;
    std::map<CellLook, PndAnim> anims;
};
DonorLevel builder_read_donor(const std::vector<PackageFile>& files);

// Reads an entry of the game's main data file; false: it is not there.
using BuilderEntryReader = std::function<bool(u32 entry, std::vector<u8>& out)>;

// Copies the rocks and pines of another level of the game, with their textures, into the level's files and appends
// their names to `models`.
ModelGroups builder_import_models(std::vector<PackageFile>& files, const BuilderEntryReader& read_entry,
                                  std::vector<ModelName>& models);
std::vector<std::string> builder_lod_words(std::span<const u8> bytes);  // the names in a model, in capitals
