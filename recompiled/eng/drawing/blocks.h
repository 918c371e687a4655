// Draws building blocks, bombs and crates, and the free cells for what a team builds.
#pragma once
#include "eng/models/model.h"
#include "game/blocks/block.h"
#include "game/blocks/team_base.h"

struct Crate;

inline constexpr Ptr<Ram<u32>> build_grid_colours{0x800519E8};  // [9] 0x00bbggrr by side
inline constexpr Ptr<TextureRef> block_textures{0x800BDBD4};    // [3] plain, mega, chest
inline constexpr Ptr<TextureRef> cubes_texture{0x800BDBEC};     // of the cubes on level 15; known by its address

// Texture of blocks: 0 plain, 1 kind A, 2 kind B.
constexpr GameRoutine<Ptr<TextureRef>(u32 index)> eng_shared_texref{0x800947AC};
// Finds these textures, in colours so many rows further down.
constexpr GameRoutine<void(u16 rows)> eng_shared_texrefs_load{0x80098A18};

// --- Cubes -----------------------------------------------------------------------------------------
// Draws one cube; the third shared texture makes it twice as wide.
constexpr GameRoutine<u32(Ptr<Placement> placement, Ptr<ShortVector> up, Ptr<TextureRef> texture)> eng_draw_cube{
    0x80098B58};
// Draws a block of cubes without its lower side; size as in Block.
constexpr GameRoutine<u32(Ptr<ShortVector> position, u16 size, Ptr<TextureRef> texture)> eng_draw_cube_block{
    0x800993F0};
// Shows the free cells for what a team builds.
constexpr GameRoutine<void(CpuState&, Ptr<TeamBase> base)> eng_draw_build_grid{0x8009A15C};

// --- Called by address alone -----------------------------------------------------------------------
// Draws the building blocks and bombs of a sector.
constexpr GameRoutine<u32(CpuState&, Ptr<Block> first, u32 changed)> eng_draw_cube_objects{0x800971F8};
// Draws the crates and lying weapons of a sector.
constexpr GameRoutine<u32(CpuState&, Ptr<Crate> first, u32 changed)> eng_draw_typed_objects{0x800975A8};
// 0: draws nothing.
constexpr GameRoutine<u32()> eng_draw_none{0x80097C98};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text block_texture_name{0x800519A4};
inline constexpr Text cubes_texture_name{0x800519B0};  // name of a texture, on level 15 only
inline constexpr Ptr<Ram<u8>> cube_faces{0x800519BC};  // [24] 4 corners of each of 6 faces
// [9] v << 8 | u where the cubes of a block's side begin and end: 2 for 1 cube, 3 for 2, 4 for 3
inline constexpr Ptr<Ram<u16>> cube_texels{0x800519D4};
