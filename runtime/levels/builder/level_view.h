// A finished level as pictures show it: its ground with the light on it, and what stands there.
#pragma once
#include "levels/builder/level_data.h"

struct GroundPicture {  // what the cells wear: 4 bits a pixel, and many palettes
    u32 width, height;
    std::vector<std::array<u16, 16>> palettes;
    std::vector<u8> pixels;  // two a byte, the left one in the low half
};

constexpr s32 kFullLight = 128;

struct LevelView {
    std::vector<PackageFile> files;
    LevelGround ground;
    GroundPicture picture;
    Grid<s32, kGroundVertices> light;  // 55 where the ground turns away from it, up to kFullLight
};
LevelView builder_read_level(std::span<const u8> level);  // Fail: damaged, or no such ground

// The colour of a pixel of the ground picture. Fail: a cell leads out of it.
u16 builder_ground_texel(const LevelView& view, u32 palette, u32 x, u32 y);
