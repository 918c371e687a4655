// Draws building blocks, bombs and crates, and the free cells for what a team builds.
#pragma once
#include "battle/blocks/block.h"
#include "battle/blocks/team_base.h"
#include "battle/models/model.h"

inline constexpr Ptr<TextureRef> block_textures{0x800BDBD4};  // [3] plain, mega, chest
inline constexpr Ptr<TextureRef> cubes_texture{0x800BDBEC};   // of the cubes on level 15; known by its address

// Texture of blocks: 0 plain, 1 mega, 2 chest.
Ptr<TextureRef> eng_block_texture(u32 index);
// Finds these textures, in colours so many rows further down.
void eng_block_textures_load(u16 rows);

// --- Cubes -----------------------------------------------------------------------------------------
// Draws one cube, twice as wide with the texture of chests. Gives a GteChange, as the next one does.
u32 eng_draw_cube(Ptr<Placement> placement, Ptr<ShortVector> up, Ptr<TextureRef> texture);
// Draws a block of cubes without its lower side; size as in Block.
u32 eng_draw_cube_block(Ptr<ShortVector> position, u16 size, Ptr<TextureRef> texture);
// Shows the free cells for what a team builds.
void eng_draw_build_grid(CpuState&, Ptr<TeamBase> base);
