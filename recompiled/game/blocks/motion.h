// How blocks move: in hands, in tow, thrown, falling, landing.
#pragma once
#include "game/blocks/block.h"
#include "game/map_objects/map_object.h"

inline constexpr Ptr<Ram<u16>> placed_layer{0x80117E7C};   // of the block put down last; interpreted code reads it
inline constexpr Ptr<Point> held_block_probe{0x80117E84};  // point ahead of the holder that was looked at last

// A frame of a towed block: follows carrier or block ahead as on a spring.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block)> game_obj240_tow_step{0x800E4B3C};
// The block has landed: enters a base if it can, and gets its shape.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, bool is_kicked)> game_obj240_land{0x800E50D8};
// A frame of a block that sways down from the sky.
constexpr GameRoutine<void(Ptr<Block> block)> game_obj240_descent_step{0x800E540C};
// A frame of a block: moves, bounces off what it hits, stacks, lands.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block)> game_obj240_step{0x800E5580};
// Stops a moving block that runs into another object.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<WorldObject> other)> game_block_stop_on_contact{0x800E6A10};

// --- In hands and in tow ---------------------------------------------------------------------------
// Somebody takes the block, from wherever it is.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<WorldObject> holder)> game_obj240_release{0x800E4438};
// Puts a held block down; gives the UnitAction bit for its height.
constexpr GameRoutine<u16(CpuState&, Ptr<Block> block, Ptr<ShortVector> point)> game_obj240_place_at_cell{0x800E4504};
// A carrier takes the block into its tow.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<MapObject> carrier)> game_obj240_move_link{0x800E4698};
// The block comes off its carrier and falls.
constexpr GameRoutine<void(Ptr<Block> block)> game_obj240_unlink{0x800E478C};
// Throws a block, unless it is towed. Lift below 0 is up.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, u16 heading, u16 speed, s16 lift)> game_obj240_launch{
    0x800E61C8};

// --- Called by address alone -----------------------------------------------------------------------
// Forgets an object that goes away; without holder it flies off.
constexpr GameRoutine<void(CpuState&, Ptr<Block> block, Ptr<WorldObject> object)> game_obj240_on_unlinked{0x800E612C};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> chest_shape_offset{0x800C3EB4};  // offset of a landed chest's shape
inline constexpr Ptr<Point> block_shape_offset{0x800C3EBC};  // the same for a block of one cell
