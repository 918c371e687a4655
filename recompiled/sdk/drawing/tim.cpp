#include "sdk/drawing/tim.h"

#include "sdk/print.h"

namespace {

struct TimImage {
    Ram<u32> id, mode;  // blocks follow: the colour table when there is one, then the pixels
};
constexpr u32 kTimId = 0x10, kHasClut = 8;

constexpr Ptr<Ram<u32>> next_image{0x80013ED0};
constexpr Text kIdText{0x80019378}, kModeText{0x80019384}, kBlockText{0x80019390};

// Sizes come from files. One that leads out of memory would send the reader back to pictures it has read.
bool is_whole(Ptr<TimBlock> block) {
    const u32 left = EmulatedRam::kRamSize - (block.address & 0xFFFFFF);
    return block->size >= sizeof(TimBlock) && block->size <= left;
}

// Gives the picture's size in words, or -1.
s32 sdk_tim_parse(CpuState& cpu, Ptr<TimImage> image, Ptr<TimImageInfo> info) {
    cpu_enter(cpu);
    if (image->id != kTimId) return -1;
    Ptr<TimBlock> clut{}, pixels{(image + 1).address};
    if (sdk_gpu_get_debug() == 2) {
        sdk_printf(cpu, kIdText, image->id);
        sdk_printf(cpu, kModeText, image->mode);
        sdk_printf(cpu, kBlockText, pixels);
    }
    if (image->mode & kHasClut) {
        clut = pixels;
        if (!is_whole(clut)) return -1;
        pixels.address += clut->size & ~3;
    }
    if (!is_whole(pixels)) return -1;

    info->mode = image->mode;
    info->clut_rect = clut ? rect_of(clut) : Ptr<GpuRect>{};
    info->clut = clut ? pixels_of(clut) : Ptr<Ram<u32>>{};
    info->pixel_rect = rect_of(pixels);
    info->pixels = pixels_of(pixels);
    return s32((pixels.address - image.address + pixels->size) / 4);
}

}  // namespace

u32 sdk_tim_open(u32 first_image) {
    *next_image = first_image;
    return 0;
}

Ptr<TimImageInfo> sdk_tim_read(CpuState& cpu, Ptr<TimImageInfo> info) {
    cpu_enter(cpu);
    const s32 words = sdk_tim_parse(cpu, {*next_image}, info);
    if (words < 0) return {};
    *next_image += words * 4;
    return info;
}

static const TranslatedFunctions functions(kMain, {
    {0x800207B4, translated<sdk_tim_open>},
    {0x800207C4, translated<sdk_tim_read>},
    {0x80020828, translated<sdk_tim_parse>},
});
