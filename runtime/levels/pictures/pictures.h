// What players see of a level that the game has no pictures of: its map, the screen while it loads, and its name. They
// are drawn from the level and from the game's own art, in whole numbers: every machine draws the same.
#pragma once
#include "host/types.h"

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

constexpr s32 kPictureWidth = 640, kPictureHeight = 480;
using LevelPicture = std::vector<u16>;  // row by row, in the console's colours

// Each of these gives false and the reason when the data it draws from does not do.

// From straight above, north at the top. The map's northern and southern edges lie outside the picture.
bool builder_map_picture(std::span<const u8> level, LevelPicture& picture, std::string& error);

// A name as it is lettered: in capitals, on one line or two.
using NameLines = std::array<std::string, 2>;
NameLines builder_name_lines(std::string_view name);

struct LoadingCamera {
    std::array<s32, 3> eye, target;  // east, up, north
    s32 focal_length;                // in pixels of the picture
};
// The level as `camera` sees it, and its name in the letters of three of the game's own loading pictures.
bool builder_loading_picture(std::span<const u8> level, const std::array<std::vector<u8>, 3>& letters_from,
                             const NameLines& lines, const LoadingCamera& camera, LevelPicture& picture,
                             std::string& error);

// The label with a map's name in the game's menu: a sprite in video memory, as the game's table of sprites has it.
constexpr s32 kLabelWidth = 144, kLabelHeight = 48;
struct LabelRef {
    u16 palette, page, mode, u, v, width, height;
};
struct LabelPicture {
    std::array<u16, 16> palette;
    std::array<std::array<u16, kLabelWidth / 4>, kLabelHeight> rows;  // 4 bits a pixel, the left one lowest
};
using VramPixels = u16[512][1024];
// `letters_from`: the three of the game's labels whose letters are used.
bool builder_letter_label(const VramPixels& vram, const std::array<LabelRef, 3>& letters_from, const NameLines& lines,
                          LabelPicture& label, std::string& error);
