// Pictures with 16 colours, painted by rule: colour 0 is transparent.
//
//     Picture bark(64, 64, {kClear, 0x8B5A2B, 0x6E4520});
//     bark.paint([](int x, int y) { return (x / 8 + y / 8) % 2 + 1; });
//     files.push_back({"BARK.TIM", bark.tim(640, 0)});
#pragma once
#include "host/types.h"

#include <vector>

constexpr u32 kClear = ~0u;  // no colour at all; others are 0xRRGGBB

class Picture {
public:
    int width, height;
    std::vector<std::vector<u32>> palettes;  // most pictures have one; a side's colours are another row
    std::vector<u8> pixels;                  // numbers of colours
    bool is_light = false;                   // it may be added to what is behind

    Picture(int w, int h, std::vector<u32> colours)
        : width(w), height(h), palettes{std::move(colours)}, pixels(w * h) {}

    u8& at(int x, int y) { return pixels[y * width + x]; }
    template <class Rule>  // u8 colour = rule(x, y)
    Picture& paint(const Rule& rule) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) at(x, y) = u8(rule(x, y));
        return *this;
    }

    // Where the picture and its colour tables lie in video memory, in units of 16 bits. Most loaders choose the place
    // themselves.
    std::vector<u8> tim(int x = 640, int y = 0, int palette_x = 0, int palette_y = 480) const;
};
