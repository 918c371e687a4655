// Colours as people name them, and as the console keeps them.
#pragma once
#include <algorithm>
#include <cstdint>

struct Colour {
    double r, g, b;  // 0 to 255
};
inline Colour hex(unsigned rgb) { return {double(rgb >> 16), double(rgb >> 8 & 255), double(rgb & 255)}; }
inline Colour mix(Colour a, Colour b, double part) {
    return {a.r + (b.r - a.r) * part, a.g + (b.g - a.g) * part, a.b + (b.b - a.b) * part};
}
// The highest bit keeps black from being transparent, and lets the texel blend where that is asked for.
inline std::uint16_t pixel(Colour c) {
    const auto five = [](double v) { return unsigned(std::clamp(v / 8, 0.0, 31.0)); };
    return std::uint16_t(0x8000 | five(c.b) << 10 | five(c.g) << 5 | five(c.r));
}

// A level between two colours of a row becomes a pattern of both.
inline constexpr int kPattern[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
