// Which toys of a level its preset crates and chests hold.
#include "battle/objects/crate_drops.h"

#include "game_disc/data.h"

namespace {

void lay_preset_slots() { disc_values(preset_slots, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}); }

const DiscData data(kEng, {lay_preset_slots});

}  // namespace
