// An alphabet of our own, for the letters, digits and signs that the game's art lacks: round strokes along lines.
#pragma once
#include "host/types.h"

#include <vector>

constexpr s32 kFacePixel = 16;

struct FaceLetter {
    s32 width, height;
    std::vector<s32> outside;  // how far each pixel lies outside the strokes, in parts of a pixel; negative: inside
};
// In capitals, `height` pixels high with `margin` more on every side. What the alphabet lacks is a question mark.
FaceLetter face_draw(char sign, s32 height, s32 margin);
