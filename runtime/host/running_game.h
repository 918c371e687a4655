// What the host layer knows of the game that runs above it. The console and the graphics write it before the vertical
// blank shows its picture; the host only reads.
#pragma once
#include "host/types.h"

struct RunningGame {
    u64 vblanks = 0;           // vertical blanks since the reset
    u64 flips = 0;             // pictures that the game has shown
    bool loading = false;      // it waits for a file from the disc
    bool shows_movie = false;  // the display is on and in 24-bit colour
    bool menus_came = false;   // the main menu has been shown since the reset
};
inline RunningGame running_game;
