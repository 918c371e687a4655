// How the scene is drawn: who draws which objects, and the colours in which these flash.
#include "game_disc/data.h"

namespace {

void lay_drawers() {
    constexpr u32 kClassDrawers = 0x800BA654, kFlashColours = 0x800BA680;
    disc_words(kClassDrawers,
               {0x80096BD0, 0x800971F8, 0x800975A8, 0x8009796C, 0x80097C98, 0x80098088, 0x80098578, 0, 0});
    disc_words(kFlashColours, {0xFFFFFF, 0x2020FF, 0x20FF20, 0xFF4020, 0x20FFFF, 0xFF20FF, 0xFFFF20, 0x2080FF, 0xFF8080,
                               0x80FF80, 0x8080FF, 0x808080, 0x404040});
}

const DiscData data(kEng, {lay_drawers});

}  // namespace
