#include "additions/hud/build_pictures.h"

#include "additions/hud/texel_picture.h"
#include "battle/blocks/contents.h"
#include "battle/level/entries.h"
#include "sys/textures.h"

#include <algorithm>
#include <optional>
#include <string_view>

static PixelPicture texture_picture(u32 number) {  // no pixels: it is no small one of 16 colours
    constexpr s32 kWidest = 16, kHighest = 64;     // words, rows
    const Ptr<NamedTexture> texture = textures + number;
    if (number >= kMostTextures || texture->clut < 0) return {};
    const GpuRect& place = texture->place;
    const Ptr<TexturePalette> colours = sys_tex_clut(texture);
    if (!colours || place.w < 1 || place.w > kWidest || place.h < 1 || place.h > kHighest) return {};
    Primitive whole{.kind = Primitive::rectangle, .width = place.w * 4, .height = place.h};
    whole.vertex[0].u = u8((place.x & 63) * 4);
    whole.vertex[0].v = u8(place.y & 255);
    whole.state = {.texpage = texture->page, .clut = colours->id};
    return plain_picture(whole);
}

// --- A block, seen from above and from the right --------------------------------------------------------------

namespace {

struct PlaceOnBlock {  // on one of its faces
    s32 column, row, columns, rows;
    u32 light;  // percent

    bool is_inside() const { return column >= 0 && column < columns && row >= 0 && row < rows; }
};

std::optional<PlaceOnBlock> place_on_block(s32 x, s32 y) {
    for (const PlaceOnBlock& place : {PlaceOnBlock{x - 2, y - 9, 21, 21, 100},      // front
                                      PlaceOnBlock{x + y - 11, y - 2, 21, 7, 125},  // top
                                      PlaceOnBlock{x - 23, x + y - 31, 7, 21, 70}})
        if (place.is_inside()) return place;
    return {};
}

// All faces show the same picture. A yellow square on red stands in for what it lacks.
u32 colour_at(const PixelPicture& side, const PlaceOnBlock& place) {
    const auto scaled = [](s32 at, s32 from, u32 to) { return (2 * u32(at) + 1) * to / (2 * u32(from)); };
    const u32 x = scaled(place.column, place.columns, side.width), y = scaled(place.row, place.rows, side.height);
    if (const u32 colour = side.pixels.empty() ? 0 : side.pixels[y * side.width + x]) return colour;
    const auto is_middle = [&](s32 at, s32 size) { return scaled(at, size, 100) >= 22 && scaled(at, size, 100) < 78; };
    return premultiplied(is_middle(place.column, place.columns) && is_middle(place.row, place.rows) ? 0xF8F018
                                                                                                    : 0xE81010);
}

u32 lit(u32 colour, u32 percent) {
    u32 result = colour & 0xFF000000;
    for (u32 shift = 0; shift < 24; shift += 8)
        result |= std::min((colour >> shift & 0xFF) * percent / 100, 255u) << shift;
    return result;
}

}  // namespace

PixelPicture block_picture(const PixelPicture& side) {
    constexpr s32 kSize = 32;
    constexpr u32 kOutline = premultiplied(0x2A1414), kShadow = premultiplied(0, 0x66);
    const auto is_block = [](s32 x, s32 y) { return place_on_block(x, y).has_value(); };
    PixelPicture picture{kSize, kSize, {}};
    for (s32 y = 0; y < kSize; ++y)
        for (s32 x = 0; x < kSize; ++x) {
            const std::optional<PlaceOnBlock> place = place_on_block(x, y);
            const bool is_edge =
                !is_block(x - 1, y) || !is_block(x + 1, y) || !is_block(x, y - 1) || !is_block(x, y + 1);
            u32 colour = is_block(x - 2, y - 2) ? kShadow : 0;
            if (place) colour = is_edge ? kOutline : lit(colour_at(side, *place), place->light);
            picture.pixels.push_back(colour);
        }
    return picture;
}

// --- All of them ------------------------------------------------------------------------------------------------

BuildPictures build_pictures(const std::array<s32, kBuildToys>& toys) {
    constexpr u32 kBlock = 58, kFreely = 41;
    constexpr std::string_view kBlockName = "UNICRATE";
    BuildPictures pictures;
    const bool is_block = std::ranges::equal(textures[kBlock].name, kBlockName);
    pictures.toys[0] = block_picture(is_block ? texture_picture(kBlock) : PixelPicture{});
    for (u32 i = 1; i < toys.size(); ++i)
        if (const Ptr<LevelEntry> toy = level_slots[u32(toys[i]) - 1]) pictures.toys[i] = texture_picture(toy->icon);
    pictures.freely = texture_picture(kFreely);
    return pictures;
}
