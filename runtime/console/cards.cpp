#include "console/cards.h"

void card_setup_folders() {}
void card_vblank_tick() {}
void card_flush_all() {}
void card_quit() {}
