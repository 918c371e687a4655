// Levels for tests, built from a made-up donor. A few lines of text state one:
//
//     const std::vector<u8> level = small_level(
//         "B...1111...B\n"
//         ".y..1xx1..z.\n"
//         "....1xx1....\n"
//         "B...1111...B\n");
//
// The signs are those of levels/builder/design.h, each 1024 units wide, the north first; the middle of the text is that
// of the map. It takes four bases, one in each quarter, with even ground around each, and a crate zone of every kind.
#pragma once
#include "levels/builder/builder.h"
#include "levels/builder/design.h"
#include "levels/builder/fields.h"

#include <gtest/gtest.h>

#include <algorithm>

// Catches Fail alone; any other exception passes through and fails the test that called it.
template <class Action>
std::string fault(const Action& action) {  // its message; empty: there was none
    try {
        action();
        return "";
    } catch (const Fail& fail) {
        return fail.what();
    }
}

// What a donor has around each of its bases.
struct TestCompound {
    // Offsets from the middle of the base's square, x to the east and z to the north: the house
    // stands north-east of it, the pole north-west.
    s32 house_x = 256, house_z = 256, pole_x = -256, pole_z = 256;
};

// Shorter names are filled up with zeros, longer ones are cut, and one that fills the array has no
// zero at its end.
inline ModelName model_name(std::string_view text) {
    ModelName name{};
    text.copy(name.data(), name.size());
    return name;
}

// Every kind of land shows a tile and a palette of its own.
inline CellKind donor_kind(const LegendSign& sign, u32 variant) {
    if (!sign.kinds.empty()) return sign.kinds[variant % sign.kinds.size()];
    return {u16(4 + u32(sign.land)), u8(u32(sign.land))};
}
constexpr CellKind kPadKind{10, 10};

// A 4-bit TIM with 14 tiles of 64 x 64 texels side by side, so tile numbers up to 13 have a
// picture. Palettes that kColours leaves out stay all zero, yet they must exist, since cells may
// name any of the 112.
inline std::vector<u8> donor_ground_picture() {
    struct Colour {
        u8 palette, red, green, blue;
    };
    constexpr Colour kColours[] = {{0, 9, 18, 5},  {1, 15, 23, 7},   {2, 22, 20, 10},   {3, 15, 14, 14},
                                   {4, 6, 14, 26}, {6, 28, 12, 20},  {10, 24, 24, 4},   {15, 28, 22, 4},
                                   {25, 25, 8, 8}, {32, 20, 17, 10}, {105, 27, 23, 13}, {111, 22, 20, 10}};
    constexpr u16 kPalettes = 112, kWidth = 14 * 64, kHeight = 64;
    std::vector<std::array<u16, 16>> palettes(kPalettes);
    for (const auto& [palette, red, green, blue] : kColours)
        for (u32 i = 0; i < 16; ++i) {
            // Entry 8 is the colour itself, lower ones are darker, and 31 is the most that five
            // bits hold: 28 at entry 15 would be 28 * 23 / 16 = 40.
            const auto shade = [&](u32 channel) { return std::min(31u, channel * (i + 8) / 16); };
            palettes[palette][i] = u16(shade(red) | shade(green) << 5 | shade(blue) << 10);
        }
    std::vector<u8> out;
    // The length of a TIM block counts its own 12-byte header, here and for the pixels below. The
    // width of the pixels is given in 16-bit words, four texels each.
    builder_put_all<u32>(out, {16, 8, 12 + 32 * kPalettes});
    builder_put_all<u16>(out, {0, 0, 16, kPalettes});
    builder_put_all(out, palettes);
    builder_put(out, u32(12 + kWidth / 2 * kHeight));
    builder_put_all<u16>(out, {0, 0, kWidth / 4, kHeight});
    for (u32 y = 0; y < kHeight; ++y)
        for (u32 x = 0; x < kWidth; x += 2) {
            // Stays within entries 6 to 9, close to the colour itself, and fits the four bits of a
            // texel. The left texel of a pair goes in the lower half of the byte.
            const auto grain = [&](u32 at) { return 6 + (at * at / 3 + y * 5 + at * y / 7) % 4; };
            out.push_back(u8(grain(x) | grain(x + 1) << 4));
        }
    return out;
}

