// Two steps of drawing a terrain quad: its texture's corners, and the light on it.
#pragma once
#include "console/calls.h"

struct TextureCorners {
    struct {
        Ram<u8> u, v;
    } corner[4];
};
struct TextureEdges {  // from the first corner to the second and the third
    struct {
        Ram<s8> u, v;
    } edge[2];
};
void sdk_prim_set_uv_corners(Ptr<TextureCorners>, Ptr<TextureEdges>, u8 u, u8 v);  // all but the first corner

// The colour of a surface in the light that the geometry coprocessor is set to.
void sdk_gte_normal_color_col(Ptr<Ram<u32>> normal, Ptr<Ram<u32>> colour, Ptr<Ram<u32>> lit_colour);
