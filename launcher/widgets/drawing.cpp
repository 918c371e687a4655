/*
 * Numbers pictures and mixes colours.
 */
#include "launcher/widgets/drawing.h"

#include <cmath>

UiImage::UiImage(RgbaPicture pixels) : picture(std::move(pixels)) {
    static u64 images;
    // Starts at 1; 0 is left to a UiImage without pixels.
    number = ++images;
}

Colour ui_lerp_colour(Colour from, Colour to, float part) {
    Colour mixed = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const float a = float(from >> shift & 0xFF), b = float(to >> shift & 0xFF);
        // Halfway from 0x00 to 0xFF rounds to 0x80.
        mixed |= Colour(std::lround(a + (b - a) * part)) << shift;
    }
    return mixed;
}
