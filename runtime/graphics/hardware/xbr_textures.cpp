#include "graphics/hardware/xbr_textures.h"

#include "graphics/upscaler/upscaler.h"

#include <algorithm>
#include <cmath>

static bool has_window(const DrawState& state) { return state.window_mask_x || state.window_mask_y; }

VramPieces texel_area(const DrawState& state, u32 box) {
    const BoxWord texels(has_window(state) ? 0xFFFF0000 : box);
    const u32 shift = state.depth() < 2 ? 2 - state.depth() : 0;
    const s32 first = texels.u >> shift, last = (texels.u + texels.width - 1) >> shift;
    return {(state.page_x() + first) & 1023, state.page_y() + texels.v, last - first + 1, texels.height};
}

VramPieces clut_area(const DrawState& state) {
    return {state.clut_x(), state.clut_y(), state.depth() == 0 ? 16 : state.depth() == 1 ? 256 : 0, 1};
}

TexelBlock gather_box_texels(const DrawState& state, u32 box, const HwTiles& tiles) {
    const auto newer = [&](const VramRect& piece) { return tiles.is_newer(piece); };
    if (has_window(state)) return {.fault = TexelBlock::windowed};
    if (std::ranges::any_of(texel_area(state, box), newer)) return {.fault = TexelBlock::drawn};
    if (std::ranges::any_of(clut_area(state), newer)) return {.fault = TexelBlock::clut_drawn};

    const BoxWord inner(box);
    TexelBlock block{.width = u32(inner.width + 2 * kAiPad), .height = u32(inner.height + 2 * kAiPad)};
    block.texels.reserve(std::size_t(block.width) * block.height);
    const TexturePage page(state);
    bool opaque = false;
    for (s32 y = -kAiPad; y < inner.height + kAiPad; ++y)
        for (s32 x = -kAiPad; x < inner.width + kAiPad; ++x) {
            const u16 texel = page.texel(u32(inner.u + std::clamp(x, 0, inner.width - 1)),
                                         u32(inner.v + std::clamp(y, 0, inner.height - 1)));
            const auto channel = [&](int shift) { return ((texel >> shift & 31) * 255u + 15) / 31; };
            block.texels.push_back(texel ? channel(0) | channel(5) << 8 | channel(10) << 16 | 0xFF000000 : 0);
            opaque = opaque || texel;
        }
    if (!opaque) block.fault = TexelBlock::transparent;
    return block;
}

std::vector<u32> fit_texture_picture(const TexturePicture& picture, u32 pack_box, u32 box, s32 scale) {
    const BoxWord whole(pack_box), part(box);
    std::vector<u32> out(std::size_t(part.width * scale) * std::size_t(part.height * scale));
    const s32 width = s32(picture.width), height = s32(picture.height);
    if (width <= 0 || height <= 0 || picture.pixels.size() < std::size_t(width) * std::size_t(height)) return out;

    const auto source = [scale](s32 at, s32 skipped, s32 pixels, s32 texels) {
        return ((f32(at) + 0.5f) / f32(scale) + f32(skipped)) * f32(pixels) / f32(texels) - 0.5f;
    };
    u32* pixel = out.data();
    for (s32 row = 0; row < part.height * scale; ++row) {
        const f32 y = source(row, part.v - whole.v, height, whole.height);
        for (s32 column = 0; column < part.width * scale; ++column, ++pixel) {
            const f32 x = source(column, part.u - whole.u, width, whole.width);
            const s32 x0 = s32(std::floor(x)), y0 = s32(std::floor(y));
            f32 sum[3] = {}, opacity = 0;
            for (int i = 0; i < 4; ++i) {
                const s32 px = x0 + (i & 1), py = y0 + (i >> 1);
                const u32 colour = picture.pixels[std::size_t(std::clamp(py, 0, height - 1)) * picture.width +
                                                  std::size_t(std::clamp(px, 0, width - 1))];
                const f32 weight = (1 - std::abs(x - f32(px))) * (1 - std::abs(y - f32(py))) * f32(colour >> 24) / 255;
                opacity += weight;
                for (int c = 0; c < 3; ++c) sum[c] += weight * f32(colour >> 8 * c & 255);
            }
            if (std::round(std::min(opacity, 1.0f) * 255) <= 127) continue;
            const auto channel = [&](int c) { return u32(std::min(sum[c] / opacity, 255.0f) + 0.5f) << 8 * c; };
            *pixel = channel(0) | channel(1) | channel(2) | 0xFF000000;
        }
    }
    return out;
}
