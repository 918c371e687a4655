// Teams' bases: their cells, the blocks in them, and what these form.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"
#include "game/blocks/block.h"
#include "game/blocks/team_base.h"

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
inline constexpr Ptr<VirtualSlot> base_vtable{0x800C3F4C};  // [12]

// Lays out the level's bases with their buildings.
constexpr GameRoutine<void(CpuState&)> game_bases_place{0x800E2F24};
// Makes a base without buildings.
constexpr GameRoutine<Ptr<TeamBase>(Ptr<TeamBase> record)> game_base_construct{0x800E6DBC};

// --- What teams build ------------------------------------------------------------------------------
// Size of an item that teams build; gives the packed size, 0 for none.
constexpr GameRoutine<u16(u16 item, Ptr<Ram<u16>> columns, Ptr<Ram<u16>> layers, Ptr<Ram<u16>> rows)>
    game_build_entry_fields{0x800E278C};
// Lets an item's blocks fall into a base; gives the first if only that.
constexpr GameRoutine<Ptr<Block>(Ptr<TeamBase> base, u32 item, bool only_first)> game_base_build_blocks{0x800E2B48};
// Whether the blocks in a base form an item; for the tutorial.
constexpr GameRoutine<bool(Ptr<TeamBase> base, u16 item, bool wants_mega, bool is_exact)> game_base_matches_item{
    0x800E6FF8};

// --- Cells -----------------------------------------------------------------------------------------
// The base that a block is in. Null: none.
constexpr GameRoutine<Ptr<TeamBase>(Ptr<Block> block)> game_base_of{0x800E6CE4};
// Whether the unit finds this block ahead, or another inside its shape.
constexpr GameRoutine<bool(CpuState&, Ptr<Block> block, Ptr<Actor> unit)> game_find_nearby_in_shape{0x800E6D20};
// The middle of a cell on the ground; y is 0.
constexpr GameRoutine<void(Ptr<TeamBase> base, Ptr<ShortVector> out, u32 cell)> game_base_cell_centre{0x800E6ED0};
// The block in a cell. Null: it is free.
constexpr GameRoutine<Ptr<Block>(Ptr<TeamBase> base, u32 cell)> game_base_cell_word{0x800E6F60};
// Knocks down the blocks above one.
constexpr GameRoutine<void(CpuState&, Ptr<TeamBase> base, Ptr<Block> block)> game_base_knock_blocks_above{0x800E7218};
// A base collapses: its blocks fly off, and its team builds no more.
constexpr GameRoutine<void(CpuState&, Ptr<TeamBase> base)> game_base_collapse{0x800E73E0};
// Height where the next block would lie at a point of a base.
constexpr GameRoutine<s16(Ptr<TeamBase> base, Ptr<ShortVector> point)> game_base_stack_top{0x800E75FC};
// Whether a base has a mega block.
constexpr GameRoutine<bool(Ptr<TeamBase> base)> game_base_has_kind_a_block{0x800E7748};
// How many cells of a base are filled.
constexpr GameRoutine<u32(Ptr<TeamBase> base)> game_base_block_count{0x800E77D4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a base.
constexpr GameRoutine<void(CpuState&, Ptr<TeamBase> base, u32 flags)> game_base_destruct{0x800E6EA8};
// 11: its category.
constexpr GameRoutine<u32(Ptr<TeamBase>)> game_vslot_eleven_a{0x800E7738};
// 11: what it is.
constexpr GameRoutine<u32(Ptr<TeamBase>)> game_vslot_eleven_b{0x800E7740};

// --- Its own data ----------------------------------------------------------------------------------
// [19] size of each item that teams build, packed as Block.size; 0 none
inline constexpr Ptr<Ram<u32>> footprints{0x80116648};
