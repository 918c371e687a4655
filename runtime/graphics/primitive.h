// One drawing record: what a packet draws and the state it is drawn with.
#pragma once
#include "host/types.h"

struct PrimitiveVertex {
    s32 x, y;  // screen pixels, the drawing offset added
    u8 r, g, b;
    u8 u, v;     // texels within the texture page
    f32 fx, fy;  // how far between the pixels the vertex really lies
    f32 w = 1;   // its depth
};

struct DrawState {
    s16 texpage = 0;
    u16 clut = 0;
    u8 window_mask_x = 0, window_mask_y = 0, window_offset_x = 0, window_offset_y = 0;  // in 8 texels
    s16 area_x1 = 0, area_y1 = 0, area_x2 = 1023, area_y2 = 511;                        // inclusive
    bool set_mask = false, check_mask = false;
    bool dither = false;
    u8 icon = 255;  // the button prompt that the texture shows; 255: none
    u8 icon_u = 0, icon_v = 0, icon_w = 0, icon_h = 0;
    s16 glyph = -1;  // the letter that the texture shows; -1: none
    f32 scale_x = 1, offset_x = 0, scale_y = 1;
    s32 anchor = 0;

    u32 page_x() const { return (texpage & 15) * 64; }
    u32 page_y() const { return (texpage & 16) * 16; }
    u32 blend() const { return texpage >> 5 & 3; }   // B/2 + F/2, B + F, B - F, B + F/4
    u32 depth() const { return texpage >> 7 & 3; }   // 4-bit, 8-bit, 15-bit
};

enum PrimitiveMode : u32 { kTextured = 1, kSemiTransparent = 2, kRawTexture = 4, kGouraud = 8 };

struct Primitive {
    enum Kind : u8 { polygon, rectangle, line } kind;
    u8 count;  // vertices used
    bool flip_x, flip_y;
    u32 mode;
    PrimitiveVertex vertex[4];
    s32 width, height;  // of a rectangle
    u32 colour;         // of a rectangle: red in the low byte
    DrawState state;
};
