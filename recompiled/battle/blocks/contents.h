// What is in blocks and chests: the toys of the level, by slot, and the crates that they break into.
#pragma once
#include "battle/blocks/block.h"
#include "battle/units/unit.h"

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

constexpr u32 kLevelSlots = 18;
inline constexpr Ptr<Ram<Ptr<LevelEntry>>> random_crate_entries{0x80117E8C};  // [2] level entries 62 and 63
inline constexpr Ptr<Ram<Ptr<LevelEntry>>> level_slots{0x80117E94};  // [18] item n's picture is that of slot n - 1

// Fills the level slots: which entries are the toys of this level.
void game_slot_table_load(Ptr<LevelSlotData> data);
// The entry of a slot; for slot -2 one of the two random-crate entries.
Ptr<LevelEntry> game_slot_get(s32 slot, u32 which);
// The slot of an entry, counted from 1; random crates 0 and 1, -1 none.
s32 game_slot_find(s32 category, s32 value);
// A random slot's entry of a category. Null: there is none.
Ptr<LevelEntry> game_slot_pick_random(s32 category);
// The toy in a block of this size.
Ptr<LevelEntry> block_toy(u32 size, bool is_mega);

// --- Breaking --------------------------------------------------------------------------------------
// Makes crates of a block that breaks; null breaker: nobody. The caller removes the block.
void game_block_break_into_crates(CpuState&, Ptr<Block> block, Ptr<Actor> breaker);
// Breaks a larger block into blocks of one cell, or crates when there are many.
void game_block_split(CpuState&, Ptr<Block> block);
