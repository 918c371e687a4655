// The game's words in the console's RAM that online play reads and writes.
#pragma once
#include "online/players.h"

// When one of those who are out holds the battle's pause menu, another player gets it.
void game_hand_over_pause(PlayerSet out, int holder);

bool game_shows_menus();  // and starts no battle
void game_reset_pads();   // player n plays with pad n
