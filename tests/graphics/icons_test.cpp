#include "graphics/icons_atlas.h"

#include "game_disc/files/screen_pictures.h"

#include "graphics/gpu.h"
#include "graphics/gpu_trace.h"
#include "graphics/renderer.h"
#include "graphics/vram.h"
#include "host/input.h"
#include "levels/tim.h"

#include <gtest/gtest.h>

namespace {

constexpr int kKeys = kIconColumns;

// The page at 64, 0 is full of texels; what lies at 0, 0 is the game's circle, at 0, 32 its START.
struct Icons : testing::Test {
    const DrawState page{.texpage = 0x101};
    const std::vector<IconSprite> real = icons_known;

    Icons() {
        for (s32 i = 0; i < 64 * 64; ++i) gpu_vram[i / 64][64 + i % 64] = u16(i + 1);
        icons_known[kCircleIcon].hash = texel_block_hash(page, 0, 0, 32, 16);
        icons_known[kStartIcon].hash = texel_block_hash(page, 0, 32, 48, 16);
        IconAtlas atlas;
        atlas.drawn[kCircleIcon] = atlas.drawn[kStartIcon] = atlas.drawn[kKeys + kStartIcon] = true;
        for (s32 i = 0; i < kIconCell; ++i)
            for (s32 j = 0; j < kIconCell; ++j) {
                u32* const row = &atlas.pixels[i * kIconCell * kIconColumns];
                row[kCircleIcon * kIconCell + j] =
                    j < 128 ? 0x80408000 : 0x7F7F7F7F;  // half transparent, and a little more so
                row[kStartIcon * kIconCell + j] = 0xFF000000;
            }
        icons_install(std::move(atlas));
        icons_vram_changed();
        icons_style = IconsStyle::xbox;
    }
    ~Icons() override {
        icons_known = real;
        icons_install(std::nullopt);
        icons_style = IconsStyle::keyboard;
    }
    int match(u32 u, u32 v, u32 width, u32 height) const {
        DrawState state = page;
        icons_match(state, u, v, width, height);
        return state.icon;
    }
};

TEST_F(Icons, FollowTheDeviceInUse) {
    EXPECT_EQ(match(0, 0, 32, 16), kCircleIcon);
    EXPECT_EQ(match(0, 32, 48, 16), kStartIcon);
    EXPECT_EQ(match(1, 0, 32, 16), -1);
    EXPECT_EQ(match(0, 0, 31, 16), -1);
    icons_style = IconsStyle::keyboard;
    EXPECT_EQ(match(0, 0, 32, 16), -1);  // no key is bound
    EXPECT_EQ(match(0, 32, 48, 16), kKeys + kStartIcon);
    icons_style = IconsStyle::playstation;
    EXPECT_EQ(match(0, 32, 48, 16), -1);
    icons_install(std::nullopt);
    icons_style = IconsStyle::xbox;
    EXPECT_EQ(match(0, 32, 48, 16), -1);
}

TEST_F(Icons, AreLookedAtAgainWhenVramChanges) {
    EXPECT_EQ(match(0, 0, 32, 16), kCircleIcon);
    ++gpu_vram[3][70];
    icons_vram_changed();
    EXPECT_EQ(match(0, 0, 32, 16), -1);
}

TEST_F(Icons, GiveTheSoftwareRendererTexels) {
    EXPECT_EQ(icons_texel(kCircleIcon, 0, 0, 32, 16), 31 << 5 | 15 << 10 >> 10);  // the colour before it was multiplied
    EXPECT_EQ(icons_texel(kCircleIcon, 31, 15, 32, 16), 0);
    EXPECT_EQ(icons_texel(kStartIcon, 20, 5, 48, 16), 0x0421);  // black, but there
}

// Those of the project's own game are painted by rule, and may be painted anew.
TEST(IconsOfPegwick, AreKnown) {
    const std::string cross(1, kCrossSign), circle(1, kCircleSign), square(1, kSquareSign), triangle(1, kTriangleSign);
    const struct {
        int icon;
        std::string sign;
        u32 width, height;
    } prompts[] = {{kCrossIcon, cross, 32, 16},       {kCircleIcon, circle, 32, 16},
                   {kTriangleIcon, triangle, 32, 16}, {kStartIcon, "START", 48, 16},
                   {kCrossIcon, cross, 24, 12},       {kCircleIcon, circle, 24, 12},
                   {kSquareIcon, square, 24, 12},     {kTriangleIcon, triangle, 24, 12},
                   {kL1Icon, "L1", 32, 10},           {kR1Icon, "R1", 32, 10},
                   {kL2Icon, "L2", 32, 10},           {kR2Icon, "R2", 32, 10},
                   {kL1Icon, "L1", 20, 10},           {kR1Icon, "R1", 20, 10}};
    for (const auto& [icon, sign, width, height] : prompts) {
        const std::vector<u8> file = button_picture(sign, int(width), int(height)).tim(64, 0, 0, 480);
        for (std::size_t at = sizeof(TimHeader); at < file.size();) {
            TimBlock block;
            std::memcpy(&block, &file[at], sizeof block);
            std::vector<u16> pixels(block.width * block.height);
            std::memcpy(pixels.data(), &file[at + sizeof block], 2 * pixels.size());
            vram_upload(gpu_vram, block.x, block.y, block.width, block.height, pixels.data(), {});
            at += block.size;
        }
        const u64 hash = texel_block_hash({.texpage = 1, .clut = 480 << 6}, 0, 0, width, height);
        const auto is_it = [&, number = icon, w = width, h = height](const IconSprite& known) {
            return known.icon == number && known.width == w && known.height == h && known.hash == hash;
        };
        EXPECT_TRUE(std::ranges::any_of(icons_known, is_it))
            << "icon " << icon << ", " << width << " x " << height << ": 0x" << std::hex << std::uppercase << hash;
    }
}

// A quad's corners are one texel short of the sprite, so START is found on the second look.
TEST_F(Icons, AreDrawnInPlaceOfTheGamesOwn) {
    gpu_renderer = gpu_create_soft_renderer();
    gpu_reset();
    for (s32 i = 0; i < 64 * 64; ++i) gpu_vram[i / 64][64 + i % 64] = u16(i + 1);
    icons_vram_changed();
    const u32 packet[] = {0xE3000000,     0xE4000000 | 511 << 10 | 1023, 0x2D808080,    300 << 16 | 0, 32 << 8,
                          300 << 16 | 47, 0x101 << 16 | 32 << 8 | 47,    315 << 16 | 0, 47 << 8,       315 << 16 | 47,
                          47 << 8 | 47};
    gpu_gp0_block(packet, u32(std::size(packet)));
    EXPECT_EQ(gpu_vram[305][20], 0x0421);
    const u32 among_red_letters[] = {0xE1000101, 0x640000FF, 330 << 16, 0, 16 << 16 | 32};
    gpu_gp0_block(among_red_letters, u32(std::size(among_red_letters)));
    EXPECT_EQ(gpu_vram[330][0], icons_texel(kCircleIcon, 0, 0, 32, 16));
    gpu_renderer.reset();
}

}  // namespace
