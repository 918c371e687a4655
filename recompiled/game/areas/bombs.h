// Bombs: carried like blocks, scored in goals, with a burning fuse.
#pragma once
#include "eng/teams/team.h"
#include "game/areas/area.h"
#include "game/blocks/block.h"

// Carried and thrown like a block, until its fuse has burnt down
struct Bomb : Block {
    Ram<s32> fuse;             // frames left once it is lit; 90 at first
    Ram<Ptr<Team>> team;       // of who held it last; 0 none
    Ram<Ptr<Area>> last_goal;  // area that it scored in last; 0 none
};
static_assert(offsetof(Bomb, fuse) == 240 && sizeof(Bomb) == 252);

inline constexpr Ptr<VirtualSlot> bomb_vtable{0x800C3FD4};  // [14]
inline constexpr Ptr<IndexPool> bomb_pool{0x801170E0};      // 0, 1 or 2 slots
inline constexpr Ptr<Ram<u16>> bomb_capacity{0x801170F8};   // slots of the pool; 0: nothing to do
inline constexpr Ptr<Bomb> bombs{0x801170FC};               // [2]
inline constexpr Ptr<Ram<u32>> bomb_slot{0x80117EDC};       // of the bomb that was made last: hidden argument
// frames until the next bomb; 0 lets a second one be dropped
inline constexpr Ptr<Ram<s32>> bomb_countdown{0x80117EE0};

// Prepares a record, once.
constexpr GameRoutine<Ptr<Bomb>(Ptr<Bomb> record)> game_obj252_construct_plain{0x800E81AC};
// Makes a bomb with model and shape.
constexpr GameRoutine<Ptr<Bomb>(Ptr<Bomb> record, bool is_registered)> game_obj252_construct{0x800E81E0};
// Decides how many bombs the level can have: 0, 1 or 2.
constexpr GameRoutine<void()> game_obj252_pool_reset{0x800E8364};
// The first bomb comes in 150 frames.
constexpr GameRoutine<void()> game_obj252_delay_set{0x800E83CC};
// The newest bomb. Null: there is none.
constexpr GameRoutine<Ptr<Bomb>()> game_obj252_first{0x800E83DC};
// Takes a record for a bomb; the caller has looked for room.
constexpr GameRoutine<Ptr<Bomb>()> game_obj252_alloc{0x800E8474};
// Gives a bomb's record back.
constexpr GameRoutine<void(Ptr<Bomb> bomb)> game_obj252_delete{0x800E84B4};
// Drops a bomb, if there is room and the last one was 10 frames ago.
constexpr GameRoutine<void(Ptr<Point> position, s32 fuse)> game_obj252_spawn{0x800E84DC};
// A frame of all bombs; in bomb battles makes the next, and missing units.
constexpr GameRoutine<void(CpuState&)> game_obj252_update{0x800E85D0};
// Frames left of the newest bomb's fuse, 0 without one.
constexpr GameRoutine<s32()> game_obj252_first_fuse{0x800E8DA4};
// The team that held the bomb last.
constexpr GameRoutine<Ptr<Team>(Ptr<Bomb> bomb)> game_object_read_244{0x800E8DE0};
// Lets all units want the bomb.
constexpr GameRoutine<void(Ptr<Bomb> bomb)> game_obj252_call_units{0x800E9288};

// --- A bomb's frame --------------------------------------------------------------------------------
// A bomb's frame: bounces, scores, burns down. False: it has exploded.
constexpr GameRoutine<bool(CpuState&, Ptr<Bomb> bomb)> game_obj252_step{0x800E89DC};
// Scores once for each visit to another team's goal.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb)> game_obj252_goal_check{0x800E8BC0};
// Blows the bomb up: crater, and a hit for all around it.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb)> game_obj252_explode{0x800E8CBC};
// Stops the bomb at the map's edge.
constexpr GameRoutine<void(Ptr<Bomb> bomb)> game_obj252_edge_check{0x800E8ED4};
// Sparks at the burning fuse, in the colour of the team.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb)> game_obj252_fuse_sparks{0x800E9078};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a bomb; flag 1 gives its record back.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb, u32 flags)> game_obj252_destruct{0x800E82D4};
// Throws the bomb, as a block.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb, u16 heading, u16 speed, s16 lift)> game_obj252_linked_step{
    0x800E8DEC};
// Somebody takes or drops the bomb; remembers his team.
constexpr GameRoutine<void(CpuState&, Ptr<Bomb> bomb, Ptr<WorldObject> holder)> game_obj252_attach{0x800E8E18};
