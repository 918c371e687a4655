/*
 * Draws the pictures of the sample game into a Pack: a sheet of 256 by 256 texels, the colour rows
 * it is shown with, the save's icon and the garden. The sheet is drawn with one byte per texel,
 * which holds a colour number from 0 to 15, and is packed to four bits at the end. Letters, logo,
 * glow and lantern are computed or enlarged, while moth, ember and crown come from character
 * pictures. Colour numbers and colour rows belong together, so a change to one usually needs a
 * change to the other.
 */
#include "sample/disc/painter.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace {

// --- Colours -----------------------------------------------------------------------------------------
struct Colour {
    double r, g, b;  // 0 to 255
};
// The highest byte must be 0, as red takes whatever lies above bit 15.
Colour hex(unsigned rgb) { return {double(rgb >> 16), double(rgb >> 8 & 255), double(rgb & 255)}; }
// A `part` of 0 gives `a`, and 1 gives `b`.
Colour mix(Colour a, Colour b, double part) {
    return {a.r + (b.r - a.r) * part, a.g + (b.g - a.g) * part, a.b + (b.b - a.b) * part};
}
// The highest bit keeps black from being transparent, and lets the texel blend where that is asked for.
std::uint16_t pixel(Colour c) {
    // Eight bits become five: 255 / 8 is 31.9 and is cut to 31.
    const auto five = [](double v) { return unsigned(std::clamp(v / 8, 0.0, 31.0)); };
    // Red is lowest and blue highest: 0xFFB438 has the parts 31, 22 and 7 and becomes 0x9EDF.
    return std::uint16_t(0x8000 | five(c.b) << 10 | five(c.g) << 5 | five(c.r));
}

// --- The sheet -----------------------------------------------------------------------------------------
using Art = std::vector<std::string_view>;

// The first string of a block names its letters, and the seven below are their rows. A letter
// takes six columns, five for itself and a space, so the order of the names must match the
// pictures.
const Art kLetterArt[] = {
    {"ABCDEFGHIJKLM",
     ".###. ####. .#### ####. ##### ##### .#### #...# .###. ..### #...# #.... #...#",
     "#...# #...# #.... #...# #.... #.... #.... #...# ..#.. ...#. #..#. #.... ##.##",
     "#...# #...# #.... #...# #.... #.... #.... #...# ..#.. ...#. #.#.. #.... #.#.#",
     "##### ####. #.... #...# ####. ####. #.### ##### ..#.. ...#. ##... #.... #.#.#",
     "#...# #...# #.... #...# #.... #.... #...# #...# ..#.. ...#. #.#.. #.... #...#",
     "#...# #...# #.... #...# #.... #.... #...# #...# ..#.. #..#. #..#. #.... #...#",
     "#...# ####. .#### ####. ##### #.... .#### #...# .###. .##.. #...# ##### #...#"},
    {"NOPQRSTUVWXYZ",
     "#...# .###. ####. .###. ####. .#### ##### #...# #...# #...# #...# #...# #####",
     "##..# #...# #...# #...# #...# #.... ..#.. #...# #...# #...# #...# #...# ....#",
     "#.#.# #...# #...# #...# #...# #.... ..#.. #...# #...# #...# .#.#. .#.#. ...#.",
     "#..## #...# ####. #...# ####. .###. ..#.. #...# #...# #.#.# ..#.. ..#.. ..#..",
     "#...# #...# #.... #.#.# #.#.. ....# ..#.. #...# #...# #.#.# .#.#. ..#.. .#...",
     "#...# #...# #.... #..#. #..#. ....# ..#.. #...# .#.#. ##.## #...# ..#.. #....",
     "#...# .###. #.... .##.# #...# ####. ..#.. .###. ..#.. #...# #...# ..#.. #####"},
    {"0123456789.:!",
     ".###. ..#.. .###. ####. #...# ##### .###. ##### .###. .###. ..... ..... ..#..",
     "#...# .##.. #...# ....# #...# #.... #.... ....# #...# #...# ..... ..#.. ..#..",
     "#..## ..#.. ....# ....# #...# ####. #.... ...#. #...# #...# ..... ..... ..#..",
     "#.#.# ..#.. ..##. .###. ##### ....# ####. ..#.. .###. .#### ..... ..... ..#..",
     "##..# ..#.. .#... ....# ....# ....# #...# ..#.. #...# ....# ..... ..... ..#..",
     "#...# ..#.. #.... ....# ....# #...# #...# ..#.. #...# ....# ..... ..#.. .....",
     ".###. .###. ##### ####. ....# .###. .###. ..#.. .###. .###. ..#.. ..... ..#.."}};

