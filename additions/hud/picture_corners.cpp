#include "additions/hud/picture_corners.h"

#include "host/overlay_canvas.h"
#include "host/present.h"

#include <cmath>

PictureCorners::PictureCorners(Size client) {
    const PictureSize picture = platform_picture_size(client.width, client.height, 320, kOrdinaryLines);
    left = s32(std::floor((client.width - picture.width) / 2));
    top = s32(std::floor((client.height - picture.height) / 2));
    right = left + s32(picture.width);
    bottom = top + s32(picture.height);
    unit = s32(display_unit(picture.height));
}

s32 PictureCorners::lines(s32 count) const { return height() * count / kOrdinaryLines; }
