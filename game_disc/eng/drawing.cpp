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

void lay_upright() { disc_values<s16>({0x800BA6B4}, {0, 4096, 0}); }  // of map objects that lean

void lay_blocks() {
    disc_text({0x800519A4}, "BLOCK");  // three colour tables, one below the other
    disc_text({0x800519B0}, "CUBES");
    disc_text({0x80051858}, "DEMO");  // the sign while no human plays
    disc_values(Ptr<Ram<u8>>{0x800519BC}, {0, 1, 2, 3, 1, 4, 3, 6, 4, 5, 6, 7, 5, 0, 7, 2, 5, 4, 0, 1, 2, 3, 7, 6});
    disc_values(Ptr<Ram<u16>>{0x800519D4}, {0, 0x3F3F, 0, 0x2020, 0x3F3F, 0, 0x1515, 0x2A2A, 0x3F3F});
    disc_values(Ptr<Ram<u32>>{0x800519E8},
                {0x4020FF, 0xFF4020, 0x20FF40, 0x20FFFF, 0xFF40FF, 0xFFFF40, 0x2080FF, 0x808080, 0xFFFFFF});
}

const DiscData data(kEng, {lay_drawers, lay_upright, lay_blocks});

}  // namespace
