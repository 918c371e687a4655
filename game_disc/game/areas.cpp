// GAME.BIN: the classes of areas.
#include "battle/areas/areas.h"

#include "game_disc/data.h"

namespace {

void lay_area_classes() {
    disc_vtable(area_vtable, {0, 0x800EA16C, 0x800E9E14, 0});         // counts anew in each frame
    disc_vtable(valued_area_vtable, {0, 0x800EAD3C, 0x800EAC6C, 0});  // units count themselves in
}

const DiscData data(kGame, {lay_area_classes});

}  // namespace
