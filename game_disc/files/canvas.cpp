#include "game_disc/files/canvas.h"

#include "levels/builder/fields.h"
#include "levels/tim.h"
#include "tools/sound/waves.h"

#include <cmath>

// --- Shapes ----------------------------------------------------------------------------------------------

Shape oval(double x, double y, double half_width, double half_height) {
    const double smaller = std::min(half_width, half_height);
    return {x - half_width, y - half_height, x + half_width, y + half_height, [=](double px, double py) {
                const double across = (px - x) / half_width, down = (py - y) / half_height;
                return (std::sqrt(across * across + down * down) - 1) * smaller;
            }};
}
Shape circle(double x, double y, double radius) { return oval(x, y, radius, radius); }

Shape box(double left, double top, double right, double bottom, double round) {
    return {left, top, right, bottom, [=](double x, double y) {
                const double across = std::max(left - x, x - right) + round,
                             down = std::max(top - y, y - bottom) + round;
                if (across <= 0 || down <= 0) return std::max(across, down) - round;
                return std::sqrt(across * across + down * down) - round;
            }};
}

Shape convex(std::initializer_list<Spot> corners) {
    const std::vector<Spot> spots(corners);
    Shape shape{1e9, 1e9, -1e9, -1e9, {}};
    for (const Spot& spot : spots) {
        shape.left = std::min(shape.left, spot.x), shape.right = std::max(shape.right, spot.x);
        shape.top = std::min(shape.top, spot.y), shape.bottom = std::max(shape.bottom, spot.y);
    }
    shape.beyond = [spots](double x, double y) {
        double beyond = -1e9;
        for (std::size_t i = 0; i < spots.size(); ++i) {
            const Spot &from = spots[i], &to = spots[(i + 1) % spots.size()];
            const double across = to.x - from.x, down = to.y - from.y;
            const double length = std::sqrt(across * across + down * down);
            beyond = std::max(beyond, ((x - from.x) * down - (y - from.y) * across) / length);
        }
        return beyond;
    };
    return shape;
}

// --- Light and letters -----------------------------------------------------------------------------------

static int part_of(u32 colour, int shift) { return int(colour >> shift & 255); }

void Canvas::light(double x, double y, double radius, u32 colour, int strength) {
    for_each(circle(x, y, radius), [&](std::size_t at, double px, double py) {
        const double distance = ((px - x) * (px - x) + (py - y) * (py - y)) / (radius * radius);
        if (distance >= 1 || !cover_[at]) return;
        const int part = int(strength * (1 - distance) * (1 - distance));
        u32 lit = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const int own = int(colours_[at] >> shift & 255), added = int(colour >> shift & 255) * part / 256;
            lit |= u32(std::min(own + added, 255)) << shift;
        }
        colours_[at] = lit;
    });
}

void Canvas::darken(int part) {
    constexpr u32 kNight = 0x0A0E20;
    for (u32& colour : colours_) colour = mix(kNight, colour, part, 256);
}

void Canvas::copy(const Canvas& other, int column, int row) {
    for (int y = 0; y < other.height; ++y)
        for (int x = 0; x < other.width; ++x) {
            const std::size_t from = std::size_t(y * other.width + x), to = std::size_t((row + y) * width + column + x);
            colours_[to] = other.colours_[from];
            cover_[to] = other.cover_[from];
        }
}

void Canvas::lay(const Canvas& other, const Shape& part, const Placing& pose) {
    const double sine = tone(pose.turn + 1), cosine = tone(pose.turn + 1.25);
    const double x = pose.foot.x + pose.right, y = pose.foot.y - pose.up;
    Shape reached{x, y, x, y, {}};
    for (const double from_x : {part.left, part.right})
        for (const double from_y : {part.top, part.bottom}) {
            const double right = (from_x - pose.foot.x) * pose.wide, down = (from_y - pose.foot.y) * pose.high;
            const double to_x = x + right * cosine - down * sine, to_y = y + down * cosine + right * sine;
            reached.left = std::min(reached.left, to_x), reached.right = std::max(reached.right, to_x);
            reached.top = std::min(reached.top, to_y), reached.bottom = std::max(reached.bottom, to_y);
        }
    for_each(reached, [&](std::size_t at, double px, double py) {
        const double right = (px - x) * cosine + (py - y) * sine, down = (py - y) * cosine - (px - x) * sine;
        const double from_x = pose.foot.x + right / pose.wide, from_y = pose.foot.y + down / pose.high;
        if (from_x < part.left || from_x >= part.right || from_y < part.top || from_y >= part.bottom) return;
        // Between four pixels
        const double column = from_x * other.columns - 0.5, row = from_y - 0.5;
        const int left = int(column + 1) - 1, top = int(row + 1) - 1;
        double cover = 0, colour[3] = {};
        for (int i = 0; i < 4; ++i) {
            const int c = left + i % 2, r = top + i / 2;
            if (c < 0 || r < 0 || c >= other.width || r >= other.height) continue;
            const std::size_t from = std::size_t(r * other.width + c);
            const double share = (1 - std::abs(column - c)) * (1 - std::abs(row - r)) * other.cover_[from] / 255;
            cover += share;
            for (int k = 0; k < 3; ++k) colour[k] += share * part_of(other.colours_[from], 8 * k);
        }
        if (cover < 0.004) return;
        const auto eight = [&](int k) { return u32(colour[k] / cover + 0.5) << 8 * k; };
        lay(at, eight(0) | eight(1) | eight(2), int(256 * cover + 0.5));
    });
}

