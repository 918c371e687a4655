// Playing cards that walk.
#include "game_disc/files/looks/looks.h"

#include <cstdlib>

namespace {

void card(NodeMaker& body) {
    constexpr Texels kFront{44, 0, 83, 47};  // and the back: the same from both ends
    body.colour = 0xB0B0B0;
    body.box({-140, -480, -15}, {140, -100, 15}, kFront);
}
int heart(int x, int y) {
    const int beside = std::abs(x);
    return beside + y < 4 && !(y < -2 && beside == 0) && y > -4 && beside < 5;
}
int three_of_hearts(int x, int y) {
    const int beside = std::abs(x);
    if (beside > 18 || y < 1 || y > 46) return kInk;
    if (heart(x + 13, y - 7) || heart(x - 13, y - 40) || heart(x, y - 34)) return kBright;
    if (is_in(beside, y, 7, 16, 2, 4)) return kInk;
    return y == 25 - beside / 3 && beside < 6 ? kInk : kWhite;
}

}  // namespace

const FigureLook kCardLook = {.wood = 0xE8D8C0, .bright = 0xE82838, .face = three_of_hearts, .body = card};
