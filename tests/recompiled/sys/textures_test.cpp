#include "sys/textures.h"

#include "sys/files.h"
#include "tests/recompiled/game_disc.h"
#include "tests/recompiled/screen_fixture.h"

namespace {

struct Textures : ScreenFixture {
    // A picture of one colour, by default with 16 colours and a table of them.
    static std::vector<u8> tim(u16 width, u16 height, u16 colour_rows = 1, u16 depth = 0, u16 x = 320, u16 y = 0) {
        std::vector<u16> file = {0x10, 0, depth, 0};
        const auto add_block = [&](std::initializer_list<u16> rect, u32 size, u16 fill) {
            file.insert(file.end(), {u16(12 + 2 * size), u16((12 + 2 * size) >> 16)});
            file.insert(file.end(), rect);
            file.resize(file.size() + size, fill);
        };
        if (colour_rows) {
            file[2] |= 8;
            add_block({0, 480, 16, colour_rows}, 16u * colour_rows, 0x1234);
        }
        add_block({x, y, width, height}, u32(width) * height, 0x5678);
        const u8* bytes = reinterpret_cast<const u8*>(file.data());
        return {bytes, bytes + 2 * file.size()};
    }
    const NamedTexture& add(const std::string& name, const std::vector<u8>& picture, u8 flags = 0) {
        put(kFiles, picture);
        return textures[sys_tex_register(cpu, kFiles, write(name), flags, {}, kClutAsItIs)];
    }
    static std::pair<s32, s32> place(const NamedTexture& texture) { return {texture.place.x, texture.place.y}; }
};

TEST_F(Textures, AreFoundByTheNameOfTheirFile) {
    const NamedTexture& hill = add("c:\\art\\hill.tim", tim(16, 16));
    add("mushrooms.tim", tim(16, 16, 1, 0, 400));
    EXPECT_EQ(sys_tex_find(write("HILL")).get(), &hill);
    EXPECT_EQ(sys_tex_find(write("x\\Hill.x"))->place.x, 320);
    EXPECT_EQ(sys_tex_find(write("mushroom"))->place.x, 400);
    testing::internal::CaptureStdout();
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(sys_tex_find(write("hil")));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "textures: there is none called \"HIL\"\n");
    EXPECT_EQ(gpu_vram[0][320], 0x5678);
    EXPECT_EQ(gpu_vram[257][992], 0x1234);

    EXPECT_EQ(&add("HILL", tim(16, 16, 1, 0, 500)), &hill);  // and nothing is uploaded
    EXPECT_EQ(gpu_vram[0][500], 0);
    add("no_tex!", tim(16, 16));
    EXPECT_FALSE(sys_tex_find(write("NO_TEX!")));
}

TEST_F(Textures, SmallOnesArePackedTogether) {
    const struct {
        u16 width, height;
        std::pair<s32, s32> place;
    } cases[] = {
        {8, 32, {640, 0}},  {8, 16, {648, 0}},    {8, 32, {640, 32}}, {8, 32, {648, 32}},
        {8, 32, {656, 0}},  {32, 64, {672, 0}},   {8, 32, {664, 0}},  {16, 16, {320, 0}},
        {16, 64, {320, 0}}, {128, 128, {320, 0}}, {32, 64, {704, 0}},
    };
    for (u32 i = 0; const auto& [width, height, wanted] : cases)
        EXPECT_EQ(place(add(std::to_string(i++), tim(width, height, 0), kPackTexture)), wanted) << i;
    for (u32 i = 3; i < 48; ++i) add("slot" + std::to_string(i), tim(32, 64, 0), kPackTexture);
    EXPECT_EQ(place(textures[*Ptr<Ram<u16>>{0x8004A7A4} - 1u]), std::pair(992, 384));
    EXPECT_EQ(&add("one more", tim(32, 64, 0), kPackTexture), textures.get());
}

