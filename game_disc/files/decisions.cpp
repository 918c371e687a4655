#include "game_disc/files/files.h"

void add_decisions(GameFiles& files) { files[457 + 3] = bind_write({}); }
