#include "game_disc/files/picture.h"

#include "levels/builder/fields.h"
#include "levels/tim.h"

static u16 pixel(u32 colour) {
    if (colour == kClear) return 0;
    const u32 five = (colour >> 19 & 31) | (colour >> 11 & 31) << 5 | (colour >> 3 & 31) << 10;
    return u16(five ? five : 1 << 15);  // black that is not transparent
}

std::vector<u8> Picture::tim(int x, int y, int palette_x, int palette_y) const {
    constexpr u32 kFourBitsWithColours = 8;
    const u16 rows = u16(palettes.size()), units = u16((width + 3) / 4);
    std::vector<u8> file;
    builder_put(file, TimHeader{16, kFourBitsWithColours});
    builder_put(file, TimBlock{u32(sizeof(TimBlock)) + 32u * rows, s16(palette_x), s16(palette_y), 16, rows});
    for (const std::vector<u32>& colours : palettes)
        for (std::size_t i = 0; i < 16; ++i) {
            const u16 colour = i < colours.size() ? pixel(colours[i]) : u16(0);
            builder_put(file, u16(colour | (is_light && colour ? 1 << 15 : 0)));
        }
    builder_put(file, TimBlock{u32(sizeof(TimBlock)) + 2u * units * u32(height), s16(x), s16(y), units, u16(height)});
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < 4 * units; column += 2) {
            const auto colour = [&](int at) { return at < width ? pixels[row * width + at] & 15 : 0; };
            file.push_back(u8(colour(column) | colour(column + 1) << 4));
        }
    return file;
}
