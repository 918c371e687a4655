// TIM, the console's picture: a header, perhaps a colour table, then the pixels, each in a block that names its place
// in the video memory.
#pragma once
#include "levels/png.h"

struct TimHeader {
    u32 id;     // 16
    u32 flags;  // bits 0-1: 4, 8 or 16 bits a pixel; bit 3: a colour table comes first
};
struct TimBlock {
    u32 size;  // with these 12 bytes
    s16 x, y;
    u16 width, height;  // in pixels of 16 bits
};
static_assert(sizeof(TimHeader) == 8 && sizeof(TimBlock) == 12);

// The picture at another size, in 16-bit colours: what the game shows while it loads.
std::vector<u8> package_make_tim16(const RgbaPicture& picture, u32 width, u32 height);
