// The edges of the game's picture in the window, to which the display keeps, and its scale.
#pragma once
#include "host/types.h"

struct Size;

struct PictureCorners {
    s32 left, top, right, bottom;
    s32 unit;  // a pixel of the display's letters and pictures

    explicit PictureCorners(Size client);
    s32 width() const { return right - left; }
    s32 height() const { return bottom - top; }
    s32 lines(s32 count) const;  // so many of the game's, in the window
};
