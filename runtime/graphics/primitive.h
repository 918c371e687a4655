// One drawing record: what a packet draws and the state it is drawn with.
#pragma once
#include "host/types.h"

struct PrimitiveVertex {
    s32 x = 0, y = 0;  // screen pixels, the drawing offset added
    u8 r = 0, g = 0, b = 0;
    u8 u = 0, v = 0;     // texels within the texture page
    bool exact = false;  // it is known where between the pixels the vertex lies; else it was rounded down
    f32 fx = 0, fy = 0;  // from the pixel to there; for renderers with smaller pixels
    f32 w = 1;           // its depth

    void place(f32 exact_x, f32 exact_y);
};

struct DrawState {
    u16 texpage = 0;  // bits 0-13 of the draw mode
    u16 clut = 0;     // colour table: x / 16 in bits 0-5, y in bits 6-14
    u8 window_mask_x = 0, window_mask_y = 0, window_offset_x = 0, window_offset_y = 0;  // in 8 texels
    s16 area_x1 = 0, area_y1 = 0, area_x2 = 1023, area_y2 = 511;                        // inclusive
    bool set_mask = false, check_mask = false;
    bool dither = false;
    s8 icon = -1;  // the button prompt drawn instead of the texture, and the texels it stands for
    u8 icon_u = 0, icon_v = 0, icon_w = 0, icon_h = 0;
    s16 glyph = -1;                                            // the letter that the texture shows
    f32 scale_x = 1, anchor_x = 0, scale_y = 1, anchor_y = 0;  // the record is drawn scaled about the anchor

    s32 page_x() const { return (texpage & 15) * 64; }
    s32 page_y() const { return (texpage & 16) * 16; }
    u32 blend() const { return texpage >> 5 & 3; }  // B/2 + F/2, B + F, B - F, B + F/4
    u32 depth() const { return texpage >> 7 & 3; }  // 4-bit, 8-bit, 15-bit, 15-bit
    s32 clut_x() const { return (clut & 0x3F) * 16; }
    s32 clut_y() const { return clut >> 6 & 0x1FF; }
    s32 area_width() const { return area_x2 - area_x1 + 1; }
    s32 area_height() const { return area_y2 - area_y1 + 1; }
};

enum PrimitiveMode : u32 { kTextured = 1, kSemiTransparent = 2, kRawTexture = 4, kGouraud = 8 };

struct Primitive {
    enum Kind : u8 { polygon, rectangle, line } kind = polygon;
    u8 count = 0;                         // vertices used: 3 or 4, 1, 2
    bool flip_x = false, flip_y = false;  // a rectangle's texture runs backwards
    u32 mode = 0;
    PrimitiveVertex vertex[4] = {};  // a rectangle's top left corner carries its colour
    s32 width = 0, height = 0;       // of a rectangle
    DrawState state = {};
};

// The texels that a record uses, from the smallest u and v on.
struct TexelBox {
    u32 u, v, width, height;
};
TexelBox texel_box(const Primitive&);
