// The game's own pictures of what a team can build.
#pragma once
#include "host/overlay_canvas.h"

#include <array>

constexpr u32 kBuildToys = 7;

struct BuildPictures {
    std::array<PixelPicture, kBuildToys> toys;  // the first is a plain block; those that are missing have no pixels
    PixelPicture freely;
    friend bool operator==(const BuildPictures&, const BuildPictures&) = default;
};
BuildPictures build_pictures(const std::array<s32, kBuildToys>& toys);  // by their numbers in the level

PixelPicture block_picture(const PixelPicture& side);