// A right wing; the left one is its mirror image.
const Art kWingArt = {
    ".........ooooo..",  //
    "......oooabbbbo.",  //
    "....ooaabbbbbabo",  //
    "...oaaabbbaaaabo",  //
    "..oaaabbaaeeeaao",  //
    ".oaacaabaeewweao",  //
    "oaacaaabaeewweao",  //
    "oacaaaabaaeeeao.",  //
    "oaccaaaabaaaaao.",  //
    "oaacccaaaabbao..",  //
    "oaaaaacccaaao...",  //
    "oaabbaaaaccoo...",  //
    "oabbbaaaaao.....",  //
    ".oabaeeaabao....",  //
    ".oaaewweaabo....",  //
    "..oaaeeaabbo....",  //
    "..oaaaaabbo.....",  //
    "...ooaabbo......",  //
    ".....oooo.......",  //
    "................"};
// As many rows as the wing, so that both can be read with the same row numbers.
const Art kBodyArt = {
    "o......o", ".o....o.", ".o....o.", "..o..o..", "..offo..", ".offffo.", ".owffwo.", ".offffo.", ".oggggo.", ".offffo.",
    ".oggggo.", ".offffo.", "..oggo..", "..offo..", "..oggo..", "..offo..", "...oo...", "........", "........", "........"};
// Ember and crown use just the signs o, a, b and e, which are the numbers 1, 2, 3 and 5 that
// mix_colours fills in the row kThings.
const Art kEmberArt = {"...aa...", "..abba..", ".abeeba.", ".beeeeb.", ".beeeeb.", ".abeeba.", "..abba..", "...aa..."};
const Art kCrownArt = {"o...o...o", "oo.obo.oo", "obobbbobo", "obbbebbbo", "obabbbabo", "oaaaaaaao", "ooooooooo", "........."};
constexpr std::string_view kSigns = ".oabcewfg";  // a sign's place is its colour's number

class Sheet {
public:
    std::uint8_t texels[256][256] = {};

    // Copies a character picture to its place. The size must match the piece exactly, and a
    // picture that is a row or column off stops the tool with an exception. Its characters must be
    // among kSigns, because a number above 15 would not fit the four bits that pack gives a texel.
    void draw(const Art& art, Piece piece) {
        if (art.size() != piece.height) throw std::runtime_error("a picture has the wrong height");
        for (int y = 0; y < piece.height; y++) {
            if (art[y].size() != piece.width) throw std::runtime_error("a picture has a row of the wrong width: " + std::string(art[y]));
            for (int x = 0; x < piece.width; x++) texels[piece.v + y][piece.u + x] = std::uint8_t(kSigns.find(art[y][x]));
        }
    }
    // Colour 1 around everything that touches `piece`'s empty texels.
    void outline(Piece piece, int reach) {
        // Tests look at the sheet as it was, or the new rim would itself get a rim and grow across
        // the piece.
        const Sheet before = *this;
        for (int y = piece.v; y < piece.v + piece.height; y++)
            for (int x = piece.u; x < piece.u + piece.width; x++)
                for (int dy = -reach; dy <= reach; dy++)
                    for (int dx = -reach; dx <= reach; dx++) {
                        const int nx = x + dx, ny = y + dy;
                        const bool inside = nx >= piece.u && nx < piece.u + piece.width && ny >= piece.v && ny < piece.v + piece.height;
                        // Distance is counted along rows and columns, so a reach of 1 means the
                        // four direct neighbours. Texels of other pieces do not count, though they
                        // may lie right beside this one.
                        if (inside && std::abs(dx) + std::abs(dy) <= reach && !before.texels[y][x] && before.texels[ny][nx]) texels[y][x] = 1;
                    }
    }
    // Four texels go into a word, the leftmost in the lowest bits: 1, 2, 3, 4 become 0x4321. The
    // words are combined with OR, so `out` must be zero beforehand.
    void pack(std::uint16_t (&out)[256][64]) const {
        for (int y = 0; y < 256; y++)
            for (int x = 0; x < 256; x++) out[y][x / 4] |= std::uint16_t(texels[y][x] << x % 4 * 4);
    }
};

