#include "game_disc/files/portrait.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr int kFiner = 4;  // dots beside and below each other in a pixel

struct Dot {
    double depth = 1e9;
    u32 colour = kClear;
};
struct Seen {
    double x, y, depth, light, u, v;
};

// Places are in dots.
class Painter {
    Canvas& canvas_;
    const Picture& picture_;
    const PortraitView& view_;
    const double sine_, cosine_;
    std::vector<std::array<Seen, 4>> faces_;
    int left_ = 0, top_ = 0, width_ = 0, height_ = 0;  // what all faces fill, in pixels
    std::vector<Dot> dots_;

    Seen see(Corner place, Corner corner, Corner normal, int u, int v) const {
        constexpr double kFromAbove = 0.22, kOne = 4096;
        const auto turned = [&](double x, double z) {
            return std::pair(x * cosine_ + z * sine_, z * cosine_ - x * sine_);
        };
        const auto [x, z] = turned(place.x + corner.x, place.z + corner.z);
        const auto [side, front] = turned(normal.x / kOne, normal.z / kOne);
        const double y = place.y + corner.y + z * kFromAbove, size = view_.scale / 100 * kFiner;
        return {(view_.x * kFiner + x * size) * canvas_.columns,
                view_.y * kFiner + y * size,
                -z,
                0.78 + 0.3 * front - 0.25 * side - 0.25 * normal.y / kOne,
                double(u),
                double(v)};
    }

    void measure() {
        double left = 1e9, top = 1e9, right = 0, bottom = 0;
        for (const auto& face : faces_)
            for (const Seen& corner : face) {
                left = std::min(left, corner.x), right = std::max(right, corner.x);
                top = std::min(top, corner.y), bottom = std::max(bottom, corner.y);
            }
        left_ = std::max(int(left) / kFiner, 0), top_ = std::max(int(top) / kFiner, 0);
        width_ = std::max(std::min(int(right) / kFiner + 1, canvas_.width) - left_, 0);
        height_ = std::max(std::min(int(bottom) / kFiner + 1, canvas_.height) - top_, 0);
        dots_.resize(std::size_t(width_ * height_ * kFiner * kFiner));
    }

    void draw(const Seen& a, const Seen& b, const Seen& c) {
        const double area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
        if (std::abs(area) < 1e-6) return;
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        const int first_column = left_ * kFiner, first_row = top_ * kFiner, width = width_ * kFiner;
        for (int row = std::max(int(top), first_row); row < std::min(int(bottom) + 1, first_row + height_ * kFiner);
             ++row)
            for (int column = std::max(int(left), first_column);
                 column < std::min(int(right) + 1, first_column + width); ++column) {
                const double x = column + 0.5 - a.x, y = row + 0.5 - a.y;
                const double to_b = (x * (c.y - a.y) - y * (c.x - a.x)) / area;
                const double to_c = (y * (b.x - a.x) - x * (b.y - a.y)) / area;
                if (to_b < 0 || to_c < 0 || to_b + to_c > 1) continue;
                const auto at = [&](double Seen::*value) {
                    return a.*value + (b.*value - a.*value) * to_b + (c.*value - a.*value) * to_c;
                };
                const u8 number = picture_.pixels[std::size_t(int(at(&Seen::v)) * picture_.width + int(at(&Seen::u)))];
                const u32 colour = picture_.palettes[0][number];
                Dot& dot = dots_[std::size_t((row - first_row) * width + column - first_column)];
                const double depth = at(&Seen::depth);
                if (depth >= dot.depth || colour == kClear) continue;
                dot = {depth, mix(0, colour, std::clamp(int(at(&Seen::light) * 256), 96, 320), 256)};
            }
    }

    void lay_pixel(int column, int row) {
        int count = 0, sum[3] = {};
        for (int i = 0; i < kFiner * kFiner; ++i) {
            const int x = column * kFiner + i % kFiner, y = row * kFiner + i / kFiner;
            const u32 colour = dots_[std::size_t(y * width_ * kFiner + x)].colour;
            if (colour == kClear) continue;
            ++count;
            for (int part = 0; part < 3; ++part) sum[part] += colour >> 8 * part & 255;
        }
        if (!count) return;
        u32 colour = 0;
        for (int part = 0; part < 3; ++part) colour |= u32(sum[part] / count) << 8 * part;
        canvas_.lay(left_ + column, top_ + row, colour, count * 256 / (kFiner * kFiner));
    }

public:
    Painter(Canvas& canvas, const Picture& picture, const PortraitView& view)
        : canvas_(canvas),
          picture_(picture),
          view_(view),
          sine_(std::sin(view.turn * std::numbers::pi / 180)),
          cosine_(std::cos(view.turn * std::numbers::pi / 180)) {}

    void add(const NodeMaker& node) {
        for (const NodeMaker::Face& face : node.faces()) {
            const auto corner = [&](std::size_t i, int u, int v) {
                return see(node.place, face.corners[i], face.normals[i], u, v);
            };
            const Texels& t = face.texels;
            faces_.push_back(
                {corner(0, t.u, t.v), corner(1, t.right, t.v), corner(2, t.u, t.bottom), corner(3, t.right, t.bottom)});
        }
    }
    void paint() {
        measure();
        for (const auto& [a, b, c, d] : faces_) draw(a, b, c), draw(b, d, c);
        for (int row = 0; row < height_; ++row)
            for (int column = 0; column < width_; ++column) lay_pixel(column, row);
    }
};

}  // namespace

void paint_portrait(Canvas& canvas, const ModelMaker& model, const Picture& picture, const PortraitView& view) {
    Painter painter(canvas, picture, view);
    for (const NodeMaker& node : model.nodes()) painter.add(node);
    painter.paint();
}

std::vector<u8> portrait_icon(const ModelMaker& figure, const Picture& picture) {
    Canvas canvas(32, 32, 1);
    paint_portrait(canvas, figure, picture, {16, 35.5, 6.5});
    return canvas.picture().tim();
}
