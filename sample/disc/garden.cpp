// The garden at night. Everything in it is a material with a row of colours from dark to light, and the lantern in the
// middle says which.
#include "sample/disc/colours.h"
#include "sample/disc/painter.h"

#include <cmath>
#include <vector>

namespace {

using Material = std::vector<unsigned>;
const Material kGrass = {0x080A1E, 0x0B1230, 0x0E1C3C, 0x112A46, 0x16394A, 0x1C4A48,
                         0x285E44, 0x3E7444, 0x648A44, 0x94A24A, 0xC4B65A};
const Material kLeaf = {0x04061A, 0x060C26, 0x081530, 0x0A203A, 0x0F2E40, 0x163E42,
                        0x1E5040, 0x2E643C, 0x4A7A3C, 0x749044, 0xA0A450};
const Material kStone = {0x0C0C24, 0x141638, 0x1E224A, 0x2A305A, 0x3C4066, 0x54526E,
                         0x726874, 0x92807A, 0xB29C80, 0xD2BA8A, 0xF0DCA0};
const Material kWater = {0x060A28, 0x08123A, 0x0A1C4E, 0x0E2A64, 0x143C7C, 0x1E5494,
                         0x3470AC, 0x5892C0, 0x88B4D4, 0xC0DCEC, 0xF4FCFF};
const Material kPetal = {0x201038, 0x341850, 0x502468, 0x70347C, 0x904888, 0xB06094,
                         0xD07CA0, 0xE89CB0, 0xF8BCC4, 0xFFD8DC, 0xFFF0F0};

class Garden {
public:
    explicit Garden(std::uint16_t (&out)[kScreenHeight][kScreenWidth]) : out_(out) {}

    void paint() {
        // The two clouds average 1.2 and 0.7, and the 1.9 taken off again keeps the mean
        // brightness at light's level. This pass covers the whole picture; what follows is painted
        // over it, so the order of the calls decides what lies on top.
        for (int y = 0; y < kScreenHeight; y++)
            for (int x = 0; x < kScreenWidth; x++)
                put(x, y, kGrass, light(x, y) + 2.4 * cloud(x, y, 38) + 1.4 * cloud(x, y, 11) - 1.9);
        pond(262, 58, 40, 20);
        pond(50, 172, 30, 15);
        terrace();
        for (int i = 0; i < 420; i++) tuft(random(kScreenWidth), random(kScreenHeight));
        for (int i = 0; i < 70; i++) flower(random(kScreenWidth), random(kScreenHeight));
        for (int i = 0; i < 260; i++) hedge_leaf();
    }

private:
    std::uint16_t (&out_)[kScreenHeight][kScreenWidth];
    // A fixed start gives the same garden on each run. The sequence is shared, so one more or one
    // fewer draw changes everything placed after it.
    std::uint32_t seed_ = 7;

    int random(int limit) {
        seed_ = seed_ * 1664525 + 1013904223;
        // The lowest bits of such a generator repeat after a few steps, so eight are dropped. The
        // result is 0 to limit - 1, and limit must not be 0.
        return int((seed_ >> 8) % unsigned(limit));
    }

    // Two lights added up: a weak one that falls off from the top left corner to the bottom right,
    // and the lantern's at (160, 122). At the lantern this gives about 2.3 + 6.6 = 8.9, in the top
    // left corner about 3.5.
    static double light(double x, double y) {
        const double dx = (x - 160) / 62, dy = (y - 122) / 48, moon = 1.6 + (320 - x + 240 - y) / 400;
        return moon + 6.6 / (1 + dx * dx + dy * dy);
    }
    // Smooth noise from 0 to 1: values on a grid, and gentle slopes between them.
    static double cloud(double x, double y, double size) {
        const auto value = [](int gx, int gy) {
            std::uint32_t h = std::uint32_t(gx * 374761393 + gy * 668265263);
            h = (h ^ h >> 13) * 1274126177;
            return double((h ^ h >> 16) & 0xFFFF) / 65535;
        };
        // int() rounds towards zero, so coordinates must not be negative, or the fractions below
        // would be.
        const int gx = int(x / size), gy = int(y / size);
        // The slope is 0 at both ends, so neighbouring grid cells meet without a crease; 0.25
        // becomes 0.156.
        const auto ease = [](double t) { return t * t * (3 - 2 * t); };
        const double tx = ease(x / size - gx), ty = ease(y / size - gy);
        const double above = value(gx, gy) + (value(gx + 1, gy) - value(gx, gy)) * tx;
        const double below = value(gx, gy + 1) + (value(gx + 1, gy + 1) - value(gx, gy + 1)) * tx;
        return above + (below - above) * ty;
    }

