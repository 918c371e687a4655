/*
 * Carries out GPU command packets on a 1024 by 512 picture of 16-bit pixels of its own. The first
 * word's top byte picks the branch: fills and copies write pixels directly, settings are kept in
 * members for later packets, and polygons, lines and rectangles are broken down to single pixels.
 * Those pixels meet in one method that does the mask test, texture, shading, dithering, blending
 * and the final write. Because settings outlive a packet, the result depends on the whole sequence
 * of packets since construction.
 */
#include "tests/graphics/reference_drawer.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

// Reads the low 11 bits as a signed number: 1023 stays 1023, 1024 becomes -1024 and 0x7FF becomes
// -1. Higher bits are ignored, so callers need not mask.
static int signed_11(u32 bits) {
    const int value = int(bits & 0x7FF);
    return value < 1024 ? value : value - 2048;
}

static int five_bits(int pixel, int channel) { return pixel >> (channel * 5) & 31; }

// Expects a complete packet, as the words are indexed without a check of their number. The four
// flags are set anew from the command byte before the branch; commands without a branch change
// nothing else.
void ReferenceDrawer::execute(std::span<const u32> words) {
    const u32 command = words[0] >> 24, word = words[0];
    const auto x = [&](int i) { return int(words[std::size_t(i)] & 1023); };
    const auto y = [&](int i) { return int(words[std::size_t(i)] >> 16 & 511); };
    textured_ = command & 4;
    raw_ = command & 1;
    semi_ = command & 2;
    smooth_ = command & 16;

    if (command == 0x02) {
        // Fills work in columns of 16: a width of 17 becomes 32, and the left edge is rounded
        // down. Neither the drawing area nor the mask settings apply here.
        const int width = (x(2) + 15) / 16 * 16;
        for (int row = 0; row < y(2); ++row)
            for (int column = 0; column < width; ++column)
                at(x(1) / 16 * 16 + column, y(1) + row) =
                    u16((word & 0xFF) / 8 + (word >> 8 & 0xFF) / 8 * 32 + (word >> 16 & 0xFF) / 8 * 1024);
    } else if (command >= 0x20 && command < 0x40) {
        polygon(words);
    } else if (command >= 0x40 && command < 0x60) {
        lines(words);
    } else if (command >= 0x60 && command < 0x80) {
        rectangle(words);
    } else if (command >= 0x80 && command < 0xC0) {
        // A copy within the picture has a source word before its target, so its size is word 3; an
        // upload has it in word 2. In both, the target is the word before the size.
        const int size = command < 0xA0 ? 3 : 2;
        // A size of 0 stands for the full extent, unlike in a fill or a rectangle, where it draws
        // nothing.
        const int width = x(size) ? x(size) : 1024, height = y(size) ? y(size) : 512;
        // The source is gathered in full before the first write, so a copy onto an overlapping
        // place does not read its own output.
        std::vector<u16> pixels;
        for (int i = 0; i < width * height; ++i)
            if (command < 0xA0) pixels.push_back(at(x(1) + i % width, y(1) + i / width));
            else pixels.push_back(u16(words[std::size_t(3 + i / 2)] >> (i % 2 * 16)));
        copy_pixels(x(size - 1), y(size - 1), width, height, pixels);
    } else if (command == 0xE1) {
        page_ = word & 0x3FFF;
    } else if (command == 0xE2) {
        window_ = word & 0xFFFFF;
    } else if (command == 0xE3) {
        // Both corners of the drawing area belong to it, which is why the loops and in_area
        // compare with <= and >=.
        left_ = word & 1023;
        top_ = word >> 10 & 511;
    } else if (command == 0xE4) {
        right_ = word & 1023;
        bottom_ = word >> 10 & 511;
    } else if (command == 0xE5) {
        offset_x_ = signed_11(word);
        offset_y_ = signed_11(word >> 11);
    } else if (command == 0xE6) {
        set_mask_ = word & 1;
        check_mask_ = word & 2;
    }
}

