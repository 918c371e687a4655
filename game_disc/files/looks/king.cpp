// The nutcracker king and his crew.
#include "game_disc/files/looks/looks.h"

static void crown(NodeMaker& hat) { hat.turned({{-60, 110}, {15, 100}}, 6, kHatCloth); }

const FigureLook kKingLook = {.wood = 0xE8C898, .bright = 0xF0C030, .hat = crown, .hat_cloth = painted};