using Bitmap = std::vector<std::vector<bool>>;

// Gives 9 rows of 7, or an empty bitmap for a sign without a picture, such as the space.
Bitmap letter(char sign) {
    for (const Art& block : kLetterArt) {
        const std::size_t place = block[0].find(sign);
        if (place == std::string_view::npos) continue;
        Bitmap bits(9, std::vector<bool>(7));  // with a free border
        for (int y = 0; y < 7; y++)
            for (int x = 0; x < 5; x++) bits[y + 1][x + 1] = block[y + 1][place * 6 + x] == '#';
        return bits;
    }
    return {};
}

// Twice the size, with corners cut where two neighbours agree.
Bitmap doubled(const Bitmap& bits) {
    const int height = int(bits.size()), width = int(bits[0].size());
    // Beyond the edge counts as empty.
    const auto at = [&](int x, int y) { return x >= 0 && y >= 0 && x < width && y < height && bits[y][x]; };
    Bitmap result(height * 2, std::vector<bool>(width * 2));
    for (int y = 0; y < height * 2; y++)
        for (int x = 0; x < width * 2; x++) {
            const int dx = x % 2 ? 1 : -1, dy = y % 2 ? 1 : -1, cx = x / 2, cy = y / 2;
            const bool side = at(cx + dx, cy), end = at(cx, cy + dy);
            const bool round = side == end && side != at(cx - dx, cy) && end != at(cx, cy - dy);
            result[y][x] = round ? side : at(cx, cy);
        }
    return result;
}

void draw_letters(Sheet& sheet) {
    // Cells follow the character codes from the space on, 16 to a row, so 'A', 33 places after it,
    // is in column 1 of the third row.
    for (char sign = ' '; sign <= 'Z'; sign++) {
        const Bitmap bits = letter(sign);
        const Piece cell = {std::uint8_t((sign - ' ') % 16 * kFont.width), std::uint8_t(kFont.v + (sign - ' ') / 16 * kFont.height),
                            kFont.width, kFont.height};
        // An empty bitmap leaves its cell blank. The nine rows get the colours 2, 3 and 4 from top
        // to bottom, three rows each, and the rim gets 1.
        for (std::size_t y = 0; y < bits.size(); y++)
            for (std::size_t x = 0; x < bits[y].size(); x++)
                if (bits[y][x]) sheet.texels[cell.v + y][cell.u + x] = std::uint8_t(2 + y / 3);
        sheet.outline(cell, 1);
    }
}

// Gold from above, a dark rim, and a light edge where the moon would touch it.
void draw_logo(Sheet& sheet) {
    // Leaves room for the rim of two texels, which outline does not draw outside the piece.
    int left = kLogo.u + 2;
    for (char sign : std::string_view("MOTHLAMP")) {
        // Doubled twice, 7 by 9 becomes 28 by 36, with a free border of 4.
        const Bitmap bits = doubled(doubled(letter(sign)));
        for (int y = 0; y < 36; y++)
            for (int x = 0; x < 28; x++)
                if (bits[y][x]) sheet.texels[kLogo.v + y][left + x - 2] = std::uint8_t(y && bits[y - 1][x] ? 2 + (y - 4) * 12 / 28 : 14);
        // Less than the width of 28: the free borders overlap, and 4 empty texels remain between
        // neighbouring letters.
        left += 24;
    }
    sheet.outline(kLogo, 2);
}

constexpr int kPattern[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};  // a level between two colours becomes both

void draw_glow(Sheet& sheet) {
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++) {
            // The middle of 64 texels lies between two of them, hence 31.5. `near` is 1 in the
            // middle and 0 from a distance of 32 on.
            const double away = std::sqrt((x - 31.5) * (x - 31.5) + (y - 31.5) * (y - 31.5)) / 32, near = std::max(0.0, 1 - away);
            // Squared, the light falls off quickly at first and then gently. The middle reaches
            // about 14.4, and with at most 15/16 from the pattern it still fits four bits.
            sheet.texels[kGlow.v + y][kGlow.u + x] = std::uint8_t(near * near * 15 + kPattern[y & 3][x & 3] / 16.0);
        }
}

