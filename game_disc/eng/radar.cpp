// The radar: four quarters of its backdrop.
#include "game_disc/data.h"

namespace {

void lay_radar() {
    constexpr Ptr<Ram<s16>> kQuarters{0x80051718};  // left, top, right, bottom
    disc_values(kQuarters, {134, 57, 70, 25, 134, 57, 198, 25, 134, 57, 70, 89, 134, 57, 198, 89});
    disc_text({0x80051738}, "RADAR");
}

const DiscData data(kEng, {lay_radar});

}  // namespace
