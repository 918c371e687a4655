#include "sys/fonts.h"

#include "game_hooks.h"
#include "graphics/primitive.h"
#include "sdk/format.h"
#include "sys/files.h"

#include <bitset>

namespace {

constexpr Ptr<FontHandle> handles{0x8004A9A4};
constexpr Text kTextureNameFormat{0x80039724}, kNoName{};

// The glyphs are placed as if the texture began at its page's corner.
void sys_font_fix_glyphs(Ptr<FontHandle> handle, Ptr<NamedTexture> texture) {
    if (!handle->font) return;                                                          // its file found no room
    const u32 depth = texture->mode & 3, texels = depth == 0 ? 4 : depth == 1 ? 2 : 1;  // in 16 bits
    const u32 u = (texture->place.x & 63) * texels, v = texture->place.y & 255;
    std::bitset<256> moved;
    for (const Ram<u8>& index : handle->font->index) {
        if (moved[index]) continue;
        moved[index] = true;
        handle->font->glyphs[index].u += u;
        handle->font->glyphs[index].v += v;
    }
}

void bind_texture(Ptr<FontHandle> handle, Ptr<NamedTexture> texture) {
    handle->page = texture->page;
    handle->clut = sys_tex_clut(texture)->id;
}

// The texture lies in video memory now: the letters can be told by their texels when they are drawn.
void announce_letters(const FontHandle& handle) {
    if (!handle.font) return;
    const DrawState page{.texpage = handle.page, .clut = handle.clut};
    for (u32 character = 0; character < 256; ++character) {
        const GlyphRecord& glyph = handle.font->glyph(u8(character));
        if (handle.font->width(u8(character)))
            lang_glyph_learn(page, glyph.u, glyph.v, glyph.width, glyph.height, u8(character));
    }
}

}  // namespace

Ptr<FontHandle> sys_font_handle_next() {
    const u32 taken = *font_handles_taken;
    *font_handles_taken += 1;
    return handles + taken;
}

void sys_font_load(CpuState& cpu, Ptr<FontHandle> handle, s16 glyph_file, s16 texture_file) {
    cpu_enter(cpu);
    const u32 picture = sys_file_load_start(cpu, texture_file, kHeapTop);
    sys_file_load_wait(cpu);
    const u32 font = sys_file_load_start(cpu, glyph_file, kHeapBottom);

    const StackLocal<Ram<u8>[32]> name(cpu);
    const Text text{Ptr<Ram<u8>[32]>(name).address};
    sdk_sprintf(cpu, text, kTextureNameFormat, s32(texture_file));
    const Ptr<NamedTexture> texture = textures + sys_tex_register(cpu, picture, text, 0, {}, kClutAsItIs);
    bind_texture(handle, texture);
    handle->font = {font};
    sys_heap_free(picture, kHeapTop);
    sys_file_load_wait(cpu);
    sys_font_fix_glyphs(handle, texture);
    announce_letters(*handle);
}

Ptr<FontHandle> load_font(CpuState& cpu, s16 glyph_file) {
    const Ptr<FontHandle> handle = sys_font_handle_next();
    sys_font_load(cpu, handle, glyph_file, s16(glyph_file + 1));
    return handle;
}

void sys_font_make(Ptr<FontHandle> handle, Ptr<Ram<u32>> font, u32 size, Text texture_name) {
    const u32 copy = sys_heap_alloc(size, kHeapBottom, kNoName);
    if (!copy) return;
    sys_copy32({copy}, font, (size + 3) / 4);
    handle->font = {copy};
    const Ptr<NamedTexture> texture = sys_tex_find(texture_name);
    bind_texture(handle, texture);
    sys_font_fix_glyphs(handle, texture);
    announce_letters(*handle);
}

s32 sys_text_wrap(Ptr<FontHandle> handle, Text text, u32 width) {
    constexpr u32 kIconWidth = 32;
    const FontRecord& font = *handle->font;
    s32 lines = 0, space = -1;
    u32 used = 0;
    const auto begin_line = [&] {
        ++lines;
        used = 0;
        space = -1;
    };
    for (s32 i = 0; text[i]; ++i) {
        const u8 character = text[i];
        if (character == '\n') {
            begin_line();
        } else if (character == '_') {
            used += kIconWidth;
            if (text[i + 1]) ++i;
        } else {
            if (character == ' ') space = i;
            used += font.width(character);
        }
        if (used > width && space >= 0) {
            i = space;
            text[i] = '\n';
            begin_line();
        }
    }
    return s16(lines);
}

static const TranslatedFunctions functions(kSys, {
    {0x8004123C, translated<sys_font_handle_next>},
    {0x80041268, translated<sys_font_load>},
    {0x8004135C, translated<sys_font_make>},
    {0x800413FC, translated<sys_font_fix_glyphs>},
    {0x8004160C, translated<sys_text_wrap>},
});
