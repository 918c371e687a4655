#include "launcher/settings/hud_preview.h"

#include <algorithm>
#include <span>

namespace {

constexpr int kWidth = 480, kHeight = 270;  // each pixel twice as wide and high in the picture

constexpr u32 rgb(int red, int green, int blue) { return 0xFF000000 | u32(blue) << 16 | u32(green) << 8 | u32(red); }
constexpr u32 kOutlineColour = rgb(24, 20, 32), kDigitColour = rgb(250, 246, 232);

// A letter of a row is a colour of the palette, a blank lets the lawn through.
struct PixelArt {
    std::span<const std::string_view> rows;
    int size;  // of one of its pixels
};

u32 palette(char letter) {
    switch (letter) {
        case '#':
            return kDigitColour;
        case 'r':
            return rgb(226, 56, 72);
        case 'd':
            return rgb(166, 30, 56);
        case 'p':
            return rgb(255, 170, 170);
        case 'y':
            return rgb(240, 190, 70);
        case 'b':
            return rgb(176, 118, 36);
        case 'w':
            return rgb(255, 238, 178);
        default:
            return 0;
    }
}

constexpr std::string_view kHeart[] = {" rrr   rrr ", "rpprr rrrrr", "rprrrrrrrrr", "rrrrrrrrrrd", "rrrrrrrrrdd",
                                       " rrrrrrrdd ", "  rrrrrdd  ", "   rrrdd   ", "    rdd    ", "     d     "};
constexpr std::string_view kBullets[] = {"  w    w   ", " wyb  wyb  ", " wyb  wyb  ", " yyb  yyb  ", " yyb  yyb  ",
                                         " yyb  yyb  ", " bbb  bbb  ", " wyb  wyb  ", " wyb  wyb  ", " yyb  yyb  "};

struct Digit {
    char character;
    std::string_view rows[7];
};
constexpr Digit kDigits[] = {
    {'0', {" ### ", "#   #", "#   #", "#   #", "#   #", "#   #", " ### "}},
    {'1', {"  #  ", " ##  ", "  #  ", "  #  ", "  #  ", "  #  ", " ### "}},
    {'2', {" ### ", "#   #", "    #", "  ## ", " #   ", "#    ", "#####"}},
    {'4', {"   # ", "  ## ", " # # ", "#  # ", "#####", "   # ", "   # "}},
    {'5', {"#####", "#    ", "#### ", "    #", "    #", "#   #", " ### "}},
    {':', {" ", "#", " ", " ", " ", "#", " "}},
};

class Preview {
public:
    Preview() {
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x) pixels.push_back(lawn(x, y));
    }

    void draw(const PixelArt& art, int left, int top) {
        constexpr int kAround[][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {1, 1}};
        for (const auto [dx, dy] : kAround) each_pixel(art, left + dx, top + dy, [](char) { return kOutlineColour; });
        each_pixel(art, left, top, palette);
    }
    void write(std::string_view text, int left, int top) {
        constexpr int kSize = 3;
        for (const char c : text) {
            const Digit& digit = *std::ranges::find(kDigits, c, &Digit::character);
            draw({digit.rows, kSize}, left, top);
            left += int(digit.rows[0].size() + 1) * kSize;
        }
    }

    UiImage picture() const {
        RgbaPicture twice{kWidth * 2, kHeight * 2, std::vector<u32>(kWidth * kHeight * 4)};
        for (u32 y = 0; y < twice.height; ++y)
            for (u32 x = 0; x < twice.width; ++x) twice.pixels[y * twice.width + x] = pixels[y / 2 * kWidth + x / 2];
        return UiImage(std::move(twice));
    }

private:
    static u32 lawn(int x, int y) {  // in squares, darker towards the corners
        const double across = (x - 240) / 480.0, down = (y - 135) / 270.0;
        const double light = 1 - 0.9 * (across * across + down * down);
        const bool odd = ((x / 24) ^ (y / 24)) & 1;
        return rgb(int((odd ? 52 : 46) * light), int((odd ? 112 : 100) * light), int((odd ? 58 : 50) * light));
    }

    template <class ColourOf>
    void each_pixel(const PixelArt& art, int left, int top, ColourOf colour_of) {
        for (int y = 0; y < int(art.rows.size()) * art.size; ++y)
            for (int x = 0; x < int(art.rows[0].size()) * art.size; ++x)
                if (const char letter = art.rows[y / art.size][x / art.size]; letter != ' ')
                    pixels[(top + y) * kWidth + left + x] = colour_of(letter);
    }

    std::vector<u32> pixels;
};

UiImage draw_preview() {
    Preview preview;
    preview.draw({kHeart, 2}, 12, 196);
    preview.write("100", 42, 196);
    preview.draw({kBullets, 2}, 12, 232);
    preview.write("24", 42, 232);
    preview.write("2:45", 212, 12);
    return preview.picture();
}

}  // namespace

const UiImage& launcher_hud_preview() {
    static const UiImage preview = draw_preview();
    return preview;
}
