/*
 * Writes level files in memory, reads them back and compares bytes, fields and the messages for
 * what is refused. number_at() reads at offsets worked out here, so a mistake that a writer and
 * its reader share still shows. The view cases pack donor_files(), as they are or with one file
 * changed, for builder_read_level().
 */
#include "tests/levels/builder/small_level.h"

#include "levels/builder/level_view.h"

namespace {

template <class Number>
Number number_at(const std::vector<u8>& file, u64 at) {
    return CheckedBytes{file, "past the end"}.read<Number>(at);
}

TEST(LevelData, FilesAreFoundByTheEndOfTheirName) {
    // The NULs after the first name must not hide its end, and the X before it must not matter.
    // Both entries match, and the first one wins.
    const std::vector<PackageFile> files{{std::string("XMDL.BND\0\0", 10), {}}, {"MDL.BND", {}}};
    EXPECT_EQ(builder_find_entry(files, "MDL.BND"), 0u);
    EXPECT_EQ(fault([&] { builder_find_entry(files, ".PND"); }), "no .PND");
}

TEST(LevelData, Numbers) {
    std::vector<u8> out;
    builder_put(out, builder_field<s16>(-32768));
    EXPECT_EQ(out, (std::vector<u8>{0, 0x80}));
    EXPECT_EQ(fault([] { builder_field<u16>(-1); }), "the value -1 does not fit its field");
    EXPECT_EQ(fault([] { builder_field<u8>(256); }), "the value 256 does not fit its field");
}

TEST(LevelData, Ground) {
    LevelGround ground;
    ground.models = {model_name("BSE_A"), model_name("tree")};
    ground.objects.resize(1);
    ground.objects[0].model = 1;
    ground.heights.at(0, 1) = -4;
    ground.heights.at(1, 0) = 20;
    // The tile number is split: 3 from the page and the top two bits of u, 0x40 >> 6 = 1, give 3 *
    // 4 + 1 = 13, the tile that kind() must return below.
    ground.cells.at(63, 63).look = {0x40, 3, 7, 63, -1, 0, 5, 111};
    ground.frames = {1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};

    // A header of 12 bytes, two names of 32, one object of 20 and 2 bytes more put the heights at
    // 98. After 65 x 65 numbers of 2 bytes come the cells at 8548, and after 32 bytes for each
    // cell the frames at 139620.
    constexpr u32 kHeights = 12 + 2 * 32 + 20 + 2, kCells = kHeights + 2 * 65 * 65, kFrames = kCells + 32 * 64 * 64;
    std::vector<u8> file = builder_write_pnd(ground);
    EXPECT_EQ(file.size(), kFrames + 4) << "no frames without cells that move";
    // One record for the last cell, 63 * 64 + 63 = 4095, is enough to have the frames written: 32
    // bytes now follow kFrames instead of 4.
    ground.anims.push_back({4095, 1, 2, 3, 4, 5, 6});
    file = builder_write_pnd(ground);
    EXPECT_EQ(file.size(), kFrames + 14 + 2 + 16);
    EXPECT_EQ(number_at<u32>(file, 4), 1u << 16 | 2);
    EXPECT_EQ(number_at<u32>(file, 8), 65u << 16 | 65);
    EXPECT_EQ(number_at<s16>(file, kHeights + 2), -4) << "x runs along the rows";
    EXPECT_EQ(number_at<s16>(file, kHeights + 65 * 2), 20);
    EXPECT_EQ(number_at<u16>(file, kCells + 4095 * 28), 0x340);

    const LevelGround copy = builder_read_pnd(file);
    EXPECT_EQ(builder_write_pnd(copy), file);
    EXPECT_EQ(builder_model_key(copy.models[0]), "bse_a");
    const CellLook& look = copy.cells.at(63, 63).look;
    EXPECT_EQ(look.kind(), (CellKind{13, 111}));
    EXPECT_FALSE(look.tile13_plain());
    EXPECT_EQ(look.north_v, 5);

    // Cuts or lengthens the file to the size, then sets one byte if it is still inside. The calls
    // below write the 'P' that is there already, so only the length differs.
    const auto damaged = [&](u64 size, u32 at, u8 value) {
        std::vector<u8> bytes = file;
        bytes.resize(size);
        if (at < size) bytes[at] = value;
        return fault([&] { builder_read_pnd(bytes); });
    };
    const u64 size = file.size();
    EXPECT_EQ(damaged(3, 0, 'P'), "PND: no PSM0 header");
    EXPECT_EQ(damaged(4, 0, 'P'), "PND: read past the end");
    EXPECT_EQ(damaged(kFrames, 0, 'P'), "PND frames: read past the end");
    EXPECT_EQ(damaged(size - 1, 0, 'P'), "PND does not end after the anim records");
    EXPECT_EQ(damaged(size + 1, 0, 'P'), "PND does not end after the anim records");
}

TEST(LevelData, Places) {
    LevelPlaces places{{1, 2, 3, 4, 5, 6, 7, 8}, {}};
    // All 17 blocks are still empty: no bytes at all are refused as well, so a block without
    // content needs a zero word.
    EXPECT_EQ(fault([&] { builder_write_pld(places); }), "PLD: a block is not a whole number of words");
    places.blocks.fill(std::vector<u8>(4));
    // The assignment yields the block itself, so the base is appended to its count of 1. That
    // makes 4 + 8 = 12 bytes, and as offsets count from the end of the 8-byte header, block 1
    // begins at 68 + 12 = 80.
    builder_put(places.blocks[0] = {1, 0, 0, 0}, PldBase{-512, 1000});
    std::vector<u8> file = builder_write_pld(places);
    EXPECT_EQ(file.size(), 8u + 68 + 17 * 4 + 8);
    EXPECT_EQ(number_at<u32>(file, 8), 68u);
    EXPECT_EQ(number_at<u32>(file, 12), 80u);

    const LevelPlaces copy = builder_read_pld(file);
    EXPECT_EQ(copy.header, places.header);
    EXPECT_EQ(copy.blocks, places.blocks);
    EXPECT_EQ(builder_read_pld_bases(copy.blocks[0])[0].z, 1000);
    EXPECT_EQ(fault([&] { builder_read_pld_bases(copy.blocks[1]); }), "") << "no bases";
    EXPECT_EQ(fault([&] { builder_read_pld_bases(std::vector<u8>(4, 0xFF)); }), "PLD bases: read past the end");

    // A block ends where the next begins, so equal offsets leave blocks 0 to 15 empty, and the
    // last runs to the end of the file.
    for (u32 i = 0; i < 17; ++i) file[8 + 4 * i] = 68;
    EXPECT_EQ(builder_read_pld(file).blocks[0].size(), 0u);
    EXPECT_EQ(builder_read_pld(file).blocks[16].size(), 17u * 4 + 8);
    file[12 + 3] = 0xFF;  // block 1 begins past the end
    EXPECT_EQ(builder_read_pld(file).blocks[1].size(), 0u);
    file[8] = 64;
    EXPECT_EQ(fault([&] { builder_read_pld(file); }), "PLD: the first block is not at 68");
}

TEST(LevelData, Zones) {
    // One byte less than the 128 x 128 half-cells need. Rows follow one another, so half-cell (1,
    // 2) is byte 128 + 2 = 130.
    EXPECT_EQ(fault([] { builder_read_pth(std::vector<u8>(16383)); }), "PTH: the zone map is short");
    ZoneMap zones;
    zones.at(1, 2) = kWater;
    const std::vector<u8> file = builder_write_pth(zones);
    EXPECT_EQ(file.size(), 16416u);
    EXPECT_EQ(file[130], 3);
    EXPECT_EQ(builder_read_pth(file).all, zones.all);
}

// --- The view -----------------------------------------------------------------------------------------

TEST(LevelView, LightFallsFromTheSouthWest) {
    LevelView view = builder_read_level(bind_write(donor_files()));
    // Holds the view by reference, so it reads the new light once view is assigned again below.
    const auto light_at = [&](s32 row, s32 column) { return view.light.at(row, column); };
    EXPECT_EQ(light_at(0, 0), 104) << "flat, at the corner";

    std::vector<PackageFile> files = donor_files();
    LevelGround ground;
    ground.heights.at(32, 32) = 16;  // a peak
    files[kLevelPnd].data = builder_write_pnd(ground);
    view = builder_read_level(bind_write(files));
    EXPECT_EQ(light_at(32, 32), 104) << "its neighbours are level";
    EXPECT_GT(light_at(31, 32), 104);
    EXPECT_GT(light_at(32, 31), 104);
    EXPECT_EQ(light_at(33, 32), 55);
    EXPECT_LT(light_at(32, 33), 104);
}

TEST(LevelView, TexelsOfTheGround) {
    const LevelView view = builder_read_level(bind_write(donor_files()));
    const GroundPicture& picture = view.picture;
    const u32 last = picture.width - 1;
    // A byte holds two texels, so row 1 starts at byte width / 2 and its last texel is in byte
    // width - 1, in the upper four bits because its x is odd.
    EXPECT_EQ(builder_ground_texel(view, 4, last, 1), picture.palettes[4][picture.pixels[picture.width - 1] >> 4]);
    EXPECT_EQ(fault([&] { builder_ground_texel(view, 112, 0, 0); }), "the level: a cell's palette is past the TIM's");
    for (const auto& [x, y] : {std::pair(last + 1, 0u), std::pair(0u, picture.height)})
        EXPECT_EQ(fault([&] { builder_ground_texel(view, 0, x, y); }),
                  "the level: a cell's texture is outside the ground TIM");
}

TEST(LevelView, OnlyGroundAsTheGameHasIt) {
    const auto patched = [](LevelFile file, u32 at, u8 value) {
        std::vector<PackageFile> files = donor_files();
        files[file].data[at] = value;
        return fault([&] { builder_read_level(bind_write(files)); });
    };
    // Each patch hits one header field: the flags; the colours in a palette, 16 + 256; the palette
    // block's length, 0x0E0C cut to 0x0C, which is its header alone; and that length again, raised
    // far beyond the file.
    EXPECT_EQ(patched(kLevelGround, 4, 9), "the level: the ground is not a 4-bit TIM");
    EXPECT_EQ(patched(kLevelGround, 17, 1), "the level: the ground TIM has no 16-colour palettes");
    EXPECT_EQ(patched(kLevelGround, 9, 0), "the level: the ground TIM has no 16-colour palettes");
    EXPECT_EQ(patched(kLevelGround, 11, 1), "TIM: read past the end");

    std::vector<PackageFile> files = donor_files();
    // A whole ground of 32 x 32 cells, with 33 corners (0x21) each way. Its length has to be
    // right, or reading would fail before the size is checked.
    std::vector<u8> small(12 + 2 + 2 * 33 * 33 + 32 * 32 * 32 + 4);
    std::memcpy(small.data(), "PSM0\0\0\0\0\x21\0\x21", 11);
    files[kLevelPnd].data = small;
    EXPECT_EQ(fault([&] { builder_read_level(bind_write(files)); }), "the level: not 64 x 64 cells");
    EXPECT_EQ(fault([] { builder_read_level({}); }), "the level: not a BIND");
}

}  // namespace
