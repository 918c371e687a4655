// ENG.BIN: how units boast of each kind of hit.
#include "game_disc/data.h"

static void lay_boasts() {
    disc_words(0x8004F8E8, {0x8005F634, 0x8005F65C, 0x8005F63C, 0x8005F64C, 0x8005F644, 0x8005F654});
}

static const DiscData data(kEng, {lay_boasts});
