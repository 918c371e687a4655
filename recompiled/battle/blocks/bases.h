// Teams' bases: their cells, the blocks in them, and what these form.
#pragma once
#include "battle/blocks/block.h"
#include "battle/blocks/team_base.h"
#include "battle/objects/scenery.h"
#include "battle/units/unit.h"
#include "console/image_tables.h"

// The low corner of a base
struct BaseSite {
    Ram<s16> x;       // in the world
    Ram<s16> z;       // in the world
    Ram<u32> unread;  // copied into the TeamBase and overwritten there
};
static_assert(sizeof(BaseSite) == 8);

// Where the bases of a level are
struct BaseSiteList {
    Ram<u32> count;     // at most 8
    BaseSite sites[1];  // really `count` of them
};

// the level's bases with the added ones, used in place of section 0 of the level block
inline constexpr Ptr<BaseSiteList> added_base_sites{0x8000A000};
// stands in for missing buildings and flag poles while colours are written; not needed when these links are tested for
// 0. The next table begins 240 bytes further on
inline constexpr Ptr<Scenery> no_scenery{0x8000A100};
inline constexpr auto base_vtable = method_table<kGame, 0x800C3F4C, 12>;

// Lays out the level's bases with their buildings.
void game_bases_place(CpuState&);

// --- What teams build ------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> footprints{0x80116648};  // [19] of each item, packed as Block.size; 0 none

// Size of an item that teams build; gives the packed size, 0 for none.
u16 game_build_item_size(u16 item, Ptr<Ram<u16>> columns, Ptr<Ram<u16>> layers, Ptr<Ram<u16>> rows);
// Lets an item's blocks fall into a base; gives the first if only that.
Ptr<Block> game_base_build_blocks(Ptr<TeamBase> base, u32 item, bool only_first);
// Whether the blocks in a base form an item; for the tutorial.
bool game_base_matches_item(Ptr<TeamBase> base, u16 item, bool wants_mega, bool is_exact);

// --- Cells -----------------------------------------------------------------------------------------
// The base that a block is in. Null: none.
Ptr<TeamBase> game_base_of(Ptr<Block> block);
// Whether the unit finds this block ahead, or another inside its shape.
bool game_block_lies_ahead(CpuState&, Ptr<Block> block, Ptr<Actor> unit);
// The middle of a cell on the ground; y is 0.
void game_base_cell_centre(Ptr<TeamBase> base, Ptr<ShortVector> out, u32 cell);
// The block in a cell. Null: it is free.
Ptr<Block> game_base_block_at(Ptr<TeamBase> base, u32 cell);
// Knocks down the blocks above one.
void game_base_knock_blocks_above(CpuState&, Ptr<TeamBase> base, Ptr<Block> block);
// A base collapses: its blocks fly off, and its team builds no more.
void game_base_collapse(CpuState&, Ptr<TeamBase> base);
// Height where the next block would lie at a point of a base.
s16 game_base_stack_top(Ptr<TeamBase> base, Ptr<ShortVector> point);
// Whether a base has a mega block.
bool game_base_has_mega_block(Ptr<TeamBase> base);
// How many cells of a base are filled.
u32 game_base_block_count(Ptr<TeamBase> base);
