// How numbers are written on a player's display, their icons, and the sides' colours.
#include "game_disc/data.h"
#include "game_disc/files/sides.h"

#include <iterator>

namespace {

void lay_formats() {
    disc_text({0x80051980}, "%d");
    disc_text({0x80051984}, "%d:%d");
    disc_text({0x8005198C}, "%d:0%d");
    disc_text({0x80051994}, "%d/%d");
    disc_text({0x8005199C}, "HUD");
}

void lay_side_colours() {
    constexpr Ptr<Ram<u32>> kColours{0x800BA5B4};  // 0xBBGGRR
    for (u32 side = 0; side < std::size(kSideColours); ++side) {
        const u32 colour = kSideColours[side];
        kColours[side] = (colour & 0xFF) << 16 | (colour & 0xFF00) | colour >> 16;
    }
    kColours[std::size(kSideColours)] = 0xFFFFFF;  // nobody's
}

const DiscData data(kEng, {lay_formats, lay_side_colours});

}  // namespace
