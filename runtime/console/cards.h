// The two memory cards. A save is a file of its own on the host.
#pragma once
#include "host/types.h"

void card_setup_folders();
void card_vblank_tick();  // writes what the game has changed, once it has been quiet for a while
void card_flush_all();    // soft reset and normal end: waits until all is written
void card_quit();         // the same within 2000 ms, and not for a card the game is just writing
