// How blocks move: in hands, in tow, thrown, falling, landing.
#pragma once
#include "battle/blocks/block.h"
#include "battle/map_objects/map_object.h"

inline constexpr Ptr<Ram<u16>> placed_layer{0x80117E7C};   // of the block put down last; interpreted code reads it
inline constexpr Ptr<Point> held_block_probe{0x80117E84};  // point ahead of the holder that was looked at last

// The block has landed: enters a base if it can, and gets its shape.
void game_block_land(CpuState&, Ptr<Block> block, bool is_kicked);
// A frame of a block: moves, bounces off what it hits, stacks, lands.
void game_block_update(CpuState&, Ptr<Block> block);

// --- In hands and in tow ---------------------------------------------------------------------------
// Somebody takes the block, from wherever it is.
void game_block_take(CpuState&, Ptr<Block> block, Ptr<WorldObject> holder);
// Puts a held block down; gives the UnitAction bit for its height.
u16 game_block_put_down(CpuState&, Ptr<Block> block, Ptr<ShortVector> point);
// A carrier takes the block into its tow.
void game_block_join_tow(CpuState&, Ptr<Block> block, Ptr<MapObject> carrier);
// The block comes off its carrier and falls.
void game_block_leave_tow(Ptr<Block> block);
// Throws a block, unless it is towed. Lift below 0 is up.
void game_block_throw(CpuState&, Ptr<Block> block, u16 heading, u16 speed, s16 lift);
