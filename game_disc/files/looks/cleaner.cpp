// The tomcat who cleans up, and whom he chases.
#include "game_disc/files/looks/looks.h"

static void wide_mouth(NodeMaker& mouth) {  // in front of all else
    mouth.tapered({-120, 60, 90}, {120, 110, 190}, 20, kHatCloth)
        .tapered({-120, 170, 90}, {120, 220, 190}, 20, kHatCloth);
}

const FigureLook kTomcatLook = {.wood = 0x484048, .bright = 0xF0C040};
const FigureLook kMouseLook = {.wood = 0xF8F0F4, .bright = 0xF0A0B0};
const FigureLook kGulperLook = {.wood = 0x70A050, .bright = 0xF0D040, .mouth = wide_mouth};
