// The game's table of which battles each map has. Its menus get a longer copy, with the maps that the game lacks.
#pragma once
#include "levels/package.h"

bool disc_map_table_is_ours();

// Battles of the game have types from 1 on. 0: none of them.
constexpr u32 disc_mode_of_type(u32 battle_type) {
    constexpr u32 kModes[] = {0, kDeathmatch, kCapture, kDomination, kBombball};
    return battle_type < std::size(kModes) ? kModes[battle_type] : 0;
}
