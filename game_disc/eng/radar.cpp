// The radar: four quarters of its backdrop, and the colours of the sides.
#include "game_disc/data.h"

namespace {

void lay_radar() {
    constexpr Ptr<Ram<s16>> kQuarters{0x80051718};  // left, top, right, bottom
    disc_values(kQuarters, {134, 57, 70, 25, 134, 57, 198, 25, 134, 57, 70, 89, 134, 57, 198, 89});
    disc_text({0x80051738}, "RADAR");
    disc_words(0x800BA5B4, {0x3040D0, 0xC06030, 0x50A030, 0x30B0E0, 0xA04080, 0x2070E0, 0xA0A020, 0xA060D0, 0x808080,
                            0xFFFFFF});
}

const DiscData data(kEng, {lay_radar});

}  // namespace
