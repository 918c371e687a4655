#include "additions/hud/texel_picture.h"

#include "graphics/vram.h"

#include <algorithm>

namespace {

// `tint` is 128 where it changes nothing.
u32 opaque(u16 texel, const PrimitiveVertex& tint) {
    const auto part = [&](u32 shift, u32 by) { return std::min((texel >> shift & 31) * 255 / 31 * by / 128, 255u); };
    return part(0, tint.r) | part(5, tint.g) << 8 | part(10, tint.b) << 16 | 0xFF000000;
}

u32 added(u32 below, u32 light) {
    u32 sum = below & 0xFF000000;
    for (u32 shift = 0; shift < 24; shift += 8)
        sum |= std::min((below >> shift & 0xFF) + (light >> shift & 0xFF), 255u) << shift;
    return sum;
}

struct Box {
    s32 left, top, right, bottom;

    explicit Box(const Primitive& quad)  // an upright one
        : left(quad.vertex[0].x), top(quad.vertex[0].y), right(quad.vertex[3].x), bottom(quad.vertex[3].y) {}
    void include(const Box& other) {
        left = std::min(left, other.left);
        top = std::min(top, other.top);
        right = std::max(right, other.right);
        bottom = std::max(bottom, other.bottom);
    }
};

bool is_light(const Primitive& quad) { return quad.mode & kSemiTransparent; }

// What lies beyond the picture's edges is cut off.
void draw(PixelPicture& picture, const Box& whole, const Primitive& quad) {
    const Box box(quad);
    const TexturePage page(quad.state);
    const PrimitiveVertex &first = quad.vertex[0], &last = quad.vertex[3];
    for (u32 row = 0; row < picture.height; ++row)
        for (u32 column = 0; column < picture.width; ++column) {
            const f32 x = f32(whole.left) + (f32(column) + 0.5f) * kGaugeColumns / kGaugeWidth,
                      y = f32(whole.top) + (f32(row) + 0.5f) * kGaugeLines / kGaugeHeight;
            if (x < f32(box.left) || x >= f32(box.right) || y < f32(box.top) || y >= f32(box.bottom)) continue;
            const auto along = [](s32 from, s32 to, f32 share) { return u32(f32(from) + f32(to - from) * share); };
            const u16 texel = page.texel(along(first.u, last.u, (x - f32(box.left)) / f32(box.right - box.left)),
                                         along(first.v, last.v, (y - f32(box.top)) / f32(box.bottom - box.top)));
            if (!texel) continue;
            u32& pixel = picture.pixels[row * picture.width + column];
            pixel = is_light(quad) ? added(pixel, opaque(texel, first)) : opaque(texel, first);
        }
}

}  // namespace

PixelPicture icon_picture(const Primitive& quad) {
    const TexelBox box = texel_box(quad);
    const TexturePage page(quad.state);
    PixelPicture picture{box.width, box.height, {}};
    for (u32 v = box.v; v < box.v + box.height; ++v)
        for (u32 u = box.u; u < box.u + box.width; ++u) {
            const u16 texel = page.texel(u & 0xFF, v & 0xFF);
            picture.pixels.push_back(texel ? opaque(texel, {.r = 128, .g = 128, .b = 128}) : 0);
        }
    return picture;
}

PixelPicture members_picture(std::span<const Primitive> quads) {
    const auto first = std::ranges::find_if_not(quads, is_light);
    if (first == quads.end()) return {};
    Box whole(*first);
    for (const Primitive& quad : quads)
        if (!is_light(quad)) whole.include(Box(quad));
    const auto pixels = [](s32 length, u32 many, u32 few) { return (u32(length) * many + few / 2) / few; };
    PixelPicture picture{pixels(whole.right - whole.left, kGaugeWidth, kGaugeColumns),
                         pixels(whole.bottom - whole.top, kGaugeHeight, kGaugeLines),
                         {}};
    picture.pixels.resize(picture.width * picture.height);
    for (const Primitive& quad : quads) draw(picture, whole, quad);
    return picture;
}
