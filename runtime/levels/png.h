// PNG pictures as levels, texture packs and maps hold them: not interlaced, 8 bits a channel or a palette.
#pragma once
#include "host/types.h"

#include <optional>
#include <span>
#include <vector>

struct RgbaPicture {
    u32 width = 0, height = 0;
    std::vector<u32> pixels;  // red in the low byte
};

constexpr u32 kMostPngSide = 2048;

bool package_png_decode(std::span<const u8> file, RgbaPicture& picture);
std::vector<u8> package_png_encode(const RgbaPicture& picture);  // not compressed

struct PngSize {
    u32 width, height;
};
std::optional<PngSize> package_png_size(std::span<const u8> file);  // from the header alone; none: not a PNG
