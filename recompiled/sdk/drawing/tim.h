// Reading TIM pictures: one or more in memory, one after the other, as the game's files hold them.
#pragma once
#include "sdk/drawing/gpu_library.h"

// A colour table or the pixels, as they lie in a file.
struct TimBlock {
    Ram<u32> size;  // in bytes, with this header
    GpuRect rect;   // its pixels follow
};
static_assert(sizeof(TimBlock) == 12);
inline Ptr<GpuRect> rect_of(Ptr<TimBlock> block) { return FIELD(block, rect); }
inline Ptr<Ram<u32>> pixels_of(Ptr<TimBlock> block) { return {(block + 1).address}; }

// Where a picture's parts lie, ready for sdk_gpu_load_image. Without a colour table its two are 0.
struct TimImageInfo {
    Ram<u32> mode;  // the depth in bits 0 and 1: 4, 8 or 16 bits; bit 3: it has a colour table
    Ram<Ptr<GpuRect>> clut_rect;
    Ram<Ptr<Ram<u32>>> clut;
    Ram<Ptr<GpuRect>> pixel_rect;
    Ram<Ptr<Ram<u32>>> pixels;
};
static_assert(sizeof(TimImageInfo) == 20);

u32 sdk_tim_open(u32 first_image);
Ptr<TimImageInfo> sdk_tim_read(CpuState&, Ptr<TimImageInfo>);  // the next one; 0: there is none
