#include "host/overlay_canvas.h"
#include "host/settings.h"
#include "tests/levels/pictures/show.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

u32 at(const OverlayCanvas& canvas, u32 x, u32 y) { return canvas.piece.pixels[y * canvas.piece.width + x]; }

std::vector<u32> drawn(const PixelFont& font, std::string_view text, u32 scale, TextLook look = TextLook::plain) {
    OverlayCanvas canvas;
    canvas.begin(60, 30);
    canvas.write(font, text, 5, 10, scale, ~0u, look);
    return {canvas.piece.pixels, canvas.piece.pixels + 60 * 30};
}

TEST(PixelLetters, EveryLetterIsDrawnAndKeepsItsGap) {
    for (u32 character = '!'; character <= 0xFF; ++character) {
        const PixelLetter& letter = display_letters.letters[character];
        const bool is_there = character < 0x7F || (character > 0xA0 && letter.advance);
        u32 columns = 0;
        for (const u16 row : letter.rows) columns |= row;
        EXPECT_EQ(columns != 0, is_there) << character;
        EXPECT_LT(columns, 1u << std::max(letter.advance, 1u) >> 1) << character;
    }
    for (const std::string_view accented : {"ÀÁÂÃÄÅ", "àáâãäå", "ÌÍ", "ìí", "ÎÏ", "îï", "ÒÓÔÕÖ", "ÙÚÛÜ", "çèéêëñÿý"})
        for (std::string_view rest = accented, first = accented; !rest.empty();) {
            const PixelLetter& letter = display_letters.take_letter(rest);
            EXPECT_EQ(letter.advance, display_letters.take_letter(first = accented).advance) << accented;
        }
}

TEST(PixelLetters, WidthsEndWithTheLastLetter) {
    EXPECT_EQ(chip_letters.width(""), 0u);
    EXPECT_EQ(chip_letters.width("A B"), 17u);
    EXPECT_EQ(chip_letters.width("\xC3\xA9#"), 11u);  // letters that it lacks leave a gap
    EXPECT_EQ(display_letters.width("A B"), 7 + 4 + 6u);
    EXPECT_EQ(display_letters.width("Zoë"), 20u);
    EXPECT_EQ(display_letters.width("Zo\xEB"), 20u);  // from an older program
    EXPECT_EQ(display_letters.width("A\u4E2D"), 6u);  // no room for what has no letter
}

TEST(OverlayCanvas, LettersAreBlocksWhereverTheyAreCutOff) {
    EXPECT_EQ(drawn(chip_letters, "a(b", 1), drawn(chip_letters, "A(B", 1));
    const std::vector<u32> small = drawn(chip_letters, "?", 1), large = drawn(chip_letters, "?", 2);
    for (u32 y = 0; y < 14; ++y)
        for (u32 x = 0; x < 10; ++x)
            ASSERT_EQ(large[(10 + y) * 60 + 5 + x], small[(10 + y / 2) * 60 + 5 + x / 2]) << x << "," << y;

    OverlayCanvas canvas;
    canvas.begin(9, 5);
    canvas.write(display_letters, "ÅÇ", -3, -2, 3, ~0u, TextLook::outlined);
    canvas.box(-5, -5, 100, 100, 3, premultiplied(0xFF0000));
    EXPECT_EQ(at(canvas, 8, 4), 0xFF0000FFu);
}

TEST(OverlayCanvas, AnOutlineLeavesTheLettersAsTheyAre) {
    const std::vector<u32> plain = drawn(display_letters, "Ag", 1);
    const std::vector<u32> outlined = drawn(display_letters, "Ag", 1, TextLook::outlined);
    for (std::size_t i = 0; i < plain.size(); ++i) EXPECT_EQ(outlined[i] == ~0u, plain[i] == ~0u);
    EXPECT_EQ(outlined[9 * 60 + 6], premultiplied(0x14141A));  // over the A
    EXPECT_EQ(outlined[20 * 60 + 7], premultiplied(0, 0x66));  // under its left foot
}

