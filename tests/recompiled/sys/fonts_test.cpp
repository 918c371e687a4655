#include "battle/views/view.h"
#include "graphics/hardware/hd_text.h"
#include "graphics/hooks.h"
#include "sys/files.h"
#include "sys/ordering_table.h"
#include "sys/text_drawing.h"
#include "tests/recompiled/game_disc.h"
#include "tests/recompiled/screen_fixture.h"

namespace {

using Words = std::vector<u32>;

struct Fonts : ScreenFixture {
    Ptr<FontHandle> font = load_font();

    void draw(s16 x, s16 y, std::string_view letters, s16 top = 0, s16 bottom = 240, bool shimmers = false) {
        sys_text_draw(font, x, y, write(letters), top, bottom, shimmers, 0x808080);
    }
    void begin_frame() {
        sys_frame_clear_ot(cpu);
        sys_frame_reset_prims();
    }
    // The commands of the current frame's packets, the last drawn first.
    static std::vector<Words> packets(Packet list = current_frame().list) {
        std::vector<Words> found;
        const u32 heap = program_heap->start & 0xFFFFFF;
        for (Packet at = {list[0] & kEndOfList}; at.address >= heap && at.address != kEndOfList;
             at = {at[0] & kEndOfList}) {
            Words& words = found.emplace_back();
            for (u32 i = 1; i <= at[0] >> 24; ++i) words.push_back(at[i]);
        }
        return found;
    }
};

TEST_F(Fonts, TextCanBeReadOnTheScreen) {
    draw(30, 20, "_CTHE MOTH SLEEPS!\nTHIS STANDS LEFT\n_CAND THIS IN THE MIDDLE");
    draw(320, 80, "_DON X");
    draw(600, 100, "_RUP TO X");
    sys_text_draw_simple(font, 40, 120, write("MOTH"), 0x808080);
    show_frame();
    EXPECT_EQ(read_screen(320 - 16 * 6, 20), "THE MOTH SLEEPS!");
    EXPECT_EQ(read_screen(30, 36), "THIS STANDS LEFT");
    EXPECT_EQ(read_screen(320 - 22 * 6, 52), "AND THIS IN THE MIDDLE");
    EXPECT_EQ(read_screen(320 - 4 * 6, 80), "ON X");
    EXPECT_EQ(read_screen(600 - 7 * 12, 100), "UP TO X");
    for (s32 i = 0; i < 4; ++i) EXPECT_EQ(letter_at(40 + 14 * i, 120), "MOTH"[i]);
}

TEST_F(Fonts, LinesBreakAtSpaces) {
    const struct {
        const char *text, *wrapped;
        s32 line_ends;
    } cases[] = {
        {"", "", 0},
        {"MOTH LAMP", "MOTH\nLAMP", 1},
        {"A B C D E F", "A B C\nD E F", 1},
        {"MOTHLAMPS AT NIGHT", "MOTHLAMPS\nAT\nNIGHT", 2},  // a word too long stays whole
        {"MOTH\nLAMP AT", "MOTH\nLAMP\nAT", 2},
        {"AB _x_x CD", "AB\n_x_x\nCD", 2},  // buttons are wide
        {"MOTH A_", "MOTH\nA_", 1},
    };
    for (const auto& [text, wrapped, line_ends] : cases) {
        EXPECT_EQ(sys_text_wrap(font, write(text), 70), line_ends) << text;
        EXPECT_STREQ(reinterpret_cast<const char*>(kText.get()), wrapped);
    }
}

TEST_F(Fonts, RowsOutsideTheLimitsAreCutOff) {
    draw(0, 50, "HHH", 53, 60);
    draw(0, 80, "HHH", 94, 200);
    draw(0, 100, "HHH", 0, 100);
    show_frame();
    for (s32 y = 48; y < 120; ++y) EXPECT_EQ(pixel(0, y) != 0, y >= 53 && y < 60) << y;
    EXPECT_EQ(pixel(4, 55), 0);  // the bar of the H lies where it did
    EXPECT_NE(pixel(4, 56), 0);

    // A letter that is drawn lower can lie below the limit as a whole.
    font->font->glyphs[font->font->index['H']].drop = 12;
    draw(0, 50, "H", 0, 62);
    draw(0, 50, "H", 0, 63);
    ASSERT_EQ(packets().size(), 1u);
    EXPECT_EQ(packets()[0][4], 1u << 16 | 12);
}

TEST_F(Fonts, ShimmeringTextTakesItsColourFromItsPlace) {
    for (const auto& [x, colour] : std::initializer_list<std::pair<s16, u32>>{
             {0, 0xBF4040}, {60, 0x4740B8}, {64, 0x4040BF}, {128, 0x40BF40}, {192, 0xBF4040}, {-4, 0xB84740}}) {
        begin_frame();
        draw(x, 0, "A", 0, 240, true);
        EXPECT_EQ(packets()[0][1], 0x66000000 | colour) << x;
    }
}

TEST_F(Fonts, ButtonsStandInTheText) {
    constexpr u32 kMenu = 0x80510000, kButtons = 0x80510100;
    words(0x800BDFC0, {kMenu});
    words(kMenu + 24, {kButtons});
    Ptr<Ram<u16>>{kButtons}[3] = 0x0400;
    Ptr<Ram<u16>>{kButtons}[11] = 0x2000;
    const auto icon = [&](const char* text) {
        begin_frame();
        draw(10, 10, text);
        const std::vector<Words> found = packets();
        return found.empty() ? Words{} : Words{found[0][3] & 0xFFFF, found[0][4], found[0][2] & 0xFFFF};
    };
    EXPECT_EQ(icon("_x"), (Words{98 << 8 | 0, 12 << 16 | 24, 10}));
    EXPECT_EQ(icon("_t_q"), (Words{98 << 8 | 24, 12 << 16 | 24, 36}));
    EXPECT_EQ(icon("_3"), (Words{110 << 8 | 64, 10 << 16 | 32, 10}));
    EXPECT_EQ(icon("_4"), (Words{98 << 8 | 72, 12 << 16 | 24, 10}));
    EXPECT_EQ(icon("__"), Words{});
    EXPECT_EQ(icon("_"), Words{});

    // They lie on the letters' quarter of the page.
    font->font->glyphs[font->font->index['A']].u = 130;
    EXPECT_EQ(icon("A_o"), (Words{98 << 8 | 200, 12 << 16 | 24, 22}));
}

TEST_F(Fonts, ALineEndsAtItsLimit) {
    EXPECT_EQ(sys_text_draw_simple(font, 600, 10, write("ABCDEF"), 0x404040), 642);
    EXPECT_EQ(packets().size(), 4u);
    EXPECT_EQ(packets()[0], Words{0xE1000200u | font->page});  // the page is set before the letters
    EXPECT_EQ(sys_text_draw_simple(font, 10, 241, write("A"), 0), 10);
    EXPECT_EQ(packets().size(), 4u);
    sys_text_draw_simple(font, 10, 10, write(""), 0);
    EXPECT_EQ(packets().size(), 5u);

    const Ptr<ScreenView> view{0x80510000};
    view->visible.w = 30;
    view->visible.h = 100;
    const Packet list{0x80520000};
    list[0] = kEndOfList;
    sys_ot_clear();
    EXPECT_EQ(sys_text_draw_ot(font, view, 0, 0, write("")), 0);
    EXPECT_EQ(sys_text_draw_ot(font, view, 0, 0, write("AB CDE")), 36);
    sys_ot_link(list);
    EXPECT_EQ(packets(list).size(), 3u);
}

TEST_F(Fonts, AFullFrameTakesNoMoreText) {
    const u32 end = current_frame().next_packet + 20000;
    for (const bool simple : {false, true}) {
        begin_frame();
        for (int line = 0; line < 100; ++line) {
            if (simple) sys_text_draw_simple(font, 0, 10, write("ABCDEFGHIJKLMNOPQRSTUVWXYZ"), 0);
            else draw(0, 10, "ABCDEFGHIJKLMNOPQRSTUVWXYZ");
        }
        EXPECT_LE(current_frame().next_packet, end);
        EXPECT_GT(current_frame().next_packet, end - 40);
    }
}

TEST_F(Fonts, AFontComesFromTwoFiles) {
    GameDisc disc;
    disc.members = {{396, TestFont::glyphs()}, {397, test_font.tim(640, 256)}, {398, test_font.tim(650, 250)}};
    disc.insert();
    sys_file_init(cpu, {0x80038F90});
    const u32 free = *heap_free;
    sys_font_load(cpu, font, 396, 397);
    EXPECT_EQ(*heap_free, free - TestFont::glyphs().size());
    draw(100, 100, "MOTH");
    show_frame();
    EXPECT_EQ(read_screen(100, 100), "MOTH");

    const GlyphRecord& glyph = font->font->glyph('H');
    DrawState page{.texpage = font->page, .clut = font->clut};
    gpu_renderer.reset();  // this one draws only the game's own
    lang_glyph_lookup(page, glyph.u, glyph.v, glyph.width, glyph.height);
    const LanguageGlyph* letter = lang_glyph_entry(page.glyph);
    ASSERT_TRUE(letter) << "it can be redrawn smoothly";
    EXPECT_EQ(letter->character, 'H');

    const std::vector<u8> low_memory(memory.ram, memory.ram + 0x1000);
    *heap_free = u32(disc.members[398].size() + 4);
    sys_font_load(cpu, font, 396, 398);
    EXPECT_FALSE(font->font);
    EXPECT_TRUE(std::equal(low_memory.begin(), low_memory.end(), memory.ram)) << "no glyph is moved there";
}

}  // namespace
