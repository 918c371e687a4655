#include "host/overlay_canvas.h"

#include "host/settings.h"

#include <algorithm>
#include <cmath>

namespace {

template <class Change>
u32 for_each_part(u32 colour, Change change) {  // its four bytes
    u32 changed = 0;
    for (u32 shift = 0; shift < 32; shift += 8) changed |= u32(change(colour >> shift & 0xFF, shift)) << shift;
    return changed;
}

u32 share_of(u32 colour, u32 share) {  // 255: all of it
    return for_each_part(colour, [&](u32 part, u32) { return part * share / 255; });
}

struct Box {
    s32 width, height;
    f32 radius;  // of its corners; half a pixel has none

    // How much of a pixel lies inside, 0 to 1.
    f32 coverage(s32 column, s32 row) const {
        if (column < 0 || row < 0 || column >= width || row >= height) return 0;
        const auto beyond = [&](f32 at, f32 size) { return std::max({radius - at, at - (size - radius), 0.f}); };
        const f32 x = beyond(f32(column) + 0.5f, f32(width)), y = beyond(f32(row) + 0.5f, f32(height));
        return std::clamp(radius - std::hypot(x, y) + 0.5f, 0.f, 1.f);
    }
};

// A text as pixels of its letters, with room for its outline and the shadow of that.
struct Inked {
    static constexpr s32 kMargin = 2;
    s32 width, height;
    std::vector<u8> pixels;

    Inked(const PixelFont& font, std::string_view text)
        : width(s32(font.width(text)) + 2 * kMargin),
          height(s32(font.height) + 2 * kMargin),
          pixels(std::size_t(width) * std::size_t(height)) {
        for (s32 x = kMargin; !text.empty();) {
            const PixelLetter& letter = font.take_letter(text);
            for (s32 row = 0; row < s32(font.height); ++row)
                for (s32 column = 0; letter.rows[std::size_t(row)] >> column; ++column)
                    if (letter.rows[std::size_t(row)] >> column & 1)
                        pixels[std::size_t((kMargin + row) * width + x + column)] = 1;
            x += s32(letter.advance);
        }
    }
    bool is_inked(s32 x, s32 y) const {
        return x >= 0 && y >= 0 && x < width && y < height && pixels[std::size_t(y * width + x)];
    }
    bool is_near(s32 x, s32 y) const {  // to a letter: one step in any direction
        for (s32 i = 0; i < 9; ++i)
            if (is_inked(x + i % 3 - 1, y + i / 3 - 1)) return true;
        return false;
    }
};

}  // namespace

void OverlayCanvas::begin(u32 width, u32 height) {
    pixels_.assign(std::size_t(width) * height, 0);
    piece.pixels = pixels_.data();
    piece.width = width;
    piece.height = height;
    ++piece.generation;
}

void OverlayCanvas::lay(s32 x, s32 y, u32 colour) {
    if (x < 0 || y < 0 || x >= s32(piece.width) || y >= s32(piece.height)) return;
    u32& below = pixels_[std::size_t(y) * piece.width + std::size_t(x)];
    const u32 left = 255 - (colour >> 24);
    below = for_each_part(
        below, [&](u32 part, u32 shift) { return std::min(part * left / 255 + (colour >> shift & 0xFF), 255u); });
}

void OverlayCanvas::lay_block(s32 x, s32 y, u32 size, u32 colour) {
    if (!colour) return;
    for (u32 i = 0; i < size * size; ++i) lay(x + s32(i % size), y + s32(i / size), colour);
}

void OverlayCanvas::box(s32 x, s32 y, s32 width, s32 height, f32 radius, u32 colour) {
    frame(x, y, width, height, radius, std::max(width, height), colour);
}

void OverlayCanvas::frame(s32 x, s32 y, s32 width, s32 height, f32 radius, s32 thickness, u32 colour) {
    const Box outer{width, height, std::max(radius, 0.5f)};
    const Box inner{width - 2 * thickness, height - 2 * thickness, std::max(radius - f32(thickness), 0.5f)};
    for (s32 row = 0; row < height; ++row)
        for (s32 column = 0; column < width; ++column) {
            const f32 coverage = outer.coverage(column, row) - inner.coverage(column - thickness, row - thickness);
            if (coverage > 0) lay(x + column, y + row, share_of(colour, u32(std::lround(coverage * 255))));
        }
}

void OverlayCanvas::write(const PixelFont& font, std::string_view text, s32 x, s32 y, u32 scale, u32 colour,
                          TextLook look) {
    constexpr u32 kOutline = premultiplied(0x14141A), kShadow = premultiplied(0, 0x66);
    const Inked letters(font, text);
    const auto colour_at = [&](s32 column, s32 row) {
        if (letters.is_inked(column, row)) return colour;
        if (look == TextLook::plain) return 0u;
        return letters.is_near(column, row) ? kOutline : letters.is_near(column - 1, row - 1) ? kShadow : 0u;
    };
    const s32 left = x - Inked::kMargin * s32(scale), top = y - (Inked::kMargin + s32(font.above)) * s32(scale);
    for (s32 row = 0; row < letters.height; ++row)
        for (s32 column = 0; column < letters.width; ++column)
            lay_block(left + column * s32(scale), top + row * s32(scale), scale, colour_at(column, row));
}

void OverlayCanvas::draw(const PixelPicture& picture, s32 x, s32 y, u32 scale) {
    for (u32 row = 0; row < picture.height; ++row)
        for (u32 column = 0; column < picture.width; ++column)
            lay_block(x + s32(column * scale), y + s32(row * scale), scale,
                      picture.pixels[row * picture.width + column]);
}

static u32 average(const PixelPicture& picture, u32 left, u32 top, u32 size) {
    return for_each_part(0, [&](u32, u32 shift) {
        u32 sum = 0;
        for (u32 i = 0; i < size * size; ++i)
            sum += picture.pixels[(top + i / size) * picture.width + left + i % size] >> shift & 0xFF;
        return sum / (size * size);
    });
}

static u32 greyed(u32 colour) {
    const u32 grey = (3 * (colour & 0xFF) + 6 * (colour >> 8 & 0xFF) + (colour >> 16 & 0xFF)) / 10 * 3 / 5;
    return grey * 0x010101 | (colour >> 24) * 3 / 4 << 24;
}

void OverlayCanvas::fit(const PixelPicture& picture, s32 x, s32 y, u32 square, bool is_grey) {
    const u32 longest = std::max({picture.width, picture.height, 1u});
    const u32 step = std::max(longest / square, 1u), scale = std::max(square / longest, 1u);
    PixelPicture smaller{picture.width / step, picture.height / step, {}};
    for (u32 row = 0; row < smaller.height; ++row)
        for (u32 column = 0; column < smaller.width; ++column) {
            const u32 colour = average(picture, column * step, row * step, step);
            smaller.pixels.push_back(is_grey ? greyed(colour) : colour);
        }
    const auto middle = [&](u32 size) { return (s32(square) - s32(size * scale)) / 2; };
    draw(smaller, x + middle(smaller.width), y + middle(smaller.height), scale);
}

u32 display_unit(double picture_height) {
    return u32(std::max(std::lround(settings.hud_scale * picture_height / 100 / 340), 1l));
}
