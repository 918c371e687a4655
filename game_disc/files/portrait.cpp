#include "game_disc/files/portrait.h"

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

struct Painter {
    const Canvas& canvas;
    const Picture& picture;
    const std::vector<u32>& colours;
    const PortraitView& view;
    std::vector<Dot> dots = std::vector<Dot>(std::size_t(canvas.width * canvas.height * kFiner * kFiner));
    const double angle = view.turn * std::numbers::pi / 180, sine = std::sin(angle), cosine = std::cos(angle);

    Seen see(Corner place, Corner corner, Corner normal, int u, int v) const {
        const auto turned = [&](double x, double z) { return std::pair(x * cosine + z * sine, z * cosine - x * sine); };
        const auto [x, z] = turned(place.x + corner.x, place.z + corner.z);
        const auto [side, front] = turned(normal.x / 4096.0, normal.z / 4096.0);
        constexpr double kFromAbove = 0.22;
        const double y = (place.y + corner.y) + z * kFromAbove, size = view.scale / 100 * kFiner;
        const double light = 0.78 + 0.3 * front - 0.25 * side - 0.25 * normal.y / 4096.0;
        return {
            (view.x * kFiner + x * size) * canvas.columns, view.y * kFiner + y * size, -z, light, double(u), double(v)};
    }

    void draw(const Seen& a, const Seen& b, const Seen& c) {
        const double area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
        if (std::abs(area) < 1e-6) return;
        const int width = canvas.width * kFiner, height = canvas.height * kFiner;
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
        for (int row = std::max(int(top), 0); row < std::min(int(bottom) + 1, height); ++row)
            for (int column = std::max(int(left), 0); column < std::min(int(right) + 1, width); ++column) {
                const double x = column + 0.5 - a.x, y = row + 0.5 - a.y;
                const double to_b = (x * (c.y - a.y) - y * (c.x - a.x)) / area;
                const double to_c = (y * (b.x - a.x) - x * (b.y - a.y)) / area;
                if (to_b < 0 || to_c < 0 || to_b + to_c > 1) continue;
                const auto at = [&](double Seen::*value) {
                    return a.*value + (b.*value - a.*value) * to_b + (c.*value - a.*value) * to_c;
                };
                Dot& dot = dots[std::size_t(row * width + column)];
                const double depth = at(&Seen::depth);
                const u8 number = picture.pixels[std::size_t(int(at(&Seen::v)) * picture.width + int(at(&Seen::u)))];
                if (depth >= dot.depth || colours[number] == kClear) continue;
                const int light = std::clamp(int(at(&Seen::light) * 256), 96, 320);
                dot = {depth, mix(0, colours[number], light, 256)};
            }
    }

    void draw(const NodeMaker& node) {
        for (const NodeMaker::Face& f : node.faces()) {
            const Texels& t = f.texels;
            const int u[] = {t.u, t.right, t.u, t.right}, v[] = {t.v, t.v, t.bottom, t.bottom};
            Seen seen[4];
            for (int i = 0; i < 4; ++i)
                seen[i] = see(node.place, f.corners[std::size_t(i)], f.normals[std::size_t(i)], u[i], v[i]);
            draw(seen[0], seen[1], seen[2]);
            draw(seen[1], seen[3], seen[2]);
        }
    }

    void lay(Canvas& on) const {
        for (int row = 0; row < canvas.height; ++row)
            for (int column = 0; column < canvas.width; ++column) {
                int count = 0, sum[3] = {};
                for (int i = 0; i < kFiner * kFiner; ++i) {
                    const int x = column * kFiner + i % kFiner, y = row * kFiner + i / kFiner;
                    const u32 colour = dots[std::size_t(y * canvas.width * kFiner + x)].colour;
                    if (colour == kClear) continue;
                    ++count;
                    for (int part = 0; part < 3; ++part) sum[part] += colour >> 8 * part & 255;
                }
                if (!count) continue;
                u32 colour = 0;
                for (int part = 0; part < 3; ++part) colour |= u32(sum[part] / count) << 8 * part;
                on.lay(column, row, colour, count * 256 / (kFiner * kFiner));
            }
    }
};

}  // namespace

void paint_portrait(Canvas& canvas, const ModelMaker& model, const Picture& picture, const PortraitView& view,
                    std::size_t palette) {
    Painter painter{canvas, picture, picture.palettes[palette], view};
    for (const NodeMaker& node : model.nodes()) painter.draw(node);
    painter.lay(canvas);
}

std::vector<u8> portrait_icon(const ModelMaker& figure, const Picture& picture) {
    Canvas canvas(32, 32, 1);
    paint_portrait(canvas, figure, picture, {16, 35.5, 6.5});
    return canvas.picture().tim();
}
