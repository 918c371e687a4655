#include "graphics/vram.h"

#include <vector>

Vram gpu_vram, gpu_vram_copy;

void vram_fill(Vram& vram, s32 x, s32 y, s32 width, s32 height, u32 colour) {
    const u16 pixel = u16((colour >> 3 & 0x1F) | (colour >> 6 & 0x3E0) | (colour >> 9 & 0x7C00));
    for (s32 row = 0; row < height; ++row)
        for (s32 column = 0; column < width; ++column) vram_at(vram, x + column, y + row) = pixel;
}

void vram_upload(Vram& vram, s32 x, s32 y, s32 width, s32 height, const u16* pixels, const DrawState& state) {
    const u16 set = state.set_mask ? 0x8000 : 0, keep = state.check_mask ? 0x8000 : 0;
    for (s32 row = 0; row < height; ++row)
        for (s32 column = 0; column < width; ++column, ++pixels)
            if (u16& target = vram_at(vram, x + column, y + row); !(target & keep)) target = *pixels | set;
}

void vram_copy(Vram& vram, s32 from_x, s32 from_y, s32 to_x, s32 to_y, s32 width, s32 height, const DrawState& state) {
    std::vector<u16> pixels;  // all of them first: the rectangles may overlap
    pixels.reserve(std::size_t(width) * height);
    for (s32 row = 0; row < height; ++row)
        for (s32 column = 0; column < width; ++column) pixels.push_back(vram_at(vram, from_x + column, from_y + row));
    vram_upload(vram, to_x, to_y, width, height, pixels.data(), state);
}
