// What is in blocks and chests: the toys of the level, by slot, and the crates that they break into.
#pragma once
#include "eng/units/unit.h"
#include "game/blocks/block.h"

struct LevelEntry;

struct LevelSlotPair {
    Ram<u16> entry;       // number of the LevelEntry
    Ram<s16> mega_entry;  // -1 none
};
static_assert(sizeof(LevelSlotPair) == 4);

// Which LevelEntry each toy of a level is
struct LevelSlotData {
    Ram<u8> mark[4];        // not compared
    LevelSlotPair toys[6];  // for slots 0, 1, 2, 5, 6 and 10
};
static_assert(sizeof(LevelSlotData) == 28);

// [42] level slot of the toy in a block, by size - 21; 7 further for a mega block
inline constexpr Ptr<Ram<s16>> block_slots{0x801165F0};
inline constexpr Ptr<Ram<Ptr<LevelEntry>>> random_crate_entries{0x80117E8C};  // [2] level entries 62 and 63
inline constexpr Ptr<Ram<Ptr<LevelEntry>>> level_slots{0x80117E94};  // [18] item n's picture is that of slot n - 1

// Fills the level slots: which entries are the toys of this level.
constexpr GameRoutine<void(Ptr<LevelSlotData> data)> game_slot_table_load{0x800E7E10};
// The entry of a slot; for slot -2 one of the two random-crate entries.
constexpr GameRoutine<Ptr<LevelEntry>(s32 slot, u32 which)> game_slot_get{0x800E7FC8};
// The slot of an entry, counted from 1; random crates 0 and 1, -1 none.
constexpr GameRoutine<s32(s32 category, s32 value)> game_slot_find{0x800E8010};
// A random slot's entry of a category. Null: there is none.
constexpr GameRoutine<Ptr<LevelEntry>(s32 category)> game_slot_pick_random{0x800E80B8};

// --- Breaking --------------------------------------------------------------------------------------
// Makes crates of a block that breaks; null breaker: nobody. The caller removes the block.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<Actor> breaker)> game_obj240_make_crates{0x800E47E8};
// Breaks a larger block into blocks of one cell, or crates when there are many.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block)> game_block_split{0x800E6758};

// --- Called by address alone -----------------------------------------------------------------------
// Something runs into the block: it wobbles, flies off or breaks up.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<WorldObject> other)> game_obj240_hit{0x800E62CC};