void draw_lantern(Sheet& sheet) {
    for (int y = 0; y <= 32; y++)  // its frame goes on for a texel, so that a turned face has no holes at its edge
        for (int x = 0; x <= 32; x++) {
            // `edge` counts texels from the rim and is negative in the additional row and column,
            // which so become rim too. `bar` is the distance to the nearest of the four lattice
            // lines at 10 and 21.
            const int edge = std::min({x, y, 31 - x, 31 - y}), bar = std::min({std::abs(x - 10), std::abs(x - 21), std::abs(y - 10), std::abs(y - 21)});
            const double away = std::sqrt((x - 15.5) * (x - 15.5) + (y - 15.5) * (y - 15.5));
            // The paper is 15 in the middle and gets darker by one for each 2.2 texels.
            const int paper = 15 - int(away / 2.2);
            // From outside in: a dark line of 1, two texels of 3, one of 2, then the paper. With
            // the bars 3 darker than the paper around them, the inner part stays between 7 and 15,
            // inside the paper's range of 4 to 15 in mix_colours.
            sheet.texels[kLantern.v + y][kLantern.u + x] = std::uint8_t(edge < 1 ? 1 : edge < 3 ? 3 : edge < 4 ? 2 : bar == 0 ? paper - 3 : paper);
        }
}

// Fills the colour rows. Number 0 is left alone in each of them, as it stands for an empty texel.
// The ranges have to match the numbers that the drawing functions above put into the sheet.
void mix_colours(Pack& pack) {
    const auto ramp = [&](int row, int from, int to, Colour a, Colour b) {
        // Both ends are included: from 2 to 7, number 4 is two fifths of the way. A range of one
        // colour takes `a` and avoids dividing by 0.
        for (int i = from; i <= to; i++) pack.colours[row][i] = pixel(mix(a, b, to == from ? 0 : double(i - from) / (to - from)));
    };
    ramp(kLetters, 1, 1, hex(0x0C0A1E), {});
    ramp(kLetters, 2, 4, hex(0x808080), hex(0x686478));  // drawn at up to twice their light
    ramp(kLogoGold, 1, 1, hex(0x2A0E30), {});
    ramp(kLogoGold, 2, 7, hex(0xFFF3A0), hex(0xFFB438));
    ramp(kLogoGold, 8, 13, hex(0xF89028), hex(0xC83848));
    ramp(kLogoGold, 14, 14, hex(0xFFFFFF), {});
    ramp(kLight, 1, 15, hex(0x080808), hex(0xFFFFFF));
    ramp(kPaper, 1, 3, hex(0x30160E), hex(0x7A4426));
    ramp(kPaper, 4, 15, hex(0xB05828), hex(0xFFF4C0));
    // Black throughout, yet opaque through pixel's highest bit, so a shape becomes its own
    // silhouette.
    ramp(kShadow, 1, 15, {}, {});
    ramp(kThings, 1, 1, hex(0x301020), {});
    ramp(kThings, 2, 3, hex(0xF08020), hex(0xFFD850));
    ramp(kThings, 5, 5, hex(0xFFFFE8), {});

    constexpr unsigned kMoths[kPlayers] = {0xFFB830, 0x48A8FF, 0xFF5C80, 0x78D848, 0xB070FF, 0xD8E0F0};
    // One row per player, one after the other from kMoth on, made from a single base colour.
    for (int i = 0; i < kPlayers; i++) {
        const Colour base = hex(kMoths[i]), night = hex(0x180C2C);
        // In the order of kSigns: rim, wing, light and dark markings, ring and middle of the eye
        // spots, then the two colours of the body. The loop below skips the first.
        const Colour colours[] = {{}, mix(base, night, 0.8), base, mix(base, hex(0xFFFFFF), 0.5), mix(base, night, 0.4), mix(base, night, 0.65),
                                  hex(0xFFFFF0), hex(0xF0DCC0), mix(base, hex(0x604838), 0.6)};
        for (int k = 1; k < 9; k++) pack.colours[kMoth + i][k] = pixel(colours[k]);
    }
}

