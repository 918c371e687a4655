#include "levels/builder/builder.h"

#include "levels/builder/cells.h"
#include "levels/builder/extra_maps.h"
#include "levels/builder/level_view.h"
#include "tests/levels/package_builder.h"
#include "tests/levels/builder/small_level.h"

namespace {

constexpr char kSmall[] =
    "B...1111...B\n"
    ".y..1xx1..z.\n"
    "....1xx1....\n"
    "B...1111...B\n";

struct Built {
    std::vector<u8> level;
    std::string error;
};
Built build(const std::string& design, const std::vector<PackageFile>& donor = donor_files(),
            const BuilderEntryReader& read_entry = read_test_entry) {
    Built built;
    const bool done = builder_build_level(design.c_str(), bind_write(donor), read_entry, built.level, built.error);
    EXPECT_EQ(done, !built.level.empty());
    EXPECT_EQ(done, built.error.empty());
    return built;
}

std::vector<u8> file_of(const std::vector<u8>& level, const char* suffix) {
    const std::vector<PackageFile> files = bind_read(level, "level");
    return files[builder_find_entry(files, suffix)].data;
}
LevelPlaces places_of(const std::vector<u8>& level) { return builder_read_pld(file_of(level, ".PLD")); }

TEST(Builder, ALevelOfAFewLines) {
    const std::vector<u8> level = small_level(kSmall);
    EXPECT_EQ(fault([&] { level_check(level); }), "") << "as the game would follow it";

    const LevelGround ground = builder_read_level(level).ground;
    ASSERT_EQ(ground.objects.size(), 8u);
    EXPECT_EQ(object_x(ground.objects[0]), -5632 + 256) << "the house in the south-west";
    EXPECT_EQ(object_z(ground.objects[0]), -1536 + 256);
    EXPECT_EQ(ground.objects[0].y, -4);
    EXPECT_EQ(ground.cells.at(28, 20).look.kind(), kPadKind);
    EXPECT_EQ(ground.cells.at(30, 30).look.kind(), (CellKind{13, 111})) << "the plateau";
    EXPECT_EQ(ground.heights.at(31, 31), 12);

    const LevelPlaces places = places_of(level);
    EXPECT_EQ(places.header[0], 'd');
    EXPECT_EQ(places.blocks[kPldUnits], (std::vector<u8>{0, 0, 4, 0}));
    std::vector<u8> bases;  // clockwise from the north-west
    builder_put(bases, u32(4));
    for (const auto& [x, z] : {std::pair(-5632, 1536), {5632, 1536}, {5632, -1536}, {-5632, -1536}})
        builder_put(bases, PldBase{s16(x - 256), s16(z - 256)});
    EXPECT_EQ(places.blocks[kPldBases], bases);
    const CheckedBytes crates{places.blocks[kPldCrateZones], "past the end"};
    EXPECT_EQ(crates.read<u32>(4), 64u);
    EXPECT_EQ(crates.read<u16>(8), 60 * 128 + 60);
}

TEST(Builder, WhatCannotBePlayedIsRefused) {
    const std::pair<const char*, const char*> cases[] = {
        {"B..11..B\n.y.1x.z.\nB..11...\n", "need 4 B on the map (one in the quarter)"},
        {"B..111..B\n.y.111.z.\nB..111..B\n", "crate zone x has no cells"},
        {"B..111..B\n..y1x1.z.\nB..111..B\n", "not flat near -2560,512: heights -256 256"},
        {"B..111..B\n.Y.1x1.z.\nB..111..B\n", "crate zone Y on a ford has no flat bed"},
        {"B....111......B..#####\n"
         ".y...1x1.........#...#\n"
         ".....111.........#.z.#\n"
         ".................#...#\n"
         "B.............B..#####\n",
         "crate zone z cannot be reached"},
        {"B...........111..............B\n"
         ".y..........1x1.............z.\n"
         "B...........111..............B\n",
         "units can reach the rim at half-cells (x, z) (0, 58) (1, 58) (2, 58) (3, 58) (124, 58) (125, 58)"},
        {"B..111.....B\n.y.1x1.z.o..\n...111......\nB..........B\n",
         "a tunnel mouth ('o') needs exactly one ground character next to it"},
        {"B....111......B..###\n.y...1x1.z.......#o#\n.....111............\nB.............B.....\n",
         "a tunnel mouth has no other end half way round the map"},
    };
    for (const auto& [rows, message] : cases) EXPECT_EQ(build(small_design(rows)).error, message) << rows;
    std::string error = "old";
    std::vector<u8> level(1);
    EXPECT_FALSE(builder_build_level(nullptr, bind_write(donor_files()), read_test_entry, level, error));
    EXPECT_EQ(error, "no design");
}

TEST(Builder, TheLevelFitsItsPlaceOnTheDisc) {
    const auto build_with = [](std::size_t padding) {
        std::vector<PackageFile> donor = donor_files();
        donor.push_back({"PADDING", std::vector<u8>(padding)});
        return build(small_design(kSmall), donor);
    };
    const std::size_t padding = kMostLevelBytes - build_with(0).level.size();
    EXPECT_EQ(build_with(padding).level.size(), kMostLevelBytes);
    EXPECT_EQ(build_with(padding + 1).error, "the level is 327196 bytes, more than Quarry's size word 327192");
}

TEST(Builder, RocksAndPinesComeFromAnotherLevel) {
    const std::string design = small_design("B..111..B\nyp.1x1.zr\nBt.111..B\n");
    u32 reads = 0;
    const Built built = build(design, donor_files(), [&](u32 entry, std::vector<u8>& out) {
        ++reads;
        return read_test_entry(entry, out);
    });
    ASSERT_EQ(built.error, "");
    EXPECT_EQ(reads, 1u);
    EXPECT_EQ(fault([&] { level_check(built.level); }), "");
    EXPECT_EQ(bind_read(file_of(built.level, "MDL.BND"), "").size(), 3u + 5);
    const std::vector<PackageFile> textures = bind_read(file_of(built.level, "TIM.BND"), "");
    ASSERT_EQ(textures.size(), 2u) << "those whose names the models hold";
    EXPECT_EQ(bind_name(textures[0].name), "STONE.TIM");

    const LevelGround ground = builder_read_level(built.level).ground;
    EXPECT_EQ(ground.models.size(), 3u + 5);
    std::vector<std::string> placed;
    for (const PndObject& object : ground.objects) placed.push_back(builder_model_key(ground.models[object.model]));
    EXPECT_TRUE(placed[2].starts_with("lemon")) << "from south to north";
    EXPECT_TRUE(placed[5].starts_with("frn_treelong"));
    EXPECT_TRUE(placed[6].starts_with("frn_b_rock"));

    EXPECT_EQ(build(design, donor_files(), nullptr).error, "DAT entry 251 (imported models) is not there");
    EXPECT_EQ(build(small_design(kSmall), donor_files(), nullptr).error, "") << "asks for what it needs alone";
    const auto from = [&](std::vector<PackageFile> files) {
        return build(design, donor_files(), [&](u32, std::vector<u8>& out) { return out = bind_write(files), true; })
            .error;
    };
    EXPECT_EQ(from({}), "no .PND");
    EXPECT_EQ(from(donor_files()), "entry 251 has no model FRN_B_ROCK1");
}

// --- The donor ----------------------------------------------------------------------------------------

template <class Change>
std::vector<PackageFile> changed_donor(const Change& change) {
    std::vector<PackageFile> files = donor_files();
    LevelGround ground = builder_read_pnd(files[kLevelPnd].data);
    change(ground);
    files[kLevelPnd].data = builder_write_pnd(ground);
    return files;
}

TEST(Donor, WhatALevelBorrows) {
    const DonorLevel donor = builder_read_donor(donor_files());
    EXPECT_EQ(donor.models.size(), 3u);
    for (const std::vector<CompoundPart>& compound : donor.compounds) {
        ASSERT_EQ(compound.size(), 2u);
        EXPECT_EQ(compound[0].model, 0);
        EXPECT_EQ(compound[0].dx, 256);
        EXPECT_EQ(compound[1].dx, -256);
        EXPECT_EQ(compound[1].turn, 1024);
    }
    EXPECT_EQ(donor.fruit_trees, (std::vector<ModelChoice>{{2, 32}}));
    EXPECT_EQ(donor.units, 4);
    EXPECT_EQ(donor.pad_cells.size(), 16u);
    ASSERT_EQ(donor.anims.size(), 1u) << "all water looks alike";
    EXPECT_EQ(donor.anims.begin()->second.ticks, 4);
    EXPECT_TRUE(donor.flat_cells.contains({13, 105}));
    EXPECT_FALSE(donor.flat_cells.contains({8, 4})) << "water";
}

TEST(Donor, NamesTellWhatAModelIs) {
    const auto named = [](u32 model, const char* name) {
        return changed_donor([&](LevelGround& ground) { ground.models[model] = model_name(name); });
    };
    EXPECT_EQ(build(small_design(kSmall), named(0, "bse_house")).error, "the donor has no house");
    EXPECT_EQ(build(small_design(kSmall), named(1, "flag")).error, "the donor has no flag pole");
    EXPECT_EQ(build(small_design(kSmall), named(1, "BASE_FLAG")).error, "");
    EXPECT_EQ(builder_read_donor(named(2, "palm")).fruit_trees, (std::vector<ModelChoice>{{2, 32}}))
        << "without lemons and apples every tree will do";
    EXPECT_EQ(builder_lod_words(bytes_of(std::string_view("ab\0xyz_1\0Q9", 11))), (std::vector<std::string>{"XYZ_1"}));
}

TEST(Donor, DamageGivesAMessage) {
    EXPECT_EQ(build(small_design(kSmall), {}).error, "no .PND");
    EXPECT_EQ(
        build(small_design(kSmall), changed_donor([](LevelGround& ground) { ground.objects[3].model = -1; })).error,
        "PND: object 3 names model -1 of 3");
    EXPECT_EQ(build(small_design(kSmall), changed_donor([](LevelGround& ground) { ground.objects.clear(); })).error,
              "the donor has no house");
    const auto shortened = [](LevelFile file, std::size_t size) {
        std::vector<PackageFile> files = donor_files();
        files[file].data.resize(size);
        return build(small_design(kSmall), files).error;
    };
    EXPECT_EQ(shortened(kLevelPld, 70), "PLD: read past the end");
    EXPECT_EQ(shortened(kLevelPld, 80), "PLD bases: read past the end");
    EXPECT_EQ(shortened(kLevelPld, 112), "PLD units: read past the end");
    EXPECT_EQ(shortened(kLevelPth, 16383), "PTH: the zone map is short");

    std::vector<PackageFile> files = donor_files();
    files[kLevelPld].data[8 + 68] = 1;  // one base alone
    EXPECT_EQ(build(small_design(kSmall), files).error, "the donor has no base in that quarter");
}

TEST(Donor, EveryCellOfTheNewGroundHasOneThatLooksRight) {
    const auto cell = [](u8 tile, u8 palette, u8 v, u8 kept = 0) {
        PndCell cell{};
        cell.look = {.u = u8(tile << 6),
                     .page = u8(tile >> 2),
                     .v = v,
                     .east_u = 0,
                     .east_v = 0,
                     .north_u = 0,
                     .north_v = 0,
                     .palette = palette};
        cell.kept[0] = kept;
        return cell;
    };
    DonorLevel donor;
    CellChooser empty(donor);
    EXPECT_EQ(fault([&] { empty.shape_cell({}, false, 0); }), "the donor has no cells");
    EXPECT_EQ(fault([&] { empty.flat_cell(*builder_legend('s'), 0); }),
              "the donor has no flat cell of the kinds of 's'");

    donor.flat_cells[{13, 105}] = {cell(13, 105, 2), cell(13, 105, 1, 7), cell(13, 105, 1, 9), cell(13, 105, 1, 9)};
    donor.shapes = {{{{0, 0, 512, 512}, false}, {{0, cell(1, 1, 0)}, {4096, cell(2, 2, 0)}, {4500, cell(3, 3, 0)}}},
                    {{{0, 512, 0, 512}, false}, {{0, cell(4, 4, 0)}}}};
    CellChooser chooser(donor);
    EXPECT_EQ(chooser.flat_cell(*builder_legend('s'), 0), cell(13, 105, 1, 9)) << "the usual one of a look";
    EXPECT_EQ(chooser.flat_cell(*builder_legend('s'), 1), cell(13, 105, 2));
    EXPECT_EQ(chooser.flat_cell(*builder_legend('s'), 2), cell(13, 105, 1, 9));

    EXPECT_EQ(chooser.shape_cell({0, 0, 512, 512}, false, 0), cell(1, 1, 0)) << "close in height";
    EXPECT_EQ(chooser.shape_cell({800, 800, 1312, 1312}, false, 0), cell(3, 3, 0)) << "of two kinds the later";
    EXPECT_EQ(chooser.shape_cell({0, 1024, 0, 1024}, false, 0), cell(4, 4, 0)) << "a steeper slope of that form";
    EXPECT_EQ(chooser.shape_cell({0, 0, 0, 512}, true, 0), cell(1, 1, 0)) << "no water there, and no such form";
}

// --- The maps beyond the game's own ---------------------------------------------------------------------

struct Point {
    s32 x, z;
};
struct AddedBase {  // where battles of five and six teams put one
    Point base, house, flag_pole, crates;
};
constexpr AddedBase kAddedBases[2][2] = {
    {{{-12032, 13056}, {-12288, 11264}, {-10496, 11264}, {-9984, 12800}},
     {{11520, -13568}, {12288, -11264}, {10496, -11264}, {9984, -12800}}},
    {{{-768, 11008}, {-1536, 13824}, {1280, 13824}, {2304, 11776}},
     {{-256, -12032}, {1536, -13824}, {-1280, -13824}, {-2304, -11776}}},
};

TEST(ExtraMaps, RoomForTwoMoreBases) {
    for (u32 map = 0; map < 2; ++map) {
        const Built built = build(kExtraMaps[map].design);
        ASSERT_EQ(built.error, "") << kExtraMaps[map].name;
        EXPECT_EQ(fault([&] { level_check(built.level); }), "");
        const LevelGround ground = builder_read_level(built.level).ground;
        for (const AddedBase& added : kAddedBases[map])
            for (const Point place : {added.base, added.house, added.flag_pole, added.crates}) {
                const s32 row = (place.z + kGroundEdge) / kCellSize, column = (place.x + kGroundEdge) / kCellSize;
                for (s32 i = row - 1; i <= row + 1; ++i)
                    for (s32 j = column - 1; j <= column + 1; ++j)
                        EXPECT_EQ(ground.heights.at(i, j), -4)
                            << kExtraMaps[map].name << " " << place.x << "," << place.z;
                for (const PndObject& object : ground.objects)
                    EXPECT_GT(std::max(std::abs(object_x(object) - place.x), std::abs(object_z(object) - place.z)),
                              1024);
            }
    }
}

TEST(ExtraMaps, TheirBasesSuitAnyCompound) {
    for (const s32 away : {-3000, 3000}) {
        const std::vector<PackageFile> donor = donor_files({away, 2500, 2500, away});
        for (const ExtraMap& map : kExtraMaps) EXPECT_EQ(build(map.design, donor).error, "") << map.name << away;
    }
}

TEST(ExtraMaps, ATunnelJoinsTheLookouts) {
    const LevelPlaces places = places_of(build(kExtraMaps[0].design).level);
    const CheckedBytes tunnels{places.blocks[kPldTunnels], "past the end"};
    EXPECT_EQ(tunnels.read<u32>(0), 2u);
    EXPECT_EQ((tunnels.read<std::array<s16, 6>>(4)), (std::array<s16, 6>{1, 0x100, 16, 13, 23, 13}));
    EXPECT_EQ((tunnels.read<std::array<s16, 6>>(16)), (std::array<s16, 6>{0, 0x100, 104, 114, 111, 114}));
}

}  // namespace
