// Rings, discs and cones of light, shaded from one radius to the other.
#pragma once
#include "sdk/drawing/geometry.h"

enum RingShape : u32 {
    kRingAlongX,  // upright
    kRingAlongZ,
    kRingFlat,
    kRingCone,  // as high as its radii differ
    kRingDome   // of eight parts; only those that face the camera
};
// Draws a ring that stands or lies in the world. The second radius can lie higher or lower than the first.
void eng_draw_ring(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32 shape, u32 blending,
                   Ptr<ShortVector> centre, s32 second_height);

// Draws a flattened ring around a point, sized by its distance. Shape 1 is flatter still.
void eng_draw_flattened_ring(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32 shape,
                             u32 blending, Ptr<ShortVector> centre);
