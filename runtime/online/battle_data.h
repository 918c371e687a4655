// What battles the game can play, as its menus have them in the console's RAM.
#pragma once
#include "online/link_lines.h"

GameBattleData game_battle_data();             // without maps while the menus are not there
u8 battle_player_counts(const BattleChoice&);  // bit n: n can play it, as far as the game tells
