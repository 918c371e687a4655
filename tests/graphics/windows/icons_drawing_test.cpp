#include "graphics/icons_atlas.h"
#include "host/settings.h"

#include <gtest/gtest.h>

namespace {

TEST(IconsDrawing, DrawsPadButtonsAndTheKeysThatAreBound) {
    settings_default_keys(settings.bindings, true);
    settings.bindings.keys[7] = {};  // triangle
    ASSERT_STREQ(binding_table[7].name, "triangle");
    const std::optional<IconAtlas> atlas = icons_draw_atlas();
    ASSERT_TRUE(atlas);
    const auto pixel = [&](int slot, int x, int y) {
        const int left = slot % kIconColumns * kIconCell, top = slot / kIconColumns * kIconCell;
        return atlas->pixels[(top + y) * kIconCell * kIconColumns + left + x];
    };
    for (int slot = 0; slot < 20; ++slot) {
        const bool drawn = slot % 10 < kIconCount && slot != 10 + kTriangleIcon;
        EXPECT_EQ(atlas->drawn[slot], drawn) << slot;
        EXPECT_EQ(pixel(slot, 0, 0), 0u) << slot;
        EXPECT_EQ(pixel(slot, 128, 235) >> 24, drawn ? 255u : 0u) << slot;
    }
    EXPECT_EQ(pixel(kSquareIcon, 128, 230), 0xFF343438);       // the button's face,
    EXPECT_EQ(pixel(kSquareIcon, 128, 128), 0xFF3282F0);       // where the strokes of the X meet
    EXPECT_EQ(pixel(kStartIcon, 128, 128), 0xFFF0F0F0);        // the middle bar
    EXPECT_EQ(pixel(10 + kSquareIcon, 128, 230), 0xFF96969E);  // a key cap's side
}

}  // namespace
