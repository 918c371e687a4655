// ENG.BIN: the colours of what is left of units, by their kind.
#include "game_disc/data.h"

static void lay_debris_colours() {
    constexpr u32 kKinds = 62, kSome[] = {0x4080C0, 0x60C060, 0xC06040, 0xA0A0A0};
    for (u32 kind = 0; kind < kKinds; ++kind) disc_words(0x800B03FC + 4 * kind, {kSome[kind % 4]});
}

static const DiscData data(kEng, {lay_debris_colours});
