// The sheet of small pictures, and their colours.
#include "sample/disc/artwork.h"
#include "sample/disc/colours.h"
#include "sample/disc/painter.h"

#include <cmath>
#include <stdexcept>
#include <string>

namespace {

// Draws the small pictures into one sheet of colour numbers, partly by rule and partly from text
// art, then packs them for the game. paint_sheet runs it all: the draw functions fill their pieces
// through Sheet::at, pack squeezes the texels to four bits, and mix_colours fills the rows that
// the numbers point into. draw_icon comes after mix_colours because it copies a finished moth row.
// The numbers used while drawing must agree with the ranges in mix_colours; 0 marks an empty
// texel.
class Sheet {
public:
    std::uint8_t texels[256][256] = {};

    void draw(const Art& art, Piece piece) {
        // The loops below run to the piece's size, so art with fewer rows would be read past its
        // end.
        if (art.size() != piece.height) throw std::runtime_error("a picture has the wrong height");
        for (int y = 0; y < piece.height; y++) {
            const std::string row(art[y]);
            if (row.size() != piece.width) throw std::runtime_error("a picture's row has the wrong width: " + row);
            for (int x = 0; x < piece.width; x++) at(piece, x, y) = std::uint8_t(kSigns.find(row[x]));
        }
    }
    // Nothing holds x and y inside the piece; draw_lantern relies on this to write one texel
    // beyond its own.
    std::uint8_t& at(Piece piece, int x, int y) { return texels[piece.v + y][piece.u + x]; }

    // Draws a rim around what the piece shows.
    void outline(Piece piece, int reach, std::uint8_t colour = 1) {
        // Looks are taken from a copy, or the new rim would count as shown and grow further rims.
        Sheet before = *this;
        const auto shown = [&](int x, int y) {
            return x >= 0 && y >= 0 && x < piece.width && y < piece.height && before.at(piece, x, y);
        };
        const auto near = [&](int x, int y) {
            // The reach is a diamond: with 2, the rows above and below look one texel to each
            // side, and the rows two away only straight up or down.
            for (int dy = -reach; dy <= reach; dy++)
                for (int dx = std::abs(dy) - reach; dx <= reach - std::abs(dy); dx++)
                    if (shown(x + dx, y + dy)) return true;
            return false;
        };
        for (int y = 0; y < piece.height; y++)
            for (int x = 0; x < piece.width; x++)
                if (!shown(x, y) && near(x, y)) at(piece, x, y) = colour;
    }
    // Four texels share a word, the leftmost in the lowest bits: x = 5 goes to word 1, shifted by
    // 4. Bits are only added, so out must start as zeros and texels must stay below 16.
    void pack(std::uint16_t (&out)[256][64]) const {
        for (int y = 0; y < 256; y++)
            for (int x = 0; x < 256; x++) out[y][x / 4] |= std::uint16_t(texels[y][x] << x % 4 * 4);
    }
};

using Bitmap = std::vector<std::vector<bool>>;

// The top row of a block names its signs, and each takes six columns: the sign at place 2 is read
// from columns 12 to 16. A sign in no block gives an empty bitmap, which doubled cannot take.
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
    const auto at = [&](int x, int y) { return x >= 0 && y >= 0 && x < width && y < height && bits[y][x]; };
    Bitmap result(height * 2, std::vector<bool>(width * 2));
    for (int y = 0; y < height * 2; y++)
        for (int x = 0; x < width * 2; x++) {
            const int dx = x % 2 ? 1 : -1, dy = y % 2 ? 1 : -1, cx = x / 2, cy = y / 2;
            const bool side = at(cx + dx, cy), end = at(cx, cy + dy);
            // Each texel becomes four. The upper left one looks left and up: if these agree, and
            // differ from right and down, it takes their value instead of its own.
            const bool round = side == end && side != at(cx - dx, cy) && end != at(cx, cy - dy);
            result[y][x] = round ? side : at(cx, cy);
        }
    return result;
}

void draw_letters(Sheet& sheet) {
    for (char sign = ' '; sign <= 'Z'; sign++) {
        const Bitmap bits = letter(sign);
        const int place = sign - ' ';
        // 'A' is place 33, so column 1 of row 2, at u = 8 and v = 60.
        const Piece cell = {std::uint8_t(place % 16 * kFont.width), std::uint8_t(kFont.v + place / 16 * kFont.height),
                            kFont.width, kFont.height};
        for (std::size_t y = 0; y < bits.size(); y++)
            for (std::size_t x = 0; x < bits[y].size(); x++)
                if (bits[y][x]) sheet.at(cell, int(x), int(y)) = std::uint8_t(1 + y / 3);
        sheet.outline(cell, 1, 8);  // smooth letters keep a gradient of colours 1 to 7
    }
}

// Gold from above, a dark rim, and a light edge where the moon would touch it.
void draw_logo(Sheet& sheet) {
    int left = 0;
    for (char sign : std::string_view("MOTHLAMP")) {
        const Bitmap bits = doubled(doubled(letter(sign)));
        // The free border has grown to four texels, so no set bit lies in row 0 and y - 1 stays
        // valid. Rows 4 to 31 run through colours 2 to 13; a texel with nothing above it gets 14.
        for (int y = 0; y < 36; y++)
            for (int x = 0; x < 28; x++)
                if (bits[y][x])
                    sheet.at(kLogo, left + x, y) = std::uint8_t(bits[y - 1][x] ? 2 + (y - 4) * 12 / 28 : 14);
        // Letters are 28 wide but step by 24, so their empty borders overlap. The last ends at
        // 196, within the logo's 200.
        left += 24;
    }
    sheet.outline(kLogo, 2);
}

