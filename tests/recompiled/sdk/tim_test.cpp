#include "sdk/drawing/tim.h"

#include "tests/recompiled/game_fixture.h"

namespace {

constexpr u32 kImages = 0x80200000;
constexpr Ptr<TimImageInfo> info{0x80100000};
constexpr Ptr<Ram<u32>> cursor{0x80013ED0};

struct Tim : GameFixture {};

TEST_F(Tim, PicturesAreReadOneAfterTheOther) {
    words(kImages, {0x10, 8, 44});             // 16 colours,
    words(kImages + 8 + 44, {12 + 32});        // and a block of pixels
    words(kImages + 96, {0x10, 2, 12 + 512});  // the next picture has pixels alone
    sdk_tim_open(kImages);
    EXPECT_EQ(sdk_tim_read(cpu, info), info);
    EXPECT_EQ(info->mode, 8u);
    EXPECT_EQ(info->clut_rect.get().address, kImages + 12);
    EXPECT_EQ(info->clut.get().address, kImages + 20);
    EXPECT_EQ(info->pixel_rect.get().address, kImages + 56);
    EXPECT_EQ(info->pixels.get().address, kImages + 64);

    EXPECT_EQ(sdk_tim_read(cpu, info), info);
    EXPECT_FALSE(info->clut_rect);
    EXPECT_FALSE(info->clut);
    EXPECT_EQ(info->pixels.get().address, kImages + 96 + 20);
    EXPECT_EQ(*cursor, kImages + 96 + 532);
    EXPECT_FALSE(sdk_tim_read(cpu, info));
    EXPECT_EQ(*cursor, kImages + 96 + 532);
}

// A size from a damaged file neither moves the reader backwards nor out of memory.
TEST_F(Tim, DamagedSizesEndTheReading) {
    for (const u32 size : {0u, 11u, 0x00E00000u, 0xFFFFFFF8u}) {
        for (const u32 mode : {2u, 8u}) {
            words(kImages, {0x10, mode, size});
            sdk_tim_open(kImages);
            EXPECT_FALSE(sdk_tim_read(cpu, info)) << size;
            EXPECT_EQ(*cursor, kImages);
        }
    }
}

}  // namespace