    void put(int x, int y, const Material& material, double level) {
        // Shapes may reach beyond the picture, as the hedge does; the rest is cut off here.
        if (x < 0 || y < 0 || x >= kScreenWidth || y >= kScreenHeight) return;
        // The fraction of a level becomes a share of pixels: at 5.3 the pattern values 12 to 15
        // reach step 6, and the other twelve of sixteen stay at 5.
        const int step = int(std::floor(level + kPattern[y & 3][x & 3] / 16.0));
        out_[y][x] = pixel(hex(material[std::size_t(std::clamp(step, 0, int(material.size()) - 1))]));
    }

    void pond(int cx, int cy, int width, int height) {
        for (int y = -height - 3; y <= height + 3; y++)
            for (int x = -width - 4; x <= width + 4; x++) {
                // Moves the shore in and out by up to 0.16 in the measure of `away`, which is 0 in
                // the middle and 1 at the plain ellipse.
                const double wobble = 0.16 * (cloud(x + cx, y + cy, 9) - 0.5);
                const double away = double(x * x) / (width * width) + double(y * y) / (height * height) + wobble * 2;
                // Dividing x by 5 stretches the noise into flat streaks, about 16 pixels wide and
                // 3 high.
                const double ripple = cloud((x + cx) / 5.0, y + cy, 3.2) * 2.2;
                const double level = light(cx + x, cy + y);
                // Water up to 1, then a rim of stone up to 1.22, darker on the far side and
                // lighter on the near one.
                if (away < 1) put(cx + x, cy + y, kWater, level * 0.5 + ripple + (1 - away) * 1.2 - 0.4);
                else if (away < 1.22) put(cx + x, cy + y, kStone, level + (y < 0 ? -0.9 : 0.6));
            }
        disc(cx - width / 3, cy - 3, 5, 3, kWater, 8.5);  // the moon
        for (int i = 0; i < 4; i++) {
            const int x = cx + random(width) - width / 4, y = cy + random(height) - height / 4;
            disc(x, y, 4, 2, kLeaf, 6.5);
        }
    }
    void disc(int cx, int cy, int width, int height, const Material& material, double level) {
        for (int y = -height; y <= height; y++)
            for (int x = -width; x <= width; x++)
                if (x * x * height * height + y * y * width * width <= width * width * height * height + width * height)
                    put(cx + x, cy + y, material, level + (y < 0 ? 0.5 : -0.5));
    }

