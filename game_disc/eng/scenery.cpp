// Scenery: its class, and the names by which models and their parts get a role. They are in capitals, as model files
// have them.
#include "battle/objects/scenery_setup.h"
#include "game_disc/data.h"

namespace {

void lay_class() {
    constexpr u32 kYes = 0x80073C80, kTakeDamage = 0x80073ADC;
    disc_vtable(scenery_vtable, {0, 0x8008D3B4, 0x8008F850, 0x8008D400, 0x8008D408, kYes, 0x8008D43C, 0x8008EB90,
                                 0x8008FA90, kTakeDamage, 0x8008F83C});
}

void lay_names() {
    disc_text({0x80051890}, "HOME");  // a team's building
    disc_text({0x80051898}, "TEAMHOUSE");
    disc_text({0x800518A4}, "FLAGPOLE");
    disc_text({0x800518B0}, "MAKERS");  // builds a base
    disc_text({0x800518B8}, "PILEOFSMALLCUBES");
    disc_text({0x800518CC}, "PORTAL");
    disc_text({0x800518D4}, "KEYSTONEHALL");
    disc_text({0x800518E4}, "DOMETOWER");

    disc_text({0x80051900}, "TURNER_");  // parts of the builder; a letter follows, and 1 or 2
    disc_text({0x80051908}, "SLID");
    disc_text({0x80051910}, "MOUNTEDTURRET");
}

void lay_shapes() {
    disc_values<u16>({0x800518F0}, {768, 768, 768});  // of a pile of cubes
    disc_values<s16>({0x800518F8}, {0, -128, 0, 0});  // a block stands on the ground
}

const DiscData data(kEng, {lay_class, lay_names, lay_shapes});

}  // namespace
