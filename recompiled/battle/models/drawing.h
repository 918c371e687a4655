// Draws a model's nodes from their drawing commands, in one colour or in the scene's light.
#pragma once
#include "battle/models/model.h"

enum ModelCommandFlag : u32 {
    kModelCommandHasTexture = 0x40000000,  // has texture
    kModelCommandIsPolygon = 0x80000000,   // else ModelVertices
};
// A polygon in a node's drawing commands; 4 bytes without texture
struct ModelPolygon {
    Ram<u32> corners;  // ModelCommandFlag: 6 bits each: slots of its vertices; fourth 0: triangle
    Ram<u16> uv[4];    // of its corners
};
static_assert(sizeof(ModelPolygon) == 12);

// Three vertices in a node's drawing commands
struct ModelVertices {
    Ram<u32> slots;         // 6 bits each: where to keep them, 1 to 63
    Ram<s16> xy[6];         // of the three
    Ram<s16> z[2];          // of the second and third
    Ram<s16> normal_z[2];   // of the second and third
    Ram<s16> normal_xy[6];  // of the three
    Ram<s16> first_z, first_normal_z;
};
static_assert(sizeof(ModelVertices) == 40);

// Draws a part at its place; mode 2: lit.
void eng_model_part_draw(CpuState&, Ptr<ModelPart> part, Ptr<Placement> placement, u32 light_mode);
// Draws a node in one colour; gives the number of polygons.
u32 eng_model_draw_flat(CpuState&, Ptr<Ram<u32>> commands, u32 texture, u16 page, u32 colour);
// Draws a node in the GTE's lights; gives the number of polygons.
u32 eng_model_draw_lit(CpuState&, Ptr<Ram<u32>> commands, u32 texture, u16 page, u32 colour);