    // Two rings of flat stones around the lantern.
    void terrace() {
        for (int y = 70; y < 176; y++)
            for (int x = 90; x < 232; x++) {
                // Stretching y by 1.3 makes the circles look flat, as if seen at an angle.
                const double dx = x - 160, dy = (y - 122) * 1.3;
                const double away = std::sqrt(dx * dx + dy * dy) + 3 * (cloud(x, y, 7) - 0.5);
                if (away > 48) continue;
                // Rings are 16 wide: ring 0 has 3 stones, ring 1 has 9 and ring 2 has 15. The
                // shift by ring * 0.4 keeps their joints from lining up.
                const int ring = int(away / 16), stones = ring * 6 + 3;
                const double turn = around(dx, dy) * stones + ring * 0.4, stone = std::floor(turn);
                // The part of a stone up to its nearer side, turned into pixels by the arc's
                // length. In ring 1 at distance 24 a stone is 16.8 long, so its middle is 8.4 from
                // a joint.
                const double side = std::min(turn - stone, stone + 1 - turn) * away * 6.283 / stones;
                const double joint = std::min({side, away - ring * 16, ring * 16 + 16 - away});
                // The noise is taken at a point that depends on the stone alone, so a stone has
                // one brightness throughout.
                const double level = light(x, y) + cloud(stone * 7 + 50, ring * 9 + 5, 1.9) * 1.6 - 2.2;
                if (joint < 1.1) put(x, y, kLeaf, level - 1.1);
                else put(x, y, kStone, joint < 2.2 ? level - 0.8 : level);
            }
    }
    // The direction as part of a turn, near enough.
    static double around(double x, double y) {
        const double sum = std::abs(x) + std::abs(y);
        if (sum == 0) return 0;
        const double part = x / sum;
        return y < 0 ? 0.25 * (1 - part) : 0.75 + 0.25 * part;
    }

    // The terrace and both ponds as ellipses, a little larger than drawn. The centres repeat those
    // in paint and terrace, so whoever moves one must change it here too.
    bool on_stone(int x, int y) const {
        const double dx = (x - 160) / 54.0, dy = (y - 122) / 42.0, px = (x - 262) / 50.0, py = (y - 58) / 27.0;
        const double qx = (x - 50) / 39.0, qy = (y - 172) / 21.0;
        return dx * dx + dy * dy < 1 || px * px + py * py < 1 || qx * qx + qy * qy < 1;
    }
    void tuft(int x, int y) {
        if (on_stone(x, y)) return;
        const double level = light(x, y) + 0.4;
        // Five blades, the middle one four pixels high and the outer ones two; they lean outwards
        // as they rise and get lighter towards the tip.
        for (int blade = -2; blade <= 2; blade++)
            for (int up = 0; up < 4 - std::abs(blade); up++)
                put(x + blade * (up + 2) / 3, y - up, kGrass, level + up * 0.8 - 0.6);
    }
    void flower(int x, int y) {
        if (on_stone(x, y)) return;
        const double level = light(x, y) + 2.2;
        // Two flowers in three get petal colours, the others the pale blues of the water.
        const Material& material = random(3) ? kPetal : kWater;
        // The stem comes first, because the lower petal covers its top pixel.
        for (int i = 1; i < 4; i++) put(x, y + i, kLeaf, level - 1);
        put(x - 1, y, material, level);
        put(x + 1, y, material, level);
        put(x, y - 1, material, level + 1);
        put(x, y + 1, material, level - 1);
        put(x, y, kStone, level + 3);
    }
    // Dark leaves around the edge of the picture, as if one looked through a hedge.
    void hedge_leaf() {
        const int side = random(4), along = random(1000);
        // From 4 pixels outside the edge to 8 inside.
        const int depth = random(13) - 4;
        const int x = side < 2 ? along * kScreenWidth / 1000 : side == 2 ? depth : kScreenWidth - depth;
        const int y = side >= 2 ? along * kScreenHeight / 1000 : side == 0 ? depth : kScreenHeight - depth;
        const int length = 5 + random(6), lean = random(2) ? 1 : -1;
        const double level = 0.6 + light(x, y) * 0.45 + random(10) * 0.1;
        for (int i = -length; i <= length; i++) {
            // Widest in the middle and pointed at the ends: with length 10 it is 4 to each side at
            // i = 0, and 1 at i = 10.
            const int half = (length * length - i * i) / (length * 3) + 1;
            for (int k = -half; k <= half; k++) put(x + i, y + k + lean * i / 2, kLeaf, level + (k < 0 ? 0.9 : -0.4));
        }
    }
};

}  // namespace

void paint_garden(Pack& pack) { Garden(pack.garden).paint(); }
