#include "levels/tim.h"

#include <cstring>

static u16 colour16(u32 rgba) {
    const u32 colour = (rgba >> 3 & 0x1F) | (rgba >> 6 & 0x3E0) | (rgba >> 9 & 0x7C00);
    return u16(colour ? colour : 0x8000);  // 0 would be transparent
}

std::vector<u8> package_make_tim16(const RgbaPicture& picture, u32 width, u32 height) {
    const u32 size = width * height * 2;
    const TimHeader header = {16, 2};
    const TimBlock block = {u32(sizeof block + size), 0, 0, u16(width), u16(height)};
    std::vector<u8> tim(sizeof header + sizeof block + size);
    std::memcpy(tim.data(), &header, sizeof header);
    std::memcpy(&tim[sizeof header], &block, sizeof block);
    u8* out = &tim[sizeof header + sizeof block];
    for (u32 y = 0; y < height; ++y) {
        const u32* row = &picture.pixels[std::size_t(y * picture.height / height) * picture.width];
        for (u32 x = 0; x < width; ++x, out += 2) {
            const u16 colour = colour16(row[x * picture.width / width]);
            std::memcpy(out, &colour, sizeof colour);
        }
    }
    return tim;
}