// The picture of the save on the card screen: half a moth, and its mirror image.
void draw_icon(Pack& pack) {
    std::copy_n(pack.colours[kMoth], 16, pack.icon_colours);
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++) {
            // Counts 7 to 0 and then 0 to 7, which makes the mirror image.
            const int from_middle = x < 8 ? 7 - x : x - 8;
            // The two middle columns show the body. Elsewhere two columns of the wing are one
            // step, and its rows are squeezed so that y = 15 reads row 17.
            const char sign = from_middle ? kWingArt[y * 19 / 16][from_middle * 2] : kBodyArt[y][3];
            // Two texels to a byte, the left one in the lower half. With OR, the icon must be zero
            // before.
            pack.icon[y][x / 2] |= std::uint8_t(kSigns.find(sign) << x % 2 * 4);
        }
}

// --- The garden at night --------------------------------------------------------------------------------------
// Everything in it is a material with a row of colours from dark to light, and the lantern in the middle says which.
using Material = std::vector<unsigned>;
const Material kGrass = {0x080A1E, 0x0B1230, 0x0E1C3C, 0x112A46, 0x16394A, 0x1C4A48, 0x285E44, 0x3E7444, 0x648A44, 0x94A24A, 0xC4B65A};
const Material kLeaf = {0x04061A, 0x060C26, 0x081530, 0x0A203A, 0x0F2E40, 0x163E42, 0x1E5040, 0x2E643C, 0x4A7A3C, 0x749044, 0xA0A450};
const Material kStone = {0x0C0C24, 0x141638, 0x1E224A, 0x2A305A, 0x3C4066, 0x54526E, 0x726874, 0x92807A, 0xB29C80, 0xD2BA8A, 0xF0DCA0};
const Material kWater = {0x060A28, 0x08123A, 0x0A1C4E, 0x0E2A64, 0x143C7C, 0x1E5494, 0x3470AC, 0x5892C0, 0x88B4D4, 0xC0DCEC, 0xF4FCFF};
const Material kPetal = {0x201038, 0x341850, 0x502468, 0x70347C, 0x904888, 0xB06094, 0xD07CA0, 0xE89CB0, 0xF8BCC4, 0xFFD8DC, 0xFFF0F0};

class Garden {
public:
    explicit Garden(std::uint16_t (&out)[kScreenHeight][kScreenWidth]) : out_(out) {}

    // Grass covers the whole picture first, and the rest is laid over it in this order, with the
    // hedge in front of everything. The clouds are centred on 0, so they vary the light without
    // raising it.
    void paint() {
        for (int y = 0; y < kScreenHeight; y++)
            for (int x = 0; x < kScreenWidth; x++) put(x, y, kGrass, light(x, y) + 2.4 * (cloud(x, y, 38) - 0.5) + 1.4 * (cloud(x, y, 11) - 0.5));
        pond(262, 58, 40, 20);
        pond(50, 172, 30, 15);
        terrace();
        for (int i = 0; i < 420; i++) tuft(random(kScreenWidth), random(kScreenHeight));
        for (int i = 0; i < 70; i++) flower(random(kScreenWidth), random(kScreenHeight));
        for (int i = 0; i < 260; i++) hedge_leaf();
    }

private:
    std::uint16_t (&out_)[kScreenHeight][kScreenWidth];
    // All the random places come from this one sequence, so another number of tufts would move the
    // flowers and the hedge as well.
    std::uint32_t seed_ = 7;

    int random(int limit) {
        seed_ = seed_ * 1664525 + 1013904223;
        // Drops the eight lowest bits, which repeat soonest. `limit` must be above 0.
        return int((seed_ >> 8) % unsigned(limit));
    }

