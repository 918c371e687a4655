// Makes, finds and removes building blocks.
#pragma once
#include "game/blocks/block.h"

inline constexpr Ptr<VirtualSlot> block_vtable{0x800C3EDC};  // [14]

// Makes all blocks free at match start.
constexpr GameRoutine<void()> game_obj240_pool_reset{0x800E1FD8};
// Takes a record for a block. Null: all 45 are in use.
constexpr GameRoutine<Ptr<Block>()> game_obj240_alloc{0x800E2280};
// Gives a block's record back.
constexpr GameRoutine<void(Ptr<Block> block)> game_obj240_free{0x800E22EC};
// A frame of all blocks, drops and bombs.
constexpr GameRoutine<void(CpuState&)> game_obj240_update_all{0x800E2314};
// Removes all blocks, at once or with a puff at the next update.
constexpr GameRoutine<void(CpuState&, bool is_later, bool spares_chests)> game_obj240_remove_all{0x800E2448};
// The nearest block; gives its squared distance, 0xffffffff for none. Limit 0: none.
constexpr GameRoutine<u32(Ptr<Ram<Ptr<Block>>> found, Ptr<ShortVector> point, u32 least, u32 limit)>
    game_obj240_nearest{0x800E27E4};
// How many blocks lie around, in no base and nobody's hands.
constexpr GameRoutine<u32()> game_obj240_count_loose{0x800E2A50};
// Prepares a record, once.
constexpr GameRoutine<Ptr<Block>(Ptr<Block> record)> game_obj240_construct_default{0x800E41F4};
// Makes a plain block of one cell.
constexpr GameRoutine<Ptr<Block>(Ptr<Block> record, bool is_registered)> game_obj240_construct{0x800E423C};
// Destroys a block; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, u32 flags)> game_obj240_destruct{0x800E42D4};
// Takes a block out of its base and the world.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block)> game_obj240_leave{0x800E436C};
// Says who holds a block; null: nobody.
constexpr GameRoutine<void(Ptr<Block> block, Ptr<WorldObject> holder)> game_obj240_relink{0x800E43D4};
// Edges of a block in world units, or half of them.
constexpr GameRoutine<void(Ptr<Block> block, Ptr<ShortVector> out, bool is_half)> game_block_size_vector{0x800E66C8};
// Makes it a chest.
constexpr GameRoutine<void(Ptr<Block> block)> game_obj240_make_kind_b{0x800E6C54};
// Makes it a mega block.
constexpr GameRoutine<void(Ptr<Block> block)> game_obj240_make_kind_a{0x800E6C94};

// --- Called by address alone -----------------------------------------------------------------------
constexpr GameRoutine<u32(Ptr<Block>)> game_obj240_const1{0x800E4428};  // 1: its category.
constexpr GameRoutine<u32(Ptr<Block>)> game_obj240_const2{0x800E4430};  // 2: what it is.
constexpr GameRoutine<u32(Ptr<Block>)> game_vslot_zero_a{0x800E6750};   // 0.
