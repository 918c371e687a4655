#include "graphics/upscaler.h"

u64 ai_texel_key(std::span<const u32> texels, u32 width, u32 height) {
    u64 key = (u64(width) << 32 | height) ^ 0x9E3779B97F4A7C15;
    for (const u32 texel : texels) {
        key = (key ^ texel) * 0x100000001B3;
        key ^= key >> 29;
    }
    return key ? key : 1;
}

// Neutral until the network is in: no block is ever redrawn.
AiLookup ai_lookup(u64, const AiPicture*& picture, int) {
    picture = nullptr;
    return AiLookup::failed;
}
const AiPicture* ai_submit(u64, std::vector<u32>, int, int, int) { return nullptr; }
const std::vector<u32>& ai_picture_at_scale(const AiPicture& picture, int, std::vector<u32>&) { return picture.texels; }
void ai_frame_poll() {}
void ai_reset() {}
void ai_cache_clear() {}
