#include "graphics/icons_atlas.h"

#include "graphics/gpu_trace.h"
#include "host/environment.h"
#include "host/input.h"
#include "host/log.h"
#include "host/pictures.h"

#include <algorithm>
#include <unordered_map>

std::vector<IconSprite> icons_known = {
    {kCrossIcon, 32, 16, 0x916B19127ADB4E90},
    {kCircleIcon, 32, 16, 0xE5B693DCEC6876AD},
    {kSquareIcon, 32, 16, 0x967C6E91B375507E},
    {kTriangleIcon, 32, 16, 0x4D9494067B2F85DF},
    {kStartIcon, 48, 16, 0x2352695AD76068C9},
    // Pegwick's
    {kCrossIcon, 32, 16, 0x87F15E32B9443885},
    {kCircleIcon, 32, 16, 0xB8CCAD857405045B},
    {kTriangleIcon, 32, 16, 0x7E021AFF869B074F},
    {kStartIcon, 48, 16, 0x93AB42CFAF98A353},
    {kCrossIcon, 24, 12, 0xF27401CCB017BB63},
    {kCircleIcon, 24, 12, 0xD00437199F4C115B},
    {kSquareIcon, 24, 12, 0xED9CA02F2201F04B},
    {kTriangleIcon, 24, 12, 0x4D68F1C68D88C697},
    {kL1Icon, 32, 10, 0xA2210BF568F3198D},
    {kR1Icon, 32, 10, 0xB8F108CFF1AADCFD},
    {kL2Icon, 32, 10, 0x87641E9C7827D7AD},
    {kR2Icon, 32, 10, 0x4B5A48AE9DAAA8AD},
    {kL1Icon, 20, 10, 0x18672D8E78DD9F49},
    {kR1Icon, 20, 10, 0x1C706298EA0890E9},
};

namespace {

constexpr s32 kPitch = kIconCell * kIconColumns;

std::optional<IconAtlas> atlas;
std::unordered_map<u64, int> looked_up;  // since VRAM last changed

void dump(const std::string& path) {
    std::vector<u32> pixels = atlas->pixels;
    for (u32& pixel : pixels) pixel = 0xFF000000 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    platform_write_png(path, pixels.data(), u32(kPitch), u32(kIconCell * kIconRows), u32(kPitch) * 4);
}

// Which of the known prompts these texels are; -1: none. Texels are looked at once, and only when the size fits.
int icons_lookup(const DrawState& state, u32 u, u32 v, u32 width, u32 height) {
    constexpr std::size_t kMostLookedUp = 8192;
    const auto fits = [&](const IconSprite& sprite) { return sprite.width == width && sprite.height == height; };
    if (std::ranges::none_of(icons_known, fits)) return -1;

    if (looked_up.size() > kMostLookedUp) looked_up.clear();
    const u64 texels =
        u64(state.texpage) << 48 | u64(state.clut) << 32 | (u & 255) << 24 | (v & 255) << 16 | width << 8 | height;
    const auto [place, fresh] = looked_up.try_emplace(texels, -1);
    if (!fresh) return place->second;
    const u64 hash = texel_block_hash(state, u, v, width, height);
    const auto known = std::ranges::find(icons_known, hash, &IconSprite::hash);
    if (known != icons_known.end()) place->second = known->icon;
    return place->second;
}

int icons_slot(IconsStyle style, int icon) {
    if (icon < 0 || !atlas || style == IconsStyle::playstation) return -1;
    const int slot = (style == IconsStyle::keyboard ? kIconColumns : 0) + icon;
    return atlas->drawn[slot] ? slot : -1;
}

}  // namespace

void icons_build_atlas() {
    icons_install(icons_draw_atlas());
    if (!atlas) log_printf("icons: GDI+ unavailable, keeping PlayStation prompts\n");
}

void icons_install(std::optional<IconAtlas> drawn) {
    atlas = std::move(drawn);
    if (const auto path = environment("VG_ICON_DUMP"); path && atlas) dump(*path);
}

const u32* icons_prompt_picture(u32& width, u32& height) {
    width = atlas ? u32(kPitch) : 0;
    height = atlas ? u32(kIconCell * kIconRows) : 0;
    return atlas ? atlas->pixels.data() : nullptr;
}

void icons_match(DrawState& state, u32 u, u32 v, u32 width, u32 height) {
    state.icon = -1;
    if (icons_style == IconsStyle::playstation || !atlas) return;
    const int slot = icons_slot(icons_style, icons_lookup(state, u, v, width, height));
    if (slot < 0) return;
    state.icon = s8(slot);
    state.icon_u = u8(u);
    state.icon_v = u8(v);
    state.icon_w = u8(width);
    state.icon_h = u8(height);
}

void icons_vram_changed() { looked_up.clear(); }

u16 icons_texel(s32 icon, s32 x, s32 y, s32 width, s32 height) {
    const s32 left = icon % kIconColumns * kIconCell, top = icon / kIconColumns * kIconCell;
    const auto edge = [](s32 texel, s32 size) { return kIconCell * texel / size; };
    u32 red = 0, green = 0, blue = 0, alpha = 0, samples = 0;
    for (s32 row = edge(y, height); row < edge(y + 1, height); row += 2)  // every second pixel will do
        for (s32 column = edge(x, width); column < edge(x + 1, width); column += 2) {
            const u32 pixel = atlas->pixels[(top + row) * kPitch + left + column];
            blue += pixel & 255;
            green += pixel >> 8 & 255;
            red += pixel >> 16 & 255;
            alpha += pixel >> 24;
            ++samples;
        }
    if (samples == 0 || alpha < 128 * samples) return 0;
    const auto channel = [alpha](u32 sum) { return std::min(sum * 255 / alpha, 255u) >> 3; };
    const u32 texel = channel(red) | channel(green) << 5 | channel(blue) << 10;
    return texel ? u16(texel) : 0x0421;  // black, but not transparent
}
