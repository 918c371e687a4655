// Bombs: carried like blocks, scored in goals, with a burning fuse.
#pragma once
#include "battle/areas/area.h"
#include "battle/blocks/block.h"
#include "battle/teams/team.h"
#include "console/image_tables.h"

// Carried and thrown like a block, until its fuse has burnt down
struct Bomb : Block {
    Ram<s32> fuse;             // frames left once it is lit; 90 at first
    Ram<Ptr<Team>> team;       // of who held it last; 0 none
    Ram<Ptr<Area>> last_goal;  // area that it scored in last; 0 none
};
static_assert(offsetof(Bomb, fuse) == 240 && sizeof(Bomb) == 252);

inline constexpr auto bomb_vtable = method_table<kGame, 0x800C3FD4, 14>;
inline constexpr Ptr<IndexPool> bomb_pool{0x801170E0};     // 0, 1 or 2 slots
inline constexpr Ptr<Ram<u16>> bomb_capacity{0x801170F8};  // slots of the pool; 0: nothing to do
inline constexpr Ptr<Bomb> bombs{0x801170FC};              // [2]
inline constexpr Ptr<Ram<u32>> bomb_slot{0x80117EDC};      // of the bomb that was made last: hidden argument
// frames until the next bomb; 0 lets a second one be dropped
inline constexpr Ptr<Ram<s32>> bomb_countdown{0x80117EE0};

// Decides how many bombs the level can have: 0, 1 or 2.
void game_bombs_init();
// The first bomb comes in 150 frames.
void game_bombs_start_countdown();
// The newest bomb. Null: there is none.
Ptr<Bomb> game_bomb_first();
// Drops a bomb, if there is room and the last one was 10 frames ago.
void game_bomb_drop(Ptr<Point> position, s32 fuse);
// A frame of all bombs; in bomb battles makes the next, and missing units.
void game_bombs_update(CpuState&);
// Frames left of the newest bomb's fuse, 0 without one.
s32 game_bomb_fuse_left();
// The team that held the bomb last.
Ptr<Team> game_bomb_team(Ptr<Bomb> bomb);

// --- A bomb's frame --------------------------------------------------------------------------------
// A bomb's frame: bounces, scores, burns down. False: it has exploded.
bool game_bomb_update(CpuState&, Ptr<Bomb> bomb);
// Scores once for each visit to another team's goal.
void game_bomb_check_goals(CpuState&, Ptr<Bomb> bomb);
// Stops the bomb at the map's edge.
void game_bomb_stop_at_edge(Ptr<Bomb> bomb);
