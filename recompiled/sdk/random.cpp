/*
 * Draws numbers from a linear congruential generator whose whole state is one word in the game's
 * memory.
 */
#include "sdk/random.h"

static constexpr Ptr<Ram<u32>> state{0x80013EE0};

u32 sdk_rand() {
    *state = *state * 1103515245 + 12345;
    // The low bits of such a generator repeat soonest.
    return *state >> 16 & 0x7FFF;
}

void sdk_srand(u32 seed) { *state = seed; }

static const TranslatedFunctions functions(kMain, {
    {0x80020984, translated<sdk_rand>},
    {0x800209B4, translated<sdk_srand>},
});
