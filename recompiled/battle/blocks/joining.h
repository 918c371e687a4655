// Blocks that enter a base's cells and join with their neighbours.
#pragma once
#include "battle/blocks/block.h"
#include "battle/blocks/team_base.h"

// Puts a block into the base cell under it; tells the layer. False: no room.
bool game_block_enter_base(Ptr<Block> block, Ptr<Ram<u16>> layer);
// A full column lets a block slide off.
void block_refuse(Ptr<Block> block);
// Takes a block out of its base.
void game_block_leave_base(Ptr<Block> block);
// Joins a block with a neighbour that fits; otherwise it settles with a sound.
bool game_block_join(CpuState&, Ptr<Block> block);
// Makes one block of two. False: their sizes do not fit.
bool game_blocks_merge(Ptr<TeamBase> base, Ptr<Block> block, Ptr<Block> neighbour, u32 face);