TEST(OverlayCanvas, BoxesAreRoundAndLieOverWhatWasThere) {
    OverlayCanvas canvas;
    canvas.begin(20, 20);
    const u32 first = u32(canvas.piece.generation);
    canvas.box(0, 0, 20, 20, 10, premultiplied(0xFFFFFF, 60));
    EXPECT_EQ(at(canvas, 0, 0), 0u);  // a disc
    EXPECT_EQ(at(canvas, 10, 10), 0x3C3C3C3Cu);
    canvas.box(0, 10, 20, 10, 0, premultiplied(0));
    canvas.box(0, 10, 20, 10, 0, premultiplied(0xFFFFFF, 60));
    EXPECT_EQ(at(canvas, 10, 10), 0xFF3C3C3Cu);
    canvas.frame(0, 0, 20, 20, 0, 2, premultiplied(0x0000FF));
    EXPECT_EQ(at(canvas, 1, 1), 0xFFFF0000u);
    EXPECT_EQ(at(canvas, 2, 2), 0u);
    canvas.begin(20, 20);
    EXPECT_EQ(canvas.piece.generation, first + 1u);
    EXPECT_EQ(at(canvas, 10, 10), 0u);
}

TEST(OverlayCanvas, PicturesFitIntoASquareByWholeSteps) {
    struct {
        u32 width, height, left, top, right, bottom;
    } constexpr kCases[] = {
        {64, 32, 0, 8, 32, 24}, {10, 10, 1, 1, 31, 31}, {32, 32, 0, 0, 32, 32}, {1, 2, 8, 0, 24, 32}};
    for (const auto& [width, height, left, top, right, bottom] : kCases) {
        OverlayCanvas canvas;
        canvas.begin(32, 32);
        canvas.fit({width, height, std::vector<u32>(std::size_t(width) * height, ~0u)}, 0, 0, 32);
        for (u32 y = 0; y < 32; ++y)
            for (u32 x = 0; x < 32; ++x)
                ASSERT_EQ(at(canvas, x, y) != 0, x >= left && x < right && y >= top && y < bottom) << width << x << y;
    }
    OverlayCanvas canvas;
    canvas.begin(1, 1);
    canvas.fit({2, 2, {0, ~0u, 0, ~0u}}, 0, 0, 1);
    EXPECT_EQ(at(canvas, 0, 0), 0x7F7F7F7Fu);
}

TEST(OverlayCanvas, IsDrawnAnewOnlyWhenWhatItShowsHasChanged) {
    KeptOverlay<int> overlay;
    int drawn = 0;
    const auto draw = [&](OverlayCanvas& canvas) {
        canvas.begin(4, 4);
        ++drawn;
    };
    overlay.show(0, draw)->x = 7;
    EXPECT_EQ(overlay.show(0, draw)->x, 7);
    EXPECT_EQ(drawn, 1);
    EXPECT_EQ(overlay.show(1, draw)->generation, 2u);
}

TEST(OverlayCanvas, TheDisplaysUnitFollowsThePicture) {
    settings = Settings();
    EXPECT_EQ(display_unit(1080), 3u);
    EXPECT_EQ(display_unit(720), 2u);
    settings.hud_scale = 50;
    EXPECT_EQ(display_unit(240), 1u);
}

// For the eye.
TEST(PixelLetters, ASheetOfAll) {
    OverlayCanvas canvas;
    canvas.begin(1300, 670);
    canvas.box(0, 0, 1300, 670, 0, premultiplied(0x4A7048));
    s32 y = 24;
    for (const std::string_view line :
         {"ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789", "abcdefghijklmnopqrstuvwxyz", "!\"#$%&'()*+,-./ :;<=>?@[\\]^_`{|}~",
          "¡¢£¥¦©«¬®°±´µ¶·¸»¿ÆÐ×ØÞßæð÷øþ", "ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖÙÚÛÜÝ", "àáâãäåçèéêëìíîïñòóôõöùúûüýÿ",
          "The quick brown fox jumps over the lazy dog.", "Zoë, Jürgen & Iñigo: ¿QUÉ? ¡SÍ! Ångström 10:45"}) {
        canvas.write(display_letters, line, 16, y, 4, ~0u, TextLook::outlined);
        y += 76;
    }
    canvas.write(chip_letters, "ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789 -.:,'()!/?", 16, y, 4, ~0u);
    show("letters", canvas.piece);
}

}  // namespace
