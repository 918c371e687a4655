#include "game_disc/files/files.h"

void add_level(GameFiles&) {}
