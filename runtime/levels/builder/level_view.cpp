/*
 * Reads a packed level into what a picture of it needs. The ground comes from the .PND, the
 * picture and its palettes from the .TIM, and the light is worked out from the heights, so it has
 * to come after the ground. Colours are looked up later, one pixel at a time, with the palette and
 * the place checked at each call.
 */
#include "levels/builder/level_view.h"

#include "levels/builder/arithmetic.h"
#include "levels/tim.h"

#include <algorithm>

namespace {

GroundPicture read_ground_picture(std::span<const u8> file) {
    const CheckedBytes bytes{file, "TIM: read past the end"};
    const auto header = bytes.read<TimHeader>(0);
    if (header.id != 16 || header.flags != 8) throw Fail("the level: the ground is not a 4-bit TIM");
    GroundPicture picture;
    const auto colours = bytes.read<TimBlock>(sizeof header);
    constexpr u32 kPaletteSize = sizeof picture.palettes[0];
    // The block's size counts its own header, so that is added to the palettes before comparing.
    // The size may be larger than needed.
    if (colours.width != 16 || colours.size < colours.height * kPaletteSize + sizeof colours)
        throw Fail("the level: the ground TIM has no 16-colour palettes");
    const auto palettes = bytes.part(sizeof header + sizeof colours, colours.height * kPaletteSize);
    picture.palettes.resize(colours.height);
    std::copy(palettes.begin(), palettes.end(), reinterpret_cast<u8*>(picture.palettes.data()));

    // The pixels start where the colour block says it ends, not where the palettes do.
    const u64 pixels_at = sizeof header + u64(colours.size);
    const auto block = bytes.read<TimBlock>(pixels_at);
    const auto pixels = bytes.part(pixels_at + sizeof block, 2 * u64(block.width) * block.height);
    // A TIM gives its width in 16-bit words, and each holds four pixels: 64 words are 256 pixels,
    // or 128 bytes a line.
    picture.width = 4 * block.width;
    picture.height = block.height;
    picture.pixels.assign(pixels.begin(), pixels.end());
    return picture;
}

// The light falls from the south-west, steeply.
s32 vertex_light(const Grid<s16, kGroundVertices>& heights, s32 row, s32 column) {
    const auto height = [&](s32 i, s32 j) -> s64 {
        // Past the rim the nearest corner stands in for the missing neighbour.
        return kHeightStep * heights.at(std::clamp(i, 0, kGroundCells), std::clamp(j, 0, kGroundCells));
    };
    constexpr s64 kRun = 2 * kCellSize / 2;  // what the slopes are measured over
    // Positive where the ground falls to the east, and likewise below to the north. Such slopes
    // turn away from the light, so both are subtracted from the facing.
    const s64 east = height(row, column - 1) - height(row, column + 1);
    const s64 north = height(row - 1, column) - height(row + 1, column);
    const s64 length = builder_isqrt(east * east + north * north + kRun * kRun);
    const s64 facing = std::max<s64>(2792 * kRun - 1926 * east - 2296 * north, 0);
    // This is 55 plus 73 times the facing's share of a full 4096. Level ground has a length of 512
    // and gets (73 * 2792 + 225280) / 4096 = 104. The length is at least kRun, so it is never
    // zero.
    return s32((73 * facing + 225280 * length) / (4096 * length));
}

}  // namespace

LevelView builder_read_level(std::span<const u8> level) {
    LevelView view;
    view.files = bind_read(level, "the level");
    // Gives a reference into view.files, so that vector must stay unchanged while the references
    // are in use.
    const auto file = [&](const char* suffix) -> const std::vector<u8>& {
        return view.files[builder_find_entry(view.files, suffix)].data;
    };
    const std::vector<u8>& picture = file(".TIM");
    view.ground = builder_read_pnd(file(".PND"));
    view.picture = read_ground_picture(picture);
    for (s32 row = 0; row < kGroundVertices; ++row)
        for (s32 column = 0; column < kGroundVertices; ++column)
            view.light.at(row, column) = vertex_light(view.ground.heights, row, column);
    return view;
}

u16 builder_ground_texel(const LevelView& view, u32 palette, u32 x, u32 y) {
    const GroundPicture& picture = view.picture;
    if (palette >= picture.palettes.size()) throw Fail("the level: a cell's palette is past the TIM's");
    if (x >= picture.width || y >= picture.height) throw Fail("the level: a cell's texture is outside the ground TIM");
    // At x = 5, y = 2 in a picture 256 wide this is byte 2 * 128 + 2 = 258, and the odd x takes
    // its high half.
    const u8 pair = picture.pixels[y * (picture.width / 2) + x / 2];
    return picture.palettes[palette][x % 2 ? pair >> 4 : pair & 15];
}
