// Reads a picture with the system's own decoder.
#pragma once
#include "host/types.h"

#include <string>
#include <vector>

struct Picture {
    u32 width = 0, height = 0;
    std::vector<u32> pixels;  // 0xRRGGBB
    u32 at(u32 x, u32 y) const { return pixels.at(std::size_t(y) * width + x); }
};
Picture read_png(const std::string& path);
Picture screenshot();  // of what the window shows