    static double light(double x, double y) {
        // The moon's part falls from 3 in the top left corner to 1.6 in the bottom right one.
        const double dx = (x - 160) / 62, dy = (y - 122) / 48, moon = 1.6 + (320 - x + 240 - y) / 400;
        // The lantern adds 6.6 at its own place and half of that 62 pixels to the side or 48 above
        // or below.
        return moon + 6.6 / (1 + dx * dx + dy * dy);
    }
    // Smooth noise from 0 to 1: values on a grid, and gentle slopes between them.
    static double cloud(double x, double y, double size) {
        const auto value = [](int gx, int gy) {
            std::uint32_t h = std::uint32_t(gx * 374761393 + gy * 668265263);
            h = (h ^ h >> 13) * 1274126177;
            return double((h ^ h >> 16) & 0xFFFF) / 65535;
        };
        // Meant for coordinates from 0 up, as int() rounds towards zero.
        const int gx = int(x / size), gy = int(y / size);
        const auto ease = [](double t) { return t * t * (3 - 2 * t); };
        // Easing makes the slope 0 at the grid points, so no lines show there.
        const double tx = ease(x / size - gx), ty = ease(y / size - gy);
        const double above = value(gx, gy) + (value(gx + 1, gy) - value(gx, gy)) * tx;
        const double below = value(gx, gy + 1) + (value(gx + 1, gy + 1) - value(gx, gy + 1)) * tx;
        return above + (below - above) * ty;
    }

    void put(int x, int y, const Material& material, double level) {
        // Leaves at the edge reach outside the picture, so clipping happens here for every shape.
        if (x < 0 || y < 0 || x >= kScreenWidth || y >= kScreenHeight) return;
        // A level of 5.25 gives step 6 where the pattern is 12 or more, four pixels in sixteen,
        // and step 5 elsewhere. Levels beyond the row's ends take its first or last colour.
        const int step = int(std::floor(level + kPattern[y & 3][x & 3] / 16.0));
        out_[y][x] = pixel(hex(material[std::size_t(std::clamp(step, 0, int(material.size()) - 1))]));
    }

