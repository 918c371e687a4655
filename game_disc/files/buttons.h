// The pad's buttons, as texts and menus show them: a dark key with its sign on it.
#pragma once
#include "game_disc/files/picture.h"

#include <array>
#include <string_view>

// The key, its lit upper edge, and the signs: the cross, the square, the triangle, the circle; words have the last.
constexpr std::array<u32, 6> kButtonColours = {0x3A2C24, 0x6E5646, 0x8CB4FF, 0xFF9CC8, 0x8CE0A0, 0xFFB070};

// `sign` is a ButtonSign or a word. The picture has kButtonColours from `first_colour` on.
void draw_button(Picture&, int left, int top, int width, int height, std::string_view sign, int first_colour);
