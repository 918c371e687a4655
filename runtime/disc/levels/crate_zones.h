// A custom level may say what drops in its crate zones, and how often. The game has that for all maps in LEVELS.BIN.
#pragma once
#include "levels/package.h"

std::vector<u8> disc_make_crate_zones(const CustomLevel& level);  // empty: the game's LEVELS.BIN is not as expected
