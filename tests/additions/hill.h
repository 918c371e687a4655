// A map of the game's for two teams, which an online game opens to four.
#pragma once
#include "game_disc/disc.h"

constexpr u16 kHillLevel = 1;
GameFiles files_with_hill();
