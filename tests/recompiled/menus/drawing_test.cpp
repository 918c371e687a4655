#include "menus/drawing.h"

#include "menus/frame.h"
#include "tests/recompiled/menus/menu_fixture.h"

namespace {

struct MenuDrawing : MenuFixture {
    static std::vector<u32> places(const std::vector<Packet>& packets) {
        std::vector<u32> all;
        for (const Packet packet : packets) all.push_back(place(packet));
        return all;
    }
    std::vector<u32> places_of(std::string_view letters, u32 style) {
        sys_ot_clear();
        mnu_draw_text(*medium_font, 100, 50, write(letters), style, kPlainColour);
        std::vector<u32> all = places(drawn(kTextLayer));
        std::ranges::reverse(all);
        return all;
    }
};

TEST_F(MenuDrawing, TextsStandWhereTheirStyleSays) {
    constexpr s32 kStep = kLetterWidth + 2;
    struct {
        u32 style;
        s32 first, second;
    } const cases[] = {{0, 100, 100},
                       {kTextInMiddle, 320 - kStep, 320 - kStep},
                       {kTextCentred, 100 - kStep, 100 - kStep},
                       {kTextEndsAtX, 100 - 2 * kStep, 100 - kStep}};
    for (const auto& [style, first, second] : cases)
        EXPECT_EQ(places_of("AB\nC", style),
                  (std::vector{packet_pair(first, 50), packet_pair(first + kStep, 50), packet_pair(second, 64)}))
            << style;
    EXPECT_EQ(mnu_draw_text(*medium_font, 0, 0, write("A\n\nB"), 0, 0), 2u);
    EXPECT_EQ(mnu_text_width(*small_font, write("AB~\nCCC")), 2 * kLetterWidth + 2) << "~ has no glyph";
    EXPECT_EQ(mnu_text_width(*large_font, write("AB")), 2 * kLetterWidth + 4);
}

TEST_F(MenuDrawing, WordsFromOutsideAreCapitalsThatTheFontHas) {
    const auto words = [&](std::string_view given) {
        sys_ot_clear();
        draw_words(*medium_font, 100, 50, given, 0);
        return places(drawn(kTextLayer));
    };
    places_of("ABC", 0);
    const std::vector<u32> letters = places(drawn(kTextLayer));
    EXPECT_EQ(words("a_b~\n[C]\xC3\xA9"), letters);
    EXPECT_TRUE(words("").empty());
    EXPECT_TRUE(drawn().empty()) << "no picture for _b";

    constexpr s32 kWidth = 6 * (kLetterWidth + 2);
    const auto lines = [&](std::string_view given, u32 most) { return wrap_words(*medium_font, given, kWidth, most); };
    EXPECT_EQ(lines("a  b", 9), std::vector<std::string>{"A B"});
    EXPECT_EQ(lines("ab cde everything f", 9), (std::vector<std::string>{"AB CDE", "EVERYTHING", "F"}));
    EXPECT_EQ(lines("ab cde everything f", 2), (std::vector<std::string>{"AB CDE", "EVERYTHING..."}));
    EXPECT_TRUE(lines(" ", 2).empty());
}

TEST_F(MenuDrawing, ShimmeringLettersAreColouredByPlace) {
    for (const auto& [x, colour] : {std::pair(0, 0x9F2020u), {32, 0x5F2060u}, {64, 0x20209Fu}}) {
        sys_ot_clear();
        mnu_draw_text(*medium_font, s16(x), 0, write("A"), kTextShimmers, 0x80);
        EXPECT_EQ(drawn(kTextLayer).front()[2], 0x66000000 | colour) << x;
    }
}

TEST_F(MenuDrawing, GlowingTextsHaveTwoCopiesBehindThem) {
    EXPECT_EQ(places_of("A", kTextGlows),
              (std::vector{packet_pair(97, 48), packet_pair(103, 52), packet_pair(100, 50)}));
}

TEST_F(MenuDrawing, TheCursorBlinksBehindTheLastLetter) {
    *menu_frames = 15;
    places_of("A", kTextHasCursor);
    EXPECT_TRUE(drawn().empty());
    *menu_frames = 16;
    places_of("A", kTextHasCursor);
    EXPECT_EQ(places(drawn()), std::vector{packet_pair(100, 62)});
    places_of("", kTextHasCursor | kTextOnBox);
    EXPECT_EQ(places(drawn()), std::vector{packet_pair(100 - kLetterWidth - 2, 62)});
    EXPECT_TRUE(drawn(kBoxLayer).empty());
}

TEST_F(MenuDrawing, ABoxCoversAllLines) {
    places_of("AB\nC", kTextOnBox);
    const Packet box = drawn(kBoxLayer).at(0);
    EXPECT_EQ(box[2], 0x60000000u);
    EXPECT_EQ(place(box), packet_pair(100, 50));
    EXPECT_EQ(box[4], packet_pair(2 * (kLetterWidth + 2), 14 + 12));
}

TEST_F(MenuDrawing, TextsCanHoldTheCross) {
    menu_images[246].width = 16;
    menu_images[247].width = 8;
    for (const auto& [font, y, width] : {std::tuple(small_font, 48, 8), {medium_font, 50, 8}, {large_font, 50, 16}}) {
        sys_ot_clear();
        mnu_draw_text(*font, 100, 50, write("_x_yA_"), 0, kPlainColour);
        ASSERT_EQ(drawn().size(), 1u);
        EXPECT_EQ(place(drawn()[0]), packet_pair(100, y));
        EXPECT_EQ(drawn()[0][5], u32(width));
        EXPECT_EQ(places(drawn(kTextLayer)), std::vector{packet_pair(100, 50)});
    }
}

TEST_F(MenuDrawing, WidePicturesAreCutAtTexturePages) {
    MenuImage& image = menu_images[1];
    image.width = 600;
    image.height = 10;
    image.page = 5;
    image.u = 64;
    mnu_draw_wide_sprite(1, kTopLayer, 20, 30, kPlainColour);
    std::vector<Packet> pieces = drawn();
    std::ranges::reverse(pieces);
    ASSERT_EQ(pieces.size(), 3u);
    const u32 first[] = {20, 212, 468}, widths[] = {192, 256, 152};
    for (u32 i = 0; i < 3; ++i) {
        EXPECT_EQ(pieces[i][1], 0xE1000205 + i);
        EXPECT_EQ(place(pieces[i]), packet_pair(s32(first[i]), 30));
        EXPECT_EQ(pieces[i][4], i ? 0u : 64u);
        EXPECT_EQ(pieces[i][5], packet_pair(s32(widths[i]), 10));
    }
    sys_ot_clear();
    image.depth = 2;
    mnu_draw_wide_sprite(1, kTopLayer, 20, 30, kPlainColour);
    EXPECT_TRUE(drawn().empty());
}

TEST_F(MenuDrawing, PicturesCanBeCentredAndLeftOut) {
    menu_images[1].width = 33;
    menu_images[1].height = 8;
    mnu_draw_sprite(1, kTopLayer, 100, 50, kPlainColour, 0, 0, true);
    {
        const MenuPartLeftOut left_out(true);
        draw_image(1, 0, 0);
        EXPECT_EQ(mnu_draw_text(*small_font, 0, 0, write("A\nB"), 0, kPlainColour), 0u);
    }
    EXPECT_EQ(places(drawn()), std::vector{packet_pair(84, 46)});
    EXPECT_TRUE(drawn(kTextLayer).empty());
}

TEST_F(MenuDrawing, TheSelectedColourGoesUpAndDown) {
    highlight->colour = 0x808080;
    highlight->step = -0x040404;
    for (const u32 colour : {0x202020, 0x808080}) {
        for (u32 i = 0; i < 24; ++i) mnu_highlight_pulse_step();
        EXPECT_EQ(highlight->colour, colour);
    }
}

// --- Pictures in video memory ----------------------------------------------------------------------

// 4 x 2 words of pixels with the number of their row, and colours that are all the same.
std::vector<u8> make_tim(u16 depth, u16 x, u16 y, u16 colour) {
    const u16 colours = depth ? 256 : 16;
    std::vector<u16> file = {0x10, 0, u16(8 | depth), 0, u16(12 + 2 * colours), 0, 0, 0, colours, 1};
    file.insert(file.end(), colours, colour);
    file.insert(file.end(), {12 + 16, 0, x, y, 4, 2, 1, 1, 1, 1, 2, 2, 2, 2});
    const u8* bytes = reinterpret_cast<const u8*>(file.data());
    return {bytes, bytes + 2 * file.size()};
}

TEST_F(MenuDrawing, PicturesAndTheirColoursComeIntoVideoMemory) {
    menu_images[1].tim = menu_images[2].tim = kFiles;
    put(kFiles, make_tim(1, 708, 300, 0x1234));
    mnu_image_upload(cpu, 1, true);
    put(kFiles, make_tim(0, 708, 300, 0x4321));
    mnu_image_upload(cpu, 2, true);

    EXPECT_EQ(menu_images[1].page, 0x80 | 16 | 11);
    EXPECT_EQ(menu_images[1].clut, 511 * 64 + 40);
    EXPECT_EQ(menu_images[1].u, 8);
    EXPECT_EQ(menu_images[1].v, 44);
    EXPECT_EQ(menu_images[1].width, 8);
    EXPECT_EQ(menu_images[2].clut, 256 * 64 + 63);
    EXPECT_EQ(menu_images[2].u, 16);
    EXPECT_EQ(menu_images[2].width, 16);
    EXPECT_EQ(menu_images[2].height, 2);
    EXPECT_EQ(vram_at(gpu_vram, 640 + 255, 511), 0x1234);
    EXPECT_EQ(vram_at(gpu_vram, 1008 + 15, 256), 0x4321);
    EXPECT_EQ(vram_at(gpu_vram, 711, 301), 2);
    EXPECT_EQ(palette_rows->long_row, 510);
    EXPECT_EQ(palette_rows->short_row, 257);
}

TEST_F(MenuDrawing, APictureThatIsNoneIsNotSeen) {
    menu_images[1].tim = kFiles;
    menu_images[1].width = 100;
    put(kFiles, std::vector<u8>(64));
    mnu_image_upload(cpu, 1, true);
    EXPECT_EQ(menu_images[1].width, 0);
}

}  // namespace