double distance(double x, double y) { return std::sqrt(x * x + y * y); }

void draw_glow(Sheet& sheet) {
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++) {
            // 1 at the middle, falling to 0 at 32 texels; squaring it makes the light fade faster
            // near the middle than at the rim.
            const double near = std::max(0.0, 1 - distance(x - 31.5, y - 31.5) / 32);
            sheet.at(kGlow, x, y) = std::uint8_t(near * near * 15 + kPattern[y & 3][x & 3] / 16.0);
        }
}

void draw_lantern(Sheet& sheet) {
    for (int y = 0; y <= 32; y++)  // its frame goes on for a texel, so that a turned face has no holes at its edge
        for (int x = 0; x <= 32; x++) {
            constexpr std::uint8_t kFrame[4] = {1, 3, 3, 2};
            // At 32 the distance to the edge is -1, raised to 0 so that the extra texel repeats
            // the outermost frame colour.
            const int edge = std::max(0, std::min({x, y, 31 - x, 31 - y}));
            const bool bar = x == 10 || x == 21 || y == 10 || y == 21;
            // Inside the frame this gives 15 at the middle and 7 at the least, on a bar by the
            // frame, so it stays within the paper's colours 4 to 15.
            const int paper = 15 - int(distance(x - 15.5, y - 15.5) / 2.2) - (bar ? 3 : 0);
            sheet.at(kLantern, x, y) = edge < 4 ? kFrame[edge] : std::uint8_t(paper);
        }
}

void mix_colours(Pack& pack) {
    // Both ends are included. The max keeps a ramp of one colour from dividing 0 by 0.
    const auto ramp = [&](int row, int from, int to, Colour a, Colour b) {
        for (int i = from; i <= to; i++)
            pack.colours[row][i] = pixel(mix(a, b, double(i - from) / std::max(1, to - from)));
    };
    ramp(kLetters, 1, 3, hex(0x808080), hex(0x686478));  // drawn at up to twice their light
    ramp(kLetters, 8, 8, hex(0x0C0A1E), {});
    ramp(kLogoGold, 1, 1, hex(0x2A0E30), {});
    ramp(kLogoGold, 2, 7, hex(0xFFF3A0), hex(0xFFB438));
    ramp(kLogoGold, 8, 13, hex(0xF89028), hex(0xC83848));
    ramp(kLogoGold, 14, 14, hex(0xFFFFFF), {});
    ramp(kLight, 1, 15, hex(0x080808), hex(0xFFFFFF));
    ramp(kPaper, 1, 3, hex(0x30160E), hex(0x7A4426));
    ramp(kPaper, 4, 15, hex(0xB05828), hex(0xFFF4C0));
    ramp(kShadow, 1, 15, {}, {});
    ramp(kThings, 1, 1, hex(0x301020), {});
    ramp(kThings, 2, 3, hex(0xF08020), hex(0xFFD850));
    ramp(kThings, 5, 5, hex(0xFFFFE8), {});

    constexpr unsigned kMoths[kPlayers] = {0xFFB830, 0x48A8FF, 0xFF5C80, 0x78D848, 0xB070FF, 0xD8E0F0};
    for (int i = 0; i < kPlayers; i++) {
        const Colour base = hex(kMoths[i]), night = hex(0x180C2C);
        const Colour outline = mix(base, night, 0.8), light = mix(base, hex(0xFFFFFF), 0.5),
                     vein = mix(base, night, 0.4);
        const Colour ring = mix(base, night, 0.65), spot = hex(0xFFFFF0), fur = hex(0xF0DCC0),
                     band = mix(base, hex(0x604838), 0.6);
        int place = 0;
        // The order of this list sets colours 1 to 8, which the moth art picks by a sign's
        // position in kSigns.
        for (Colour colour : {outline, base, light, vein, ring, spot, fur, band})
            pack.colours[kMoth + i][++place] = pixel(colour);
    }
}

// The picture of the save on the card screen: half a moth, and its mirror image.
void draw_icon(Pack& pack) {
    std::copy_n(pack.colours[kMoth], 16, pack.icon_colours);
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++) {
            // Columns 7 and 8 both give 0 and take the body; outwards, every second wing column is
            // used, up to 14.
            const int from_middle = x < 8 ? 7 - x : x - 8;
            const char sign = from_middle ? kWingArt[y * 19 / 16][from_middle * 2] : kBodyArt[y][3];
            // Two texels share a byte, the left one in the low half.
            pack.icon[y][x / 2] |= std::uint8_t(kSigns.find(sign) << x % 2 * 4);
        }
}

}  // namespace

void paint_sheet(Pack& pack) {
    Sheet sheet;
    draw_letters(sheet);
    draw_logo(sheet);
    draw_glow(sheet);
    draw_lantern(sheet);
    sheet.draw(kWingArt, kWing);
    sheet.draw(kBodyArt, kBody);
    sheet.draw(kEmberArt, kEmber);
    sheet.draw(kCrownArt, kCrown);
    sheet.pack(pack.sheet);
    mix_colours(pack);
    draw_icon(pack);
}
