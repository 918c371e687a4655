// The game's letters, recognised by their texels as it draws them: it tells which ones its fonts hold. hooks.h has what
// the game and the renderers call.
#pragma once
#include "graphics/hd_text.h"

LanguageGlyph lang_glyph_read(const DrawState&, u32 u, u32 v, u32 width, u32 height);  // its texels and colour table
s32 lang_glyph_recognise(const DrawState&, u32 u, u32 v, u32 width, u32 height);  // -1: not a letter to be redrawn
bool lang_glyph_two_tone(const LanguageGlyph&);  // it has only shades between its rim and its face
s32 lang_colour_sum(u16 colour);                 // how bright it is
