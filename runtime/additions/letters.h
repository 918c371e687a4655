// The game's letters, recognised by their texels as it draws them. hooks.h and hd_text.h have what the renderers ask.
#pragma once
#include "graphics/hd_text.h"

#include <span>

struct GlyphHash {
    u64 hash;  // lang_glyph_hash
    u8 width, height;
    u8 flags;  // bits 0-1: the outline's width in texels; kGradientFlag
    u8 character, font;
};
constexpr u8 kGradientFlag = 4;  // colours 1 to 7 of the table are a gradient within the letter
extern std::span<const GlyphHash> glyph_hashes;

LanguageGlyph lang_glyph_read(const DrawState&, u32 u, u32 v, u32 width, u32 height);  // its texels and colour table
u64 lang_glyph_hash(const LanguageGlyph&);  // of its size and texels, whatever their colours are
s32 lang_glyph_recognise(const DrawState&, u32 u, u32 v, u32 width, u32 height);  // -1: not a letter to be redrawn
bool lang_glyph_two_tone(const LanguageGlyph&);  // it has only shades between its rim and its face
s32 lang_colour_sum(u16 colour);                 // how bright it is
