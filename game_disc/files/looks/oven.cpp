// Who fights around the toy oven.
#include "game_disc/files/looks/looks.h"

namespace {

void bakers_cap(NodeMaker& hat) { hat.turned({{-45, 12}, {-30, 100}, {-5, 150}, {12, 100}}, 8, kHatCloth); }
void pot(NodeMaker& hat) { hat.turned({{-70, 90}, {20, 125}, {25, 150}}, 8, kHatCloth); }

}  // namespace

const FigureLook kGingerbreadLook = {.wood = 0x8A4A20, .bright = 0xF080A0};
const FigureLook kCrumbleLook = {.wood = 0xC88848, .bright = 0x503020};
const FigureLook kBakerLook = {.wood = 0xF0D0B0, .bright = 0xF0F0F8, .hat = bakers_cap, .hat_cloth = white};
const FigureLook kStamperLook = {.wood = 0xA06838, .bright = 0x909098, .hat = pot};
