// One picture with everything on that makes it sharper, compared with what it shows: shapes without stairs.
#include "game_hooks.h"
#include "graphics/gpu.h"
#include "graphics/renderer.h"
#include "host/pixel_letters.h"
#include "tests/windows/png.h"
#include "tests/windows/windows_test.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr u16 kBlack = 0x8000, kWhite = 0x7FFF;

void send(std::initializer_list<u32> words) { gpu_gp0_block(words.begin(), u32(words.size())); }

// A texture of 4 bits a texel at 512 + x / 4, y, whose colours 1 and 2 are black and white.
template <class Texel>
void upload(u32 x, u32 y, u32 size, const Texel& texel) {
    std::vector<u32> packet{0xA0000000, y << 16 | (512 + x / 4), size << 16 | size / 4};
    for (u32 v = 0; v < size; ++v)
        for (u32 u = 0; u < size; u += 8) {
            packet.push_back(0);
            for (u32 i = 0; i < 8; ++i) packet.back() |= u32(texel(u + i, v)) << 4 * i;
        }
    gpu_gp0_block(packet.data(), u32(packet.size()));
}

struct Box {
    int left, top, width, height;
};
// From one column to the next the white part of a box grows by `slope`, where an edge runs through it evenly: by how
// much it doesn't.
template <class Brightness>
f32 largest_stair(const Box& box, f32 slope, const Brightness& brightness) {
    const auto white = [&](int column) {
        f32 sum = 0;
        for (int row = box.top; row < box.top + box.height; ++row) sum += brightness(column, row);
        return sum;
    };
    f32 largest = 0;
    for (int column = box.left + 1; column < box.left + box.width; ++column)
        largest = std::max(largest, std::abs(white(column) - white(column - 1) - slope));
    return largest;
}

// A white triangle, a texture that is white above its diagonal, and a letter.
void draw_scene() {
    constexpr u32 kClut = (500u << 6 | 32) << 16, kLetterSize = 24;
    send({0xE3000000, 0xE4000000 | 239 << 10 | 319, 0xE5000000, 0xE1000008});
    send({0xA0000000, 500 << 16 | 512, 1 << 16 | 4, u32(kBlack) << 16, kWhite});
    upload(0, 0, 32, [](u32 u, u32 v) { return u > v ? 2 : 1; });
    upload(64, 0, kLetterSize, [](u32 u, u32) { return u < 8 ? 2 : 0; });
    lang_glyph_learn({.texpage = 8, .clut = kClut >> 16}, 64, 0, kLetterSize, kLetterSize, 'A');
    for (int frame = 0; frame < 14; ++frame) {  // only textures that stay are redrawn
        send({0x02000000, 0, 240 << 16 | 320});
        send({0x20FFFFFF, 10 << 16 | 10, 10 << 16 | 90, 50 << 16 | 10});
        send({0x64808080, 10 << 16 | 120, kClut, 32 << 16 | 32});
        send({0x64808080, 100 << 16 | 120, kClut | 64, kLetterSize << 16 | kLetterSize});
        send({0x60FFFFFF, 230 << 16 | 310, 1 << 16 | 1});  // ends the line of letters
        gpu_flip();
    }
}

TEST(SharpPicture, HasNoStairsAndTheDisplaysLetters) {
    need_window();
    const Settings before = settings;
    set_environment(L"VG_AI_SYNC", "1");
    settings.aspect = Settings::aspect_stretch;
    settings.resolution_scale = 2;
    settings.anti_aliasing = Settings::fxaa;
    settings.texture_filtering = Settings::ai;
    settings.ai_disk_cache_mb = 0;
    settings.font = Settings::font_pixel;
    gpu_renderer = gpu_create_d3d_renderer();
    ASSERT_TRUE(gpu_renderer);
    gpu_reset();
    for (const u32 word : {0x03000000u, 0x08000001u}) gpu_write_reg(4, word);  // 320 x 240 pixels are shown
    new_log();
    draw_scene();
    EXPECT_TRUE(contains(new_log(), "ai upscale: 32x32 texels"));
    const Picture picture = screenshot();
    gpu_renderer.reset();
    settings = before;
    ASSERT_EQ(picture.width, 640u);
    const auto found = [&](int column, int row) { return f32(picture.at(u32(column), u32(row)) & 255) / 255; };

    EXPECT_LT(largest_stair({60, 22, 80, 70}, -0.5f, found), 0.4f) << "0.5 without anti-aliasing";
    EXPECT_LT(largest_stair({250, 20, 44, 64}, 1, found), 0.2f) << "1 with texels as they are";

    constexpr int kPixel = 4, kColumns = 8;  // of the letter
    int left = 300, top = 300;
    for (int row = 190; row < 260; ++row)
        for (int column = 230; column < 300; ++column)
            if (found(column, row) > 0.5f) left = std::min(left, column), top = std::min(top, row);
    const auto& rows = display_letters.letters['A'].rows;
    const auto first = std::ranges::find_if(rows, [](u16 row) { return row != 0; });
    for (auto row = first; row != rows.end(); ++row)
        for (int i = 0; i < kColumns; ++i) {
            const int x = left + kPixel * i + kPixel / 2, y = top + kPixel * int(row - first) + kPixel / 2;
            EXPECT_EQ(found(x, y) > 0.5f, bool(*row >> i & 1)) << "the letter at " << x << ", " << y;
        }
}

}  // namespace
