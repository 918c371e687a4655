// Textures on their way into the atlas: the texels that a primitive uses, cut out of VRAM, and replacement pictures.
#pragma once
#include "graphics/hardware/hw_tiles.h"
#include "graphics/texture_packs.h"

// A box of texels as four bytes: the first and the last u and v.
struct BoxWord {
    s32 u, v, width, height;
    explicit BoxWord(u32 word)
        : u(word & 255), v(word >> 8 & 255), width(s32(word >> 16 & 255) - u + 1), height(s32(word >> 24) - v + 1) {}
};

// Where the texels and their colours lie in VRAM.
VramPieces texel_area(const DrawState&, u32 box);
VramPieces clut_area(const DrawState&);

struct TexelBlock {
    enum Fault { none, windowed, drawn, clut_drawn, transparent } fault = none;
    u32 width = 0, height = 0;     // with kAiPad texels more on every side: the outermost ones again
    std::vector<u32> texels = {};  // RGBA; 0 where they are transparent
};
// Fails for texels that only the graphics card holds.
TexelBlock gather_box_texels(const DrawState&, u32 box, const HwTiles&);

// The part of a replacement picture that shows `box`, where the whole picture stands for `pack_box`.
std::vector<u32> fit_texture_picture(const TexturePicture&, u32 pack_box, u32 box, s32 scale);
