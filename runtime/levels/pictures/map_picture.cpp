/*
 * Draws a level from straight above, a square of pixels for each ground cell. The level is read
 * into a view, then the rows that fit the picture are drawn cell by cell into a zeroed buffer,
 * where cells without a texture stay 0. A cell's texture comes from its own look or a plateau's
 * nearby, its light from its four corners. The caller's picture is replaced only after the last
 * cell.
 */
#include "levels/attempt.h"
#include "levels/builder/level_view.h"
#include "levels/pictures/ground_texel.h"
#include "levels/pictures/pictures.h"

#include <algorithm>

namespace {

constexpr s32 kCellPixels = kPictureWidth / kGroundCells;  // a cell is a square of them
constexpr s32 kHiddenRows = (kGroundCells - kPictureHeight / kCellPixels) / 2;

// The plateau's texture in other colours belongs to its slopes. From above they look like the plateau next to them.
const CellLook& look_from_above(const LevelGround& ground, s32 row, s32 column) {
    constexpr u8 kPlateau = 111;
    const CellLook& own = ground.cells.at(row, column).look;
    if (!own.tile13_plain()) return own;
    // Nearest first, but a cell one row away is not asked. With no plateau up to four rows away
    // the cell keeps its own look.
    for (const s32 away : {2, -2, 3, -3, 4, -4}) {
        if (!ground.cells.has(row + away, column)) continue;
        const CellLook& other = ground.cells.at(row + away, column).look;
        if (other.palette == kPlateau) return other;
    }
    return own;
}

void draw_cell(const LevelView& view, s32 row, s32 column, LevelPicture& picture) {
    const CellLook& look = look_from_above(view.ground, row, column);
    if (!look.textured()) return;
    constexpr s32 kFull = 4 * kCellPixels * kCellPixels;  // the weights of a pixel's four corners together
    for (s32 up = 0; up < kCellPixels; ++up)
        for (s32 right = 0; right < kCellPixels; ++right) {
            // Distances from the pixel's middle to the cell's edges, in half pixels to stay in
            // whole numbers. Were a cell 8 pixels wide, its south-west pixel would weigh the
            // corners 15 * 15, 15 * 1, 1 * 15 and 1 * 1: together 256, which is kFull.
            const s32 north = 1 + 2 * up, east = 1 + 2 * right;
            const s32 south = 2 * kCellPixels - north, west = 2 * kCellPixels - east;
            const s32 light =
                south * west * view.light.at(row, column) + south * east * view.light.at(row, column + 1) +
                north * west * view.light.at(row + 1, column) + north * east * view.light.at(row + 1, column + 1);
            const u16 texel = ground_texel(view, look, east * 2 * kCellPixels, north * 2 * kCellPixels, kFull);
            u16 colour = 0;
            for (u32 i = 0; i < 3; ++i)
                colour |= std::min<s64>(31, light * builder_channel5(texel, i) / (kFull * kFullLight)) << 5 * i;
            // Rows count northwards but lines downwards. A row below kHiddenRows would land past
            // the last line.
            const s32 y = kPictureHeight - 1 - (row - kHiddenRows) * kCellPixels - up;
            picture[y * kPictureWidth + column * kCellPixels + right] = colour;
        }
}

}  // namespace

bool builder_map_picture(std::span<const u8> level, LevelPicture& picture, std::string& error) {
    return attempt("level_overview", error, [&] {
        const LevelView view = builder_read_level(level);
        LevelPicture drawn(kPictureWidth * kPictureHeight);
        for (s32 row = kHiddenRows; row < kGroundCells - kHiddenRows; ++row)
            for (s32 column = 0; column < kGroundCells; ++column) draw_cell(view, row, column, drawn);
        picture = std::move(drawn);
    });
}
