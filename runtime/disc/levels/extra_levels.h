// The maps that the program adds to the game's own (levels/builder/extra_maps.h). They are built when a disc is opened,
// from what that disc has, and served in the place of the map Quarry.
#pragma once
#include "host/types.h"

#include <span>

constexpr u32 kQuarryMap = 6;  // on which every extra map stands

void disc_build_extra_levels();
u32 disc_extra_levels();  // how many there are
std::span<const u8> disc_extra_level_data(u32 index);
u64 disc_extra_levels_hash();  // for online play: the same on machines that built the same

// The player's choice: a number from 1 on, 0 for none. Any thread.
u32 disc_picked_extra();
bool disc_is_extra_map(u32 map);
u32 disc_pick_extra(u32 number);  // what was picked before
bool disc_read_extra_sector(u32 lba, u8* out);