double Canvas::text_width(std::string_view text, LetterPen pen) const {
    pen.columns_a_row = columns;
    pen.margin = 0;
    return lettering(text, pen).width / columns;
}

void Canvas::write(std::string_view text, LetterPen pen, double x, double y, u32 top, u32 bottom, u32 edge) {
    pen.columns_a_row = columns;
    const double outline = std::max(1.0, pen.height / 14.0);
    pen.margin = int(2 * outline) + 1;
    const Mask letters = lettering(text, pen);
    pen.outline = outline;
    const Mask around = lettering(text, pen);
    const int left = int(x * columns) - pen.margin, first = int(y) - pen.margin;
    for (int row = 0; row < letters.height; ++row)
        for (int column = 0; column < letters.width; ++column) {
            const int to_x = left + column, to_y = first + row;
            if (to_x < 0 || to_y < 0 || to_x >= width || to_y >= height) continue;
            const std::size_t at = std::size_t(to_y * width + to_x);
            if (const int part = around.get(column, row)) lay(at, edge, part);
            if (const int part = letters.get(column, row))
                lay(at, mix(top, bottom, std::clamp(row - pen.margin, 0, pen.height), pen.height), part);
        }
}

// --- Few colours -----------------------------------------------------------------------------------------

namespace {

// The box of colours that is widest in one of them is cut in two, until there are enough.
std::vector<u32> best_colours(std::vector<u32> all, std::size_t count) {
    std::vector<std::vector<u32>> boxes = {std::move(all)};
    const auto widest = [](const std::vector<u32>& colours) {
        std::pair<int, int> best{0, 0};  // how wide, in which part
        for (int shift = 0; shift < 24; shift += 8) {
            const auto [least, most] = std::minmax_element(
                colours.begin(), colours.end(), [=](u32 a, u32 b) { return part_of(a, shift) < part_of(b, shift); });
            best = std::max(best, {part_of(*most, shift) - part_of(*least, shift), shift});
        }
        return best;
    };
    while (boxes.size() < count) {
        std::size_t chosen = 0;
        std::pair<int, int> best{0, 0};
        for (std::size_t i = 0; i < boxes.size(); ++i)
            if (const auto width = boxes[i].empty() ? std::pair{0, 0} : widest(boxes[i]); width > best)
                best = width, chosen = i;
        if (best.first < 8) break;
        std::vector<u32>& colours = boxes[chosen];
        const int shift = best.second;
        std::ranges::sort(colours, {}, [=](u32 colour) { return std::pair(part_of(colour, shift), colour); });
        // Between the middle of the range and the colour in the middle: small bright spots keep a colour of their own.
        const int middle = (part_of(colours.front(), shift) + part_of(colours.back(), shift)) / 2;
        auto cut = std::ranges::find_if(colours, [=](u32 colour) { return part_of(colour, shift) > middle; });
        std::vector<u32> upper(cut, colours.end());
        colours.erase(cut, colours.end());
        boxes.push_back(std::move(upper));
    }
    std::vector<u32> result;
    for (const std::vector<u32>& box : boxes) {
        if (box.empty()) continue;
        u32 mean = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            u64 sum = 0;
            for (const u32 colour : box) sum += u64(part_of(colour, shift));
            mean |= u32(sum / box.size()) << shift;
        }
        result.push_back(mean);
    }
    return result;
}

}  // namespace

constexpr u8 kCovered = 112;

Picture Canvas::picture() const {
    std::vector<u32> used;
    for (std::size_t i = 0; i < colours_.size(); ++i)
        if (cover_[i] >= kCovered) used.push_back(colours_[i]);
    std::vector<u32> colours = best_colours(std::move(used), 15);
    colours.insert(colours.begin(), kClear);
    return picture(std::move(colours));
}

Picture Canvas::picture(std::vector<u32> colours) const {
    const auto nearest = [&](u32 colour) {
        int least = INT32_MAX;
        u8 best = 0;
        for (std::size_t i = 1; i < colours.size(); ++i) {
            int distance = 0;
            for (int shift = 0; shift < 24; shift += 8) {
                const int difference = part_of(colour, shift) - part_of(colours[i], shift);
                distance += difference * difference;
            }
            if (distance < least) least = distance, best = u8(i);
        }
        return best;
    };
    std::vector<u8> pixels(colours_.size());
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = cover_[i] >= kCovered ? nearest(colours_[i]) : u8(0);
    Picture picture(width, height, std::move(colours));
    picture.pixels = std::move(pixels);
    return picture;
}

std::vector<u8> Canvas::tim16(int x, int y) const {
    constexpr u32 kSixteenBits = 2;
    std::vector<u8> file;
    builder_put(file, TimHeader{16, kSixteenBits});
    builder_put(file,
                TimBlock{u32(sizeof(TimBlock)) + 2u * u32(width * height), s16(x), s16(y), u16(width), u16(height)});
    // Between two of its colours a pattern of both
    constexpr int kPattern[4][4] = {{0, 4, 1, 5}, {6, 2, 7, 3}, {1, 5, 0, 4}, {7, 3, 6, 2}};
    for (std::size_t i = 0; i < colours_.size(); ++i) {
        const int more = kPattern[i / std::size_t(width) % 4][i % std::size_t(width) % 4];
        const auto five = [&](int shift) { return u32(std::min(part_of(colours_[i], shift) + more, 255) >> 3); };
        builder_put(file, u16(five(16) | five(8) << 5 | five(0) << 10));
    }
    return file;
}
