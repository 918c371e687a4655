#include "graphics/upscaler/upscaler.h"

#include <algorithm>
#include <new>

u64 ai_texel_key(std::span<const u32> texels, u32 width, u32 height) {
    u64 key = (u64(width) << 32 | height) ^ 0x9E3779B97F4A7C15;
    for (const u32 texel : texels) {
        key = (key ^ texel) * 0x100000001B3;
        key ^= key >> 29;
    }
    return key ? key : 1;
}

namespace {

// Between which two pixels of the picture one at another scale lies, and how near to the second.
struct Between {
    u32 first, second;
    f32 share;
};
std::vector<Between> places(u32 size, int scale) {
    std::vector<Between> places(size * u32(scale) / 4);
    for (u32 i = 0; i < places.size(); ++i) {
        const f32 at = std::clamp((f32(i) + 0.5f) * 4 / f32(scale) - 0.5f, 0.0f, f32(size - 1));
        places[i] = {u32(at), std::min(u32(at) + 1, size - 1), at - f32(u32(at))};
    }
    return places;
}

void ai_resample(const AiPicture& picture, int scale, std::vector<u32>& out) {
    if (picture.texels.empty()) return out.clear();
    const std::vector<Between> columns = places(picture.width, scale), rows = places(picture.height, scale);
    out.resize(columns.size() * rows.size());
    u32* to = out.data();
    for (const Between& y : rows) {
        const u32 *above = &picture.texels[y.first * picture.width], *below = &picture.texels[y.second * picture.width];
        for (const Between& x : columns) {
            u32 texel = 0;
            for (int shift = 0; shift < 32; shift += 8) {
                const auto row = [&](const u32* from) {
                    return f32(from[x.first] >> shift & 255) * (1 - x.share) +
                           f32(from[x.second] >> shift & 255) * x.share;
                };
                texel |= u32(row(above) * (1 - y.share) + row(below) * y.share + 0.5f) << shift;
            }
            *to++ = texel;
        }
    }
}

}  // namespace

void ai_keep_scale(AiPicture& picture, int scale) {
    if (scale < 1 || scale == 4) return;
    try {
        ai_resample(picture, scale, picture.scaled);
        picture.scale = scale;
    } catch (const std::bad_alloc&) {
        picture.scaled.clear();
    }
}

const std::vector<u32>& ai_picture_at_scale(const AiPicture& picture, int scale, std::vector<u32>& scratch) {
    if (scale == 4) return picture.texels;
    if (scale == picture.scale && !picture.scaled.empty()) return picture.scaled;
    ai_resample(picture, scale, scratch);
    return scratch;
}