inline LevelGround donor_ground(const DesignMap& map, const TestCompound& compound) {
    LevelGround ground;
    // The place in this list is the model number that the calls of place() use below: 0 the house,
    // 1 the flag, 2 the tree.
    for (const char* name : {"BSE_HOUSE", "base_flag", "lemon_tree"}) ground.models.push_back(model_name(name));
    const Heights heights = builder_heights(map);
    // builder_heights() counts downwards, the file upwards and in steps, hence the sign and the
    // division.
    std::transform(heights.all.begin(), heights.all.end(), ground.heights.all.begin(),
                   [](s32 height) { return s16(-height / kHeightStep); });
    const auto place = [&](s16 model, s32 x, s32 z) {
        PndObject object{};
        object.model = model, object.type = u16(30 + model), object.turn_y = s16(1024 * model);
        // Objects count in steps of 64 units from the north-west corner. With the edge at 16384,
        // the point (256, 256) becomes x = 16640 / 64 = 260 and z = 16128 / 64 = 252.
        object.x = u16((x + kGroundEdge) / 64), object.z = u16((kGroundEdge - z) / 64);
        ground.objects.push_back(object);
    };
    for_each_cell([&](s32 row, s32 column) {
        const LegendSign& sign = sign_at_cell(map, row, column);
        // A square of the design is 2 x 2 cells. Halving before adding gives all four the same
        // variant, so kinds change from square to square only.
        const CellKind kind = sign.sign == 'B' ? kPadKind : donor_kind(sign, row / 2 + column / 2);
        PndCell& cell = ground.cells.at(row, column);
        // The tile's lower two bits go to the top of u, the rest to the page: tile 10 gives u =
        // 0x80 and page 2.
        cell.look = {.u = u8(kind.tile << 6),
                     .page = u8(kind.tile >> 2),
                     .v = 0,
                     .east_u = 63,
                     .east_v = 0,
                     .north_u = 0,
                     .north_v = 63,
                     .palette = kind.palette};
        if (sign.land == Land::water) ground.anims.push_back({u16(row * kGroundCells + column), 4, 0, 0, 1, 0, 0});
        // Of a square's four cells only the one with odd row and column goes on, so each object is
        // placed once. That cell's south-west corner is the middle of the square.
        if (row % 2 == 0 || column % 2 == 0) return;  // on to what stands in the square's middle
        const s32 x = column * kCellSize - kGroundEdge, z = row * kCellSize - kGroundEdge;
        if (sign.models == "fruit") place(2, x, z);
        if (sign.sign == 'B') place(0, x + compound.house_x, z + compound.house_z);
        if (sign.sign == 'B') place(1, x + compound.pole_x, z + compound.pole_z);
    });
    builder_put(ground.frames, u16(1));
    ground.frames.resize(2 + 12);
    return ground;
}

inline LevelPlaces donor_places(const DesignMap& map) {
    LevelPlaces places{{'d', 'o', 'n', 'o', 'r', 0, 0, 0}, {}};
    // The writer refuses empty blocks, so each starts as one zero word.
    places.blocks.fill(std::vector<u8>(4));
    places.blocks[kPldUnits] = {0, 0, 4, 0};
    std::vector<u8> bases;
    for (s32 row = 0; row < kDesignSide; ++row)
        for (s32 column = 0; column < kDesignSide; ++column)
            if (map.at(row, column) == 'B')
                builder_put(bases, PldBase{s16(1024 * column - 15872 - 256), s16(1024 * row - 15872 - 256)});
    // Clears the zero word first, for the block must begin with the count, and the bases follow
    // it.
    builder_put(places.blocks[kPldBases] = {}, u32(bases.size() / sizeof(PldBase)));
    builder_put_all(places.blocks[kPldBases], bases);
    return places;
}

