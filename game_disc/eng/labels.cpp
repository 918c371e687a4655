// How numbers are written on a player's display, and their icons.
#include "game_disc/data.h"

namespace {

void lay_formats() {
    disc_text({0x80051980}, "%d");
    disc_text({0x80051984}, "%d:%d");
    disc_text({0x8005198C}, "%d:0%d");
    disc_text({0x80051994}, "%d/%d");
    disc_text({0x8005199C}, "HUD");
}

const DiscData data(kEng, {lay_formats});

}  // namespace
