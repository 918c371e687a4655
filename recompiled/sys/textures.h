// The textures in video memory, by name. They come from TIM pictures and stay until all are given up together.
#pragma once
#include "sdk/drawing/gpu_library.h"

struct NamedTexture {
    Ram<u8> name[8];  // in capitals, filled up with zeros
    GpuRect place;
    Ram<u16> page;  // as primitives name it
    Ram<s16> clut;  // where its colour table begins in the table of those; -1: it was not loaded
    Ram<u32> mode;  // its picture's (sdk/drawing/tim.h)
};
static_assert(sizeof(NamedTexture) == 24);
constexpr u32 kMostTextures = 152;
inline constexpr Ptr<NamedTexture> textures{0x80049964};
inline constexpr Ptr<Ram<u16>> texture_count{0x8004A7A4};

struct TexturePalette {  // 16 colours in a row; a texture can have more than one
    GpuRect place;
    Ram<u16> id;  // as primitives name it
    Ram<u16> index;
};
static_assert(sizeof(TexturePalette) == 12);
inline constexpr Ptr<TexturePalette> cluts{0x8004815C};  // [512] two columns of 256 rows

enum TextureFlags : u8 { kWithoutClut = 1, kPackTexture = 2 };
enum ClutMode : u32 { kClutAsItIs, kClutTranslucent, kClutTranslucentButBlack };

void sys_tex_reset(CpuState&);

// They give the texture's number; for a file that of its first. A name that is there already keeps its picture.
u32 sys_tex_register(CpuState&, u32 tim, Text name, u8 flags, Ptr<Ram<s16>> x_and_y, ClutMode);
u32 sys_tex_load_file(CpuState&, s16 file, u8 flags, Ptr<Ram<u32>> count);

u32 sys_vram_alloc_rows(u16 rows);                        // for colour tables: the first of them
Ptr<TexturePalette> clut_place(u32 index, s16 rows = 1);  // names rows that were taken

Ptr<NamedTexture> sys_tex_find(Text name);                    // null: there is none
Ptr<TexturePalette> sys_tex_clut(Ptr<NamedTexture> texture);  // null unless it has 16 colours
