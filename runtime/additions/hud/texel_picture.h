// Pictures out of what the game draws small, with a pixel for each texel of its textures.
#pragma once
#include "graphics/primitive.h"
#include "host/overlay_canvas.h"

#include <span>

PixelPicture icon_picture(const Primitive& quad);  // its whole texture

// The row of a team's members, and what is drawn over them for a while. A gauge's texture is so large, and its lower
// edge is the picture's.
constexpr u32 kGaugeWidth = 42, kGaugeHeight = 64;
constexpr u32 kGaugeColumns = 28, kGaugeLines = 31;  // of the game's picture
PixelPicture members_picture(std::span<const Primitive> quads);
