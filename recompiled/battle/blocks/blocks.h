// Makes, finds and removes building blocks.
#pragma once
#include "battle/blocks/block.h"
#include "console/image_tables.h"

inline constexpr auto block_vtable = method_table<kGame, 0x800C3EDC, 14>;

// Makes all blocks free at match start.
void game_blocks_init();
constexpr u32 kMostBlocks = 40, kMostBlocksAndChests = 45;
// A new plain block of one cell. Null: there are so many already.
Ptr<Block> new_block(u32 most);
// Takes a record for a block. Null: all 45 are in use.
Ptr<Block> game_block_alloc();
// A frame of all blocks, drops and bombs.
void game_blocks_update(CpuState&);
// Removes all blocks, at once or with a puff at the next update.
void game_blocks_remove(CpuState&, bool is_later, bool spares_chests);
// The nearest block; gives its squared distance, 0xffffffff for none. Limit 0: none.
u32 game_block_nearest(Ptr<Ram<Ptr<Block>>> found, Ptr<ShortVector> point, u32 least, u32 limit);
// How many blocks lie around, in no base and nobody's hands.
u32 game_blocks_count_loose();
// Prepares a record, once.
Ptr<Block> game_block_prepare(Ptr<Block> record);
// Makes a plain block of one cell.
Ptr<Block> game_block_construct(Ptr<Block> record, bool is_registered);
// Destroys a block; flag 1 gives its record back.
void game_block_destruct(CpuState&, Ptr<Block> block, u32 flags);
// Says who holds a block; null: nobody.
void game_block_set_holder(Ptr<Block> block, Ptr<WorldObject> holder);
// Edges of a block in world units, or half of them.
void game_block_size_vector(Ptr<Block> block, Ptr<ShortVector> out, bool is_half);
// Its shape: round, or a box by its size.
void block_make_round(Ptr<Block> block, u32 shape_kind, u16 radius);
void block_make_box(Ptr<Block> block);
// Makes it a chest.
void game_block_make_chest(Ptr<Block> block);
// Makes it a mega block.
void game_block_make_mega(Ptr<Block> block);