void ReferenceDrawer::copy_pixels(int x, int y, int width, int height, const std::vector<u16>& pixels) {
    for (int i = 0; i < width * height; ++i) {
        u16& target = at(x + i % width, y + i / width);
        // The mask is tested on the pixel as it stands now, so with both settings on, a pixel
        // written once is protected from the next copy.
        if (check_mask_ && target >= 0x8000) continue;
        target = u16(pixels[std::size_t(i)] | (set_mask_ ? 0x8000 : 0));
    }
}

// The offset is added after the sign extension and the sum is not wrapped again, so a vertex may
// lie outside the picture. Texture coordinates are left at 0 for polygon to fill in.
ReferenceDrawer::Vertex ReferenceDrawer::vertex(u32 place, u32 colour) const {
    return {.x = offset_x_ + signed_11(place),
            .y = offset_y_ + signed_11(place >> 16),
            .colour = {int(colour & 255), int(colour >> 8 & 255), int(colour >> 16 & 255)},
            .u = 0,
            .v = 0};
}

void ReferenceDrawer::polygon(std::span<const u32> words) {
    const int corners = words[0] >> 27 & 1 ? 4 : 3;
    std::vector<Vertex> all;
    std::size_t next = 1;
    for (int i = 0; i < corners; ++i) {
        // The command word holds the first corner's colour, so a colour word precedes just the
        // later corners of a smooth polygon.
        const u32 colour = smooth_ && i > 0 ? words[next++] : words[0];
        Vertex v = vertex(words[next++], colour);
        if (textured_) {
            const u32 texture = words[next++];
            v.u = texture & 255;
            v.v = texture >> 8 & 255;
            if (i == 0) clut_ = int(texture >> 16);
            // The second corner's texture word replaces the page, blend mode and colour depth but
            // keeps the dither and flip bits of the last 0xE1. The result stays in page_ for later
            // rectangles and untextured polygons too.
            if (i == 1) page_ = (page_ & 0x3600) | (texture >> 16 & 0x9FF);
        }
        all.push_back(v);
    }
    // Has to follow the loop, which may have changed page_. Flat polygons that are untextured or
    // raw are not dithered.
    dithered_ = (page_ & 0x200) && (smooth_ || (textured_ && !raw_));
    triangle(all[0], all[1], all[2]);
    // The second half shares the edge between corners 1 and 2. The edge rule in triangle gives a
    // pixel on it to one half, so blending does not happen twice there. The size test is made for
    // each half separately.
    if (corners == 4) triangle(all[1], all[2], all[3]);
}

