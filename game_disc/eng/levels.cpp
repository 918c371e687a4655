// Names of what every level needs: members of the battle data, textures of file 0 and of the level, models.
#include "game_disc/data.h"

namespace {

void lay_battle_data_names() {
    disc_text({0x80051204}, "TOYS.BIN");
    disc_text({0x80051210}, "AMOUNTS.BIN");
    disc_text({0x8005121C}, "RATINGS.BIN");
    disc_text({0x80051228}, "LEVELRATE.BIN");
    disc_text({0x80051238}, "TASKS.BIN");
    disc_text({0x80051244}, "SCENERY.BIN");
}

void lay_texture_names() {
    disc_text({0x80051A84}, "LETTERS");  // of the engine's font
    disc_text({0x80051A8C}, "DIGITS");   // of the two fonts with numbers
    disc_text({0x80051A94}, "MARKERS");
    disc_text({0x80051CD4}, "TILES");
    disc_text({0x80051CE8}, "GROUND");
    disc_text({0x80051D64}, "EDGE");
    disc_values<s16>({0x80051CE0}, {640, 256, 0, 0});  // where the ground's texture lies
}

// One model serves for all that is not a unit, weapon or map object.
void lay_model_names() {
    constexpr const char* kModel = "MODEL1X";
    disc_text({0x80051AA0}, kModel);  // the telescope
    for (u32 i = 0; i < 5; ++i) disc_text({0x80051250 + 8 * i}, kModel);
    disc_text({0x80051CF0}, "MODEL0X");  // the game writes the 1
}

void lay_content_data() {
    disc_values<u16>({0x800BB3CC}, {0xFFF0, 0xFFF1, 0xFFF2, 0xFFF3, 0xFFF4, 0xFFF5, 0xFFF6});  // files with variants
    disc_values<s16>({0x80050F3C}, {300, 0, 0, 0});  // half the way between the two in the focus scene
}

const DiscData data(kEng, {lay_battle_data_names, lay_texture_names, lay_model_names, lay_content_data});

}  // namespace
