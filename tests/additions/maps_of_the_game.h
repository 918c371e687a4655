// Stand-ins for maps that the game's own disc has, and that six players get more of.
#pragma once
#include "game_disc/disc.h"

constexpr u16 kHillLevel = 1;     // for two teams, which an online game opens to four
constexpr u16 kIslandLevel = 27;  // in a sea that becomes land
GameFiles files_with_maps_of_the_game();
