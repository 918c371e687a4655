// ENG.BIN: how units find the parts of their models.
#include "game_disc/data.h"

namespace {

// Each name and its closing zero must fit before the next address. "RIGHT_HAND_" has 11 letters
// and fills its 12 bytes exactly, up to 0x8004F608; a longer name would be cut into by the one
// after it.
void lay_part_names() {
    disc_text({0x8004F5FC}, "RIGHT_HAND_");
    disc_text({0x8004F608}, "RIGHT_CLAW_");
    disc_text({0x8004F614}, "RHAND_");
    disc_text({0x8004F61C}, "LEFT_HAND_A");
    disc_text({0x8004F628}, "LEFT_CLAW_A");
    disc_text({0x8004F634}, "LHAND_");
    disc_text({0x8004F63C}, "TORSO_ALL");
    disc_text({0x8004F648}, "TORSO_UP");
    disc_text({0x8004F654}, "TORSO");
    disc_text({0x8004F660}, "RIGHT_ARM_A");
    disc_text({0x8004F66C}, "RIGHT_SHOULDER");
    disc_text({0x8004F67C}, "LEFT_ARM_AL");
    disc_text({0x8004F688}, "LEFT_SHOULDER_");
    disc_text({0x8004F698}, "RIGHT_FOOT_");
    disc_text({0x8004F6A4}, "LEFT_FOOT_A");
}

const DiscData data(kEng, {lay_part_names});

}  // namespace