inline std::vector<PackageFile> donor_files(const TestCompound& compound = {}) {
    const DesignMap map = builder_read_design(R"(quarter:
################
.#............##
...1111111.....#
...1222221.sss.#
...12###21.sfs.#
...12###21.sff.#
...1222221.sss.#
...11F1FS1.....#
...1F1F1S1.....#
......T........#
......t....B...#
...............#
..~~~~~........#
.~~====~..mmm..#
.~~====~..mmm..#
..~~~~~........#
)");
    ZoneMap zones;
    for (s32 row = 0; row < kHalfCells; ++row)
        for (s32 column = 0; column < kHalfCells; ++column)
            if (sign_at_cell(map, row / 2, column / 2).land == Land::water) zones.at(row, column) = kWater;
    std::vector<PackageFile> models;
    for (const char* name : {"BSE_HOUSE.LOD", "base_flag.LOD", "lemon_tree.LOD"})
        models.push_back({name, std::vector<u8>(36)});
    // The order is that of LevelFile, whose values index this list in the tests. The names of the
    // models match those in donor_ground(), and the CL2 of one zero word has no walls.
    return {{"LEVEL.TIM", donor_ground_picture()},
            {"TIM.BND", bind_write({})},
            {"MDL.BND", bind_write(models)},
            {"LEVEL.PLD", builder_write_pld(donor_places(map))},
            {"LEVEL.PND", builder_write_pnd(donor_ground(map, compound))},
            {"LEVEL.CL2", std::vector<u8>(4)},
            {"LEVEL.PTH", builder_write_pth(zones)}};
}

// The entry of the game's data file that has the rocks and pines.
inline bool read_test_entry(u32 entry, std::vector<u8>& out) {
    if (entry != 251) return false;
    LevelGround ground;
    std::vector<PackageFile> models, textures;
    for (const std::string name :
         {"FRN_B_ROCK1", "FRN_B_ROCK2", "FRN_B_ROCK3", "FRN_TreeLong_Small", "FRN_TreeLong_Large"}) {
        ground.models.push_back(model_name(name));
        std::vector<u8> model(36);
        // A model begins with the name of its texture; the zeros behind it end the name.
        const std::string_view texture = name.find("ROCK") != name.npos ? "stone_1" : "needles";
        texture.copy(reinterpret_cast<char*>(model.data()), texture.size());
        models.push_back({name + ".LOD", model});
    }
    std::vector<u8> picture;  // a TIM of two pixels
    // Direct 16-bit colour without a palette: a block of 12 + 4 bytes at (0, 0), 2 wide and 1
    // high.
    builder_put_all<u32>(picture, {16, 2, 16, 0, 0x10002, 0x1234});
    for (const char* name : {"STONE.TIM", "NEEDLES.TIM", "OTHER.TIM"}) textures.push_back({name, picture});
    out = bind_write(std::vector<PackageFile>{
        {"RUN.PND", builder_write_pnd(ground)}, {"MDL.BND", bind_write(models)}, {"TIM.BND", bind_write(textures)}});
    return true;
}

// The rows stand in the middle of the map, with a square of ground around them and rock beyond.
inline std::string small_design(std::string_view rows) {
    std::vector<std::string> map(kDesignSide, std::string(kDesignSide, '#'));
    // The first line sets the width for all, and the last needs its newline to be counted. The
    // frame of '.' takes one square more on every side, so 30 x 30 is the largest text. "~2\n"
    // goes to row 15, columns 15 and 16.
    const std::size_t width = rows.find('\n'), height = std::count(rows.begin(), rows.end(), '\n');
    const std::size_t left = (kDesignSide - width) / 2, top = (kDesignSide - height) / 2;
    for (std::size_t row = 0; row < height + 2; ++row) map[top - 1 + row].replace(left - 1, width + 2, width + 2, '.');
    for (std::size_t row = 0; row < height; ++row)
        map[top + row].replace(left, width, rows.substr(row * (width + 1), width));
    std::string design = "map:\n";
    for (const std::string& row : map) design += row + "\n";
    return design;
}

// A failed build is reported to the test but does not stop it, so the caller may get a level that
// is not complete.
inline std::vector<u8> small_level(std::string_view rows) {
    std::vector<u8> level;
    std::string error;
    const std::vector<u8> donor = bind_write(donor_files());
    EXPECT_TRUE(builder_build_level(small_design(rows).c_str(), donor, read_test_entry, level, error)) << error;
    return level;
}