    void pond(int cx, int cy, int width, int height) {
        for (int y = -height - 3; y <= height + 3; y++)
            for (int x = -width - 4; x <= width + 4; x++) {
                const double wobble = 0.16 * (cloud(x + cx, y + cy, 9) - 0.5);
                // An ellipse whose shore is at 1, shifted by the noise by up to 0.16 either way.
                const double away = double(x * x) / (width * width) + double(y * y) / (height * height) + wobble * 2;
                // x counts a fifth, so the ripples lie flat across the water.
                const double ripple = cloud((x + cx) / 5.0, y + cy, 3.2) * 2.2;
                // The water takes half the light around it and is lightest in the middle of the
                // pond.
                if (away < 1) put(cx + x, cy + y, kWater, light(cx + x, cy + y) * 0.5 + ripple + (1 - away) * 1.2 - 0.4);
                else if (away < 1.22) put(cx + x, cy + y, kStone, light(cx + x, cy + y) + (y < 0 ? -0.9 : 0.6));
            }
        disc(cx - width / 3, cy - 3, 5, 3, kWater, 8.5);  // the moon
        for (int i = 0; i < 4; i++) disc(cx + random(width) - width / 4, cy + random(height) - height / 4, 4, 2, kLeaf, 6.5);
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
                // The factor 1.3 flattens the circles, and the noise makes them uneven by up to
                // 1.5.
                const double dx = x - 160, dy = (y - 122) * 1.3, away = std::sqrt(dx * dx + dy * dy) + 3 * (cloud(x, y, 7) - 0.5);
                if (away > 48) continue;
                const int ring = int(away / 16);
                // The whole part of `turn` numbers the stone, and its fraction says how far across
                // it the pixel lies. `gap` is the way to the nearer side, as a part of the stone.
                const double turn = around(dx, dy) * (ring * 6 + 3) + ring * 0.4, gap = std::min(turn - std::floor(turn), std::ceil(turn) - turn);
                // Distance in pixels to the nearest joint, be it beside the stone or between two
                // rings; 6.283 * away / count is the length of one stone.
                const double joint = std::min({gap * away * 6.283 / (ring * 6 + 3), away - ring * 16, ring * 16 + 16 - away});
                // Depends on the stone's number and its ring, so that the whole stone is lighter
                // or darker than its neighbours.
                const double own = cloud(std::floor(turn) * 7 + 50, ring * 9 + 5, 1.9) * 1.6;
                // Below 1.1 is a joint with leaves, and up to 2.2 the stone's darker edge. A joint
                // is below both limits, so it loses 2.5 and 0.8, together 3.3.
                put(x, y, joint < 1.1 ? kLeaf : kStone, light(x, y) - (joint < 1.1 ? 2.5 : 2.2) + own + (joint < 2.2 ? -0.8 : 0));
            }
    }
    // The direction as part of a turn, near enough.
    static double around(double x, double y) {
        const double sum = std::abs(x) + std::abs(y);
        // The exact middle has no direction, and dividing would give no number.
        if (sum == 0) return 0;
        const double part = x / sum;
        // Runs from 0 at the right through 0.25 at the top and 0.5 at the left to 1 at the right
        // again.
        return y < 0 ? 0.25 * (1 - part) : 0.75 + 0.25 * part;
    }

    bool on_stone(int x, int y) const {
        // Repeats the places of the terrace and the ponds with some margin, so these numbers must
        // follow when those are moved.
        const double dx = (x - 160) / 54.0, dy = (y - 122) / 42.0, px = (x - 262) / 50.0, py = (y - 58) / 27.0;
        const double qx = (x - 50) / 39.0, qy = (y - 172) / 21.0;
        return dx * dx + dy * dy < 1 || px * px + py * py < 1 || qx * qx + qy * qy < 1;
    }
    void tuft(int x, int y) {
        if (on_stone(x, y)) return;
        const double level = light(x, y) + 0.4;
        for (int blade = -2; blade <= 2; blade++)
            for (int up = 0; up < 4 - std::abs(blade); up++) put(x + blade + (up > 1 ? (blade > 0) - (blade < 0) : 0), y - up, kGrass, level + up * 0.6 - 0.6);
    }
    void flower(int x, int y) {
        // Leaves before the colour is drawn, so what this test says also shifts the random numbers
        // of later flowers.
        if (on_stone(x, y)) return;
        const double level = light(x, y) + 2.2;
        const Material& material = random(3) ? kPetal : kWater;
        for (int i = 1; i < 4; i++) put(x, y + i, kLeaf, level - 1);
        put(x - 1, y, material, level);
        put(x + 1, y, material, level);
        put(x, y - 1, material, level + 1);
        put(x, y + 1, material, level - 1);
        // The light middle goes on last, and the petals before it hide the top of the stem.
        put(x, y, kStone, level + 3);
    }
    // Dark leaves around the edge of the picture, as if one looked through a hedge.
    void hedge_leaf() {
        const int side = random(4), along = random(1000);
        const int depth = random(13) - 4;
        // Sides 0 and 1 are top and bottom, 2 and 3 left and right. `along` is in thousandths of
        // the edge, and `depth` goes from 4 pixels outside to 8 inside.
        const int x = side < 2 ? along * kScreenWidth / 1000 : side == 2 ? depth : kScreenWidth - depth;
        const int y = side >= 2 ? along * kScreenHeight / 1000 : side == 0 ? depth : kScreenHeight - depth;
        const int length = 5 + random(6), lean = random(2) ? 1 : -1;
        const double level = 0.6 + light(x, y) * 0.45 + random(10) * 0.1;
        for (int i = -length; i <= length; i++) {
            // A pointed oval: a leaf of length 6 is 3 to each side in the middle and 1 at the
            // tips.
            const int half = (length * length - i * i) / (length * 3) + 1;
            // The leaf slopes by one pixel in two, up or down. Its upper half is lighter, with a
            // middle line in between.
            for (int k = -half; k <= half; k++) put(x + i, y + k + lean * i / 2, kLeaf, level + (k < 0 ? 0.9 : k == 0 ? 0.2 : -0.5));
        }
    }
};

}  // namespace

// Expects a zeroed Pack, since sheet and icon are combined into it with OR.
void paint(Pack& pack) {
    Sheet sheet;
    draw_letters(sheet);
    draw_logo(sheet);
    draw_glow(sheet);
    draw_lantern(sheet);
    sheet.draw(kWingArt, kWing);
    sheet.draw(kBodyArt, kBody);
    sheet.draw(kEmberArt, kEmber);
    sheet.draw(kCrownArt, kCrown);
    // Comes after the last drawing into the sheet; later changes would not reach the Pack.
    sheet.pack(pack.sheet);
    mix_colours(pack);
    draw_icon(pack);
    Garden(pack.garden).paint();
}
