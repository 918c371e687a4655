/*
 * Checks the sky, the glyphs over it and the sign and bars in front. One grid of 9 by 9 points
 * holds sky colours or, with is_tutorial set, falling glyphs, so the grid is set up before either
 * is drawn. drawn() returns the packets of one drawing, newest first within a slot, which is why
 * back() is the first tile or glyph.
 */
#include "battle/drawing/backdrop.h"

#include "battle/drawing/polygons.h"
#include "battle/level/content.h"
#include "sys/fonts.h"
#include "tests/recompiled/drawing_fixture.h"

namespace {

struct Backdrop : DrawingFixture {
    static u32 point(u32 row, u32 column) { return backdrop->points[9 * row + column]; }
};

TEST_F(Backdrop, TheSkyTurnsIntoTheLevelsColour) {
    eng_backdrop_grid_setup(6);
    for (u32 column = 0; column < 9; ++column) {
        EXPECT_EQ(point(0, column), 0xFE0000u);
        EXPECT_EQ(point(5, column), point(5, 8 - column));
    }
    EXPECT_EQ(eng_colour_lerp(0xFFFFFF, 0x00A600, 156, 156) & 0xFFFFFF, 0xA5FFu) << "less one";
    EXPECT_NEAR(point(8, 4) >> 8 & 0xFF, 0xA6, 3) << "green below";
    EXPECT_LT(point(8, 4) & 0xFF, 5u);
    EXPECT_EQ(eng_colour_lerp(0xFF0000, 0xFFFFFF, 50, 100) & 0xFFFFFF, 0xFE7F7Fu);
}

TEST_F(Backdrop, TheSkyIsDrawnWhereTheViewIsOpen) {
    eng_backdrop_grid_setup(0);
    const auto count = [](u16 open) {
        drawn_view->open_tiles = open;
        return drawn([] { eng_backdrop_gradient_draw(); }).size();
    };
    EXPECT_EQ(count(0), 0u);
    EXPECT_EQ(count(0x0022), 8u);
    EXPECT_EQ(count(0x2222), 64u);
    // The drawing sets all the bits again. That is why count() writes open_tiles before each
    // drawing, and why the next one has the full sky.
    EXPECT_EQ(drawn_view->open_tiles, 0xFFFF);
    EXPECT_TRUE(ordering_table->slots[kBackdropSlot].first);
    const auto quads = drawn([] { eng_backdrop_gradient_draw(); });
    const Packet last = quads.front(), first = quads.back();
    EXPECT_EQ(first[1], 0x38FE0000u);
    // A tile is 320 / 8 = 40 by 240 / 8 = 30 pixels, and word 8 is its fourth corner.
    EXPECT_EQ(first[8], u32(packet_pair(40, 30)));
    EXPECT_EQ(last[2], u32(packet_pair(320, 210))) << "the right half is mirrored";
    EXPECT_EQ(last[8], u32(packet_pair(280, 240)));
}

TEST_F(Backdrop, GlyphsFallAndFade) {
    match_settings->is_tutorial = 1;
    eng_backdrop_grid_setup(0);
    EXPECT_EQ(point(1, 0) >> 24, 9u);
    const Ptr<FontHandle> font = make<FontHandle>();
    font->page = 12;
    font->clut = 0x7B40;
    *engine_font = font;
    // A count lies in the top byte, x in the next 12 bits and y in the lowest 12. After a count of
    // 31 the next drawing starts again at 0 with another x.
    backdrop->points[0] = 14 << 24 | 100 << 12 | 50;
    backdrop->points[3] = 30 << 24 | 100 << 12 | 50;
    const auto glyphs = drawn([] { eng_backdrop_glyphs_draw(); });
    ASSERT_EQ(glyphs.size(), 81u);
    const Packet first = glyphs.back();
    EXPECT_EQ(first[1], 0xE100020Cu);
    EXPECT_EQ(first[2], 0x7C00F000u);
    EXPECT_EQ(first[3], u32(packet_pair(92, 43)));
    EXPECT_EQ(first[4], 0x7B400080u);
    EXPECT_EQ(backdrop->points[3], u32(31 << 24 | 100 << 12 | 50)) << "every fourth stands still";
    drawn([] { eng_backdrop_glyphs_draw(); });
    EXPECT_EQ(backdrop->points[3] >> 24, 0u);
    EXPECT_LT(backdrop->points[3] >> 12 & 0xFFF, 640u);
}

TEST_F(Backdrop, ASignAndBarsLieInFront) {
    EXPECT_TRUE(drawn([] { eng_demo_sign_draw(); }).empty()) << "there is no such texture";
    NamedTexture& sign = textures[0];
    disc_text(FIELD(textures, name), "DEMO");
    *Ptr<Ram<u16>>{0x8004A7A4} = 1;
    sign.place.set(656, 40, 32, 64);
    sign.page = 10;
    cluts->id = 0x7B40;
    eng_demo_sign_load(cpu);
    const Packet packet = drawn([] { eng_demo_sign_draw(); }).at(0);
    // Page 10 starts at 10 * 64 = 640 and a word holds four texels, so x 656 becomes u 16 * 4 =
    // 0x40. The right edge is 0x40 + 32 * 4 - 1 = 0xBF, the lower one 40 + 64 - 1 = 0x67.
    EXPECT_EQ(packet[3], 0x7B402840u);
    EXPECT_EQ(packet[5], 0x000A28BFu);
    EXPECT_EQ(packet[9], 0x67BFu);
    const auto bars = drawn([] { eng_draw_screen_bars(0, 32); });
    ASSERT_EQ(bars.size(), 2u);
    EXPECT_EQ(bars[0][2], u32(packet_pair(0, 208)));
    EXPECT_EQ(bars[1][5], u32(packet_pair(320, 32)));
}

}  // namespace
