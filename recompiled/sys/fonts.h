// The game's fonts: pictures of letters in a texture, and the places of the letters in it.
#pragma once
#include "sys/textures.h"

struct GlyphRecord {
    Ram<u8> u, v;  // on the texture's page
    Ram<u8> width, height;
    Ram<u8> line_height;  // the space's counts for the font
    Ram<s8> drop;         // how far it is drawn below the line's top
    Ram<u16> unused;
};
static_assert(sizeof(GlyphRecord) == 8);

struct FontRecord {
    Ram<u8> index[256];  // of each character's glyph, 0: it has none
    GlyphRecord glyphs[256];

    const GlyphRecord& glyph(u8 character) const { return glyphs[index[character]]; }
    u32 width(u8 character) const { return index[character] ? glyph(character).width : 0; }
};

struct FontHandle {
    Ram<Ptr<FontRecord>> font;
    Ram<u16> page, clut;  // as primitives name them
};
static_assert(sizeof(FontHandle) == 8);

inline constexpr Ptr<Ram<u8>> font_handles_taken{0x80046A30};  // a screen's set-up begins with the first again
Ptr<FontHandle> sys_font_handle_next();                        // one of four

// They bind a handle to a font: from two files, or from memory and a texture that is there.
void sys_font_load(CpuState&, Ptr<FontHandle>, s16 glyph_file, s16 texture_file);
void sys_font_make(Ptr<FontHandle>, Ptr<Ram<u32>> font, u32 size, Text texture);
Ptr<FontHandle> load_font(CpuState&, s16 glyph_file);  // the next handle's; its texture is in the file behind

// Breaks a text into lines that are not wider, by turning spaces into line ends. Gives how many line ends it has then.
s32 sys_text_wrap(Ptr<FontHandle>, Text, u32 width);
