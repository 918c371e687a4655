// GAME.BIN: kinds of units.
#include "game_disc/data.h"

namespace {

// Those that only the level places guard it in battles for it.
void lay_tough_kinds() {
    constexpr u32 kRules = 0x800C3D68, kFirst = 13, kLast = 61, kTough = 0x800E0C70, kUsual = 0x800E0CD8;
    for (u32 kind = kFirst; kind <= kLast; ++kind)
        disc_words(kRules + 4 * (kind - kFirst), {kind < 40 ? kTough : kUsual});
}

const DiscData data(kGame, {lay_tough_kinds});

}  // namespace
