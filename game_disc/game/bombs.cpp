// GAME.BIN: bombs are blocks that somebody throws and that explode.
#include "battle/blocks/bombs.h"
#include "game_disc/data.h"

namespace {

void lay_class() {
    constexpr u32 kNothing = 0x800E6750, kTurnsItself = 0x80073C80;
    disc_vtable(bomb_vtable, {0, 0x800E82D4, 0x800E612C, 0x800E4428, 0x800E4430, kTurnsItself, 0x800E436C, 0x800E62CC,
                              kNothing, kNothing, kNothing, 0x800E8E18, 0x800E8DEC, kNothing});
}

const DiscData data(kGame, {lay_class});

}  // namespace