void ReferenceDrawer::triangle(const Vertex& a, const Vertex& b, const Vertex& c) {
    const auto spread = [](int p, int q, int r) { return std::max({p, q, r}) - std::min({p, q, r}); };
    if (spread(a.x, b.x, c.x) >= 1024 || spread(a.y, b.y, c.y) >= 512) return;

    // Twice the area of the triangle (p, q, point), above 0 when they run clockwise.
    const auto area = [](const Vertex& p, const Vertex& q, int x, int y) {
        // For p = (0,0), q = (4,0) and the point (0,4) this is 4 * 4 - 0 = 16, twice the area of
        // 8.
        return s64(q.x - p.x) * (y - p.y) - s64(q.y - p.y) * (x - p.x);
    };
    // A pixel is looked at a hair to the right of its corner, and a hair of a hair below it: so no point lies on an
    // edge.
    const auto side = [&](const Vertex& p, const Vertex& q, int x, int y) {
        constexpr s64 kHair = 4096;
        // The shift is 1/4096 to the right and 1/4096² down, scaled up to whole numbers. The added
        // terms stay below 4096², so they decide just when the area is 0. Pixels on a left or top
        // edge are thereby in, those on a right or bottom edge out.
        return area(p, q, x, y) * kHair * kHair + (q.x - p.x) - (q.y - p.y) * kHair > 0;
    };
    const s64 whole = area(a, b, c.x, c.y);
    // Corners on one line cover no pixel, and mix would divide by 0.
    if (whole == 0) return;
    for (int y = top_; y <= bottom_; ++y)
        for (int x = left_; x <= right_; ++x) {
            const bool ab = side(a, b, x, y), bc = side(b, c, x, y), ca = side(c, a, x, y);
            if (ab != bc || bc != ca || ab != (whole > 0)) continue;
            // A corner's weight is the area opposite to it; the three add up to whole. They are
            // taken without the shift, so a pixel exactly on a corner gets that corner's values.
            const s64 to_a = area(b, c, x, y), to_b = area(c, a, x, y), to_c = area(a, b, x, y);
            const auto mix = [&](int at_a, int at_b, int at_c) {
                const s64 sum = (to_a * at_a + to_b * at_b + to_c * at_c) * (whole > 0 ? 1 : -1);
                // Rounds to the nearest, halves up: with whole 16 and sum 40, (80 + 16) / 32 gives
                // 3 for 2.5. The sign was taken out above, so the division has no negative case.
                return int((2 * sum + std::abs(whole)) / (2 * std::abs(whole)));
            };
            const Colour &p = a.colour, &q = b.colour, &r = c.colour;
            const Colour colour = smooth_ ? Colour{mix(p.r, q.r, r.r), mix(p.g, q.g, r.g), mix(p.b, q.b, r.b)} : p;
            pixel(x, y, colour, mix(a.u, b.u, c.u), mix(a.v, b.v, c.v));
        }
}

void ReferenceDrawer::rectangle(std::span<const u32> words) {
    static constexpr int kSizes[] = {0, 1, 8, 16};
    int width = kSizes[words[0] >> 27 & 3], height = width;
    if (width == 0) {
        // The size is the last word with or without a texture word before it.
        width = words.back() & 1023;
        height = words.back() >> 16 & 511;
        if (width == 0 || height == 0) return;
    }
    const Vertex corner = vertex(words[1], words[0]);
    if (textured_) clut_ = int(words[2] >> 16);
    const int u = textured_ ? words[2] & 255 : 0, v = textured_ ? words[2] >> 8 & 255 : 0;
    // The bit read as smooth_ is part of the size here, and dithered_ may still be set from an
    // earlier polygon.
    smooth_ = dithered_ = false;
    // pixel does not test the drawing area, so it is done here. Coordinates may run past 255 or
    // below 0, as texel takes their low 8 bits.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (in_area(corner.x + x, corner.y + y))
                pixel(corner.x + x, corner.y + y, corner.colour, page_ & 0x1000 ? u - x : u + x,
                      page_ & 0x2000 ? v - y : v + y);
}

void ReferenceDrawer::lines(std::span<const u32> words) {
    textured_ = dithered_ = false;
    const bool open = words[0] >> 27 & 1;
    // An open chain ends in a terminator word, which must not be read as a point. Smooth chains
    // have a colour word before each further point.
    const std::size_t end = words.size() - open, step = smooth_ ? 2 : 1;
    Vertex from = vertex(words[1], words[0]);
    for (std::size_t i = 2; i < end; i += step) {
        const Vertex to = vertex(words[i + step - 1], smooth_ ? words[i] : words[0]);
        line(from, to);
        from = to;
    }
}

