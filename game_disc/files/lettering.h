// Letters as a rounded pen draws them: one alphabet of strokes for every font and every word in a picture.
//
//     const Mask word = lettering("LANTERN", {.height = 24, .stroke = 4});
#pragma once
#include "host/types.h"

#include <string_view>
#include <vector>

// How much of each pixel is covered, 0 to 255.
struct Mask {
    int width = 0, height = 0;
    std::vector<u8> cover;

    Mask(int w, int h) : width(w), height(h), cover(std::size_t(w) * std::size_t(h)) {}
    u8& at(int x, int y) { return cover[std::size_t(y) * std::size_t(width) + std::size_t(x)]; }
    // Nothing is covered outside.
    int get(int x, int y) const {
        const bool is_inside = x >= 0 && y >= 0 && x < width && y < height;
        return is_inside ? cover[std::size_t(y) * std::size_t(width) + std::size_t(x)] : 0;
    }
};

// Lengths are in rows of pixels.
struct LetterPen {
    int height;                // of capitals
    double stroke;             // how thick
    double columns_a_row = 2;  // on the screen of 640 x 240 two columns are as wide as a row is high
    int gap = 2;               // columns between letters
    int margin = 0;            // rows above and below, and as many columns at the sides
    double outline = 0;        // thicker by this on all sides, in the same place

    int full_height() const { return height * 11 / 8 + 1 + 2 * margin; }
};

// Button signs among the letters
enum ButtonSign : char { kCrossSign = 1, kSquareSign, kTriangleSign, kCircleSign, kR2Sign, kL1Sign, kR1Sign };

Mask lettering(std::string_view text, const LetterPen&);
bool has_letter(char);