TEST_F(Textures, ColourTablesFillTwoColumns) {
    const auto clut = [&](u16 rows) {
        static int number = 0;
        return sys_tex_clut(sys_tex_find(
            write((add("t" + std::to_string(++number), tim(16, 16, rows)), "T" + std::to_string(number)))));
    };
    sys_tex_reset(cpu);
    for (const auto& [rows, index] : std::initializer_list<std::pair<u16, u32>>{
             {199, 1}, {100, 256}, {30, 200}, {30, 356}, {20, 230}, {150, 0}, {126, 386}, {6, 250}, {1, 0}}) {
        EXPECT_EQ(clut(rows)->index, index) << rows;
    }
    EXPECT_EQ(gpu_vram[256][992], 0x7FFF);     // who finds no room is white
    EXPECT_EQ(sys_vram_alloc_rows(48), 256u);  // the game's units get other colours then
}

TEST_F(Textures, OnlySixteenColoursHaveATable) {
    const NamedTexture& texture = add("deep", tim(16, 16, 16, 1, 576, 256));
    EXPECT_EQ(texture.clut, -1);
    EXPECT_EQ(texture.page, 1 << 7 | 1 << 4 | 9);
    EXPECT_FALSE(sys_tex_clut(textures));
}

TEST_F(Textures, AFullDirectoryStaysWhole) {
    for (u32 i = 0; i < 160; ++i) add("t" + std::to_string(i), tim(16, 16, 0));
    EXPECT_EQ((*Ptr<Ram<u16>>{0x8004A7A4}), 152u);
    EXPECT_TRUE(sys_tex_find(write("T151")));
    EXPECT_FALSE(sys_tex_find(write("T152")));
}

TEST_F(Textures, ColoursBecomeTranslucent) {
    std::vector<u8> picture = tim(16, 16);
    picture[20] = picture[21] = 0;
    for (const auto& [mode, first, second] : {std::tuple(kClutAsItIs, 0, 0x1234),
                                              {kClutTranslucentButBlack, 0, 0x9234},
                                              {kClutTranslucent, 0x8000, 0x9234}}) {
        sys_tex_reset(cpu);
        put(kFiles, picture);
        sys_tex_register(cpu, kFiles, write("x"), 0, {}, mode);
        EXPECT_EQ(gpu_vram[257][992], first);
        EXPECT_EQ(gpu_vram[257][993], second);
    }
    words(kFiles + 8, {0xFFFFFFF0});  // a damaged length changes no more than a table can hold
    words(kFiles + 0x3000, {0x1234});
    sys_tex_reset(cpu);
    sys_tex_register(cpu, kFiles, write("x"), kWithoutClut, {}, kClutTranslucent);
    EXPECT_EQ((*Ptr<Ram<u32>>{kFiles + 0x3000}), 0x1234u);
}

TEST_F(Textures, AFileHoldsOneOrMany) {
    std::vector<u8> archive(8 + 2 * sizeof(BindEntry));
    std::ranges::copy(std::string_view("BIND\2"), archive.begin());
    for (u32 i = 0; i < 2; ++i) {
        const std::vector<u8> picture = tim(16, 16, 1, 0, u16(400 + 16 * i));
        std::ranges::copy(i ? "leaf.tim" : "moth.tim", &archive[8 + i * sizeof(BindEntry)]);
        const u32 offset = u32(archive.size());
        std::memcpy(&archive[8 + i * sizeof(BindEntry) + 32], &offset, 4);
        archive.insert(archive.end(), picture.begin(), picture.end());
    }
    GameDisc disc;
    disc.members = {{70, archive}, {71, tim(16, 16, 1, 0, 500)}};
    words(0x80042F64 + 4 * 71, {kText.address});
    disc.insert();
    sys_file_init(cpu, {0x80038F90});

    const Ptr<Ram<u32>> count{0x80510000};
    const u32 free = *heap_free;
    EXPECT_EQ(sys_tex_load_file(cpu, 70, 0, count), 0u);
    EXPECT_EQ(*count, 2u);
    EXPECT_EQ(sys_tex_find(write("LEAF"))->place.x, 416);
    write("lamp");
    EXPECT_EQ(sys_tex_load_file(cpu, 71, 0, {}), 2u);
    EXPECT_EQ(sys_tex_find(write("LAMP"))->place.x, 500);
    EXPECT_EQ(*heap_free, free);
}

}  // namespace
