// The game from its first instruction to its last: it loads the program files in turn and runs menus, ROT screen,
// movies and battles.
#pragma once
#include "console/image_tables.h"

// The routines that the game is run by. The table comes from the disc, behind the one of the files.
struct ModuleTable {
    Ram<u32> show_intro, leave_battle;
    Ram<u32> run_menus, run_demo, run_battle, run_rot_screen;
    Ram<u32> start, set_defaults, make_frames, make_heap, shut_down;
    Ram<u32> show_loading_screen, enter_menus, unused, after_battle, show_movie;
};
static_assert(sizeof(ModuleTable) == 64);
inline constexpr Ptr<ModuleTable> module_table{function_table<kSys, 0x80010184, 16>.address};
