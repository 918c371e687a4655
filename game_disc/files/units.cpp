#include "game_disc/files/files.h"

void add_units(GameFiles& files) {
    for (const int member : {1, 2, 3, 4, 5}) put_member(files, kBattleNumbers, member, {"X.BIN", FileBytes(20000)});
}