void ReferenceDrawer::line(const Vertex& a, const Vertex& b) {
    const int dx = b.x - a.x, dy = b.y - a.y, length = std::max(std::abs(dx), std::abs(dy));
    if (std::abs(dx) >= 1024 || std::abs(dy) >= 512) return;
    // Both ends are drawn, so a line of length 0 is one pixel, and a joint in a chain is drawn by
    // both its segments, which shows when blending.
    for (int i = 0; i <= length; ++i) {
        const auto along = [&](int distance) { return length ? double(i * distance) / length : 0; };
        // The small addition keeps a whole number that came out a trace too low from dropping a
        // step.
        const auto shade = [&](int first, int last) { return int(std::floor(first + along(last - first) + 1e-9)); };
        const int x = a.x + int(std::round(along(dx))), y = a.y + int(std::round(along(dy)));
        const Colour &p = a.colour, &q = b.colour;
        if (in_area(x, y)) pixel(x, y, {shade(p.r, q.r), shade(p.g, q.g), shade(p.b, q.b)}, 0, 0);
    }
}

bool ReferenceDrawer::in_area(int x, int y) const { return x >= left_ && x <= right_ && y >= top_ && y <= bottom_; }

u16 ReferenceDrawer::texel(int u, int v) const {
    const auto windowed = [&](int coordinate, int shift) {
        const int mask = window_ >> shift & 31, offset = window_ >> (10 + shift) & 31;
        int result = 0;
        for (int bit = 0; bit < 8; ++bit) {  // each bit from the window or from the coordinate
            // The window works in steps of 8 texels, so the low three bits are kept. With mask 1
            // and offset 1, coordinate 5 becomes 13.
            const bool fixed = bit >= 3 && (mask >> (bit - 3) & 1);
            result |= (fixed ? offset >> (bit - 3) & 1 : coordinate >> bit & 1) << bit;
        }
        return result;
    };
    const int x = windowed(u, 0), y = windowed(v, 5) + (page_ & 16 ? 256 : 0), left = (page_ & 15) * 64;
    const auto colour = [&](int index) { return at((clut_ & 63) * 16 + index, clut_ >> 6 & 511); };
    switch (page_ >> 7 & 3) {
        // Four texels share a pixel, lowest bits first: x = 6 is in the second pixel, shifted by
        // 8.
        case 0: return colour(at(left + x / 4, y) >> (x % 4 * 4) & 15);
        case 1: return colour(at(left + x / 2, y) >> (x % 2 * 8) & 255);
        default: return at(left + x, y);
    }
}

void ReferenceDrawer::pixel(int x, int y, Colour colour, int u, int v) {
    static constexpr int kDither[] = {-4, 0, -3, 1, 2, -2, 3, -1, -3, 1, -4, 0, 3, -1, 2, -2};
    u16& target = at(x, y);
    if (check_mask_ && target >= 0x8000) return;
    const u16 texture = textured_ ? texel(u, v) : 0;
    // A texel of 0 leaves the target untouched, including its mask bit. The test is on the
    // texture's value, not on the shaded colour, so black from shading is still drawn.
    if (textured_ && texture == 0) return;

    // In a textured shape, a texel without its top bit is opaque even if the command asks for
    // blending.
    const bool blends = semi_ && (!textured_ || texture >= 0x8000);
    int result = set_mask_ || texture >= 0x8000 ? 0x8000 : 0;
    for (int channel = 0; channel < 3; ++channel) {
        int front = channel == 0 ? colour.r : channel == 1 ? colour.g : colour.b;
        if (textured_)
            front = raw_ ? five_bits(texture, channel) * 8 : std::min(255, front * five_bits(texture, channel) / 16);
        // Dithering has to come before the division by 8, which would otherwise have dropped the
        // low bits it acts on.
        if (dithered_) front = std::clamp(front + kDither[y % 4 * 4 + x % 4], 0, 255);
        const int back = five_bits(target, channel);
        int mixed = front / 8;
        if (blends) {
            // With 20 behind and a front of 80, the four modes give 15, 30, 10 and 22; the clamp
            // then catches sums above 31 and differences below 0.
            const int modes[] = {(back + front / 8) / 2, back + front / 8, back - front / 8, back + front / 32};
            mixed = std::clamp(modes[page_ >> 5 & 3], 0, 31);
        }
        result |= mixed << (channel * 5);
    }
    target = u16(result);
}
