// The nutcracker king and his crew: beards, crowns, and coats of ermine.
#include "game_disc/files/looks/looks.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

namespace {

int ermine(int x, int y) { return x % 8 == 3 + y / 6 % 2 * 4 && y % 6 < 3 ? kInk : kWhite; }
int velvet(int, int) { return kCheek; }

int royal_face(int x, int y) {
    const int beside = std::abs(x);
    if (y > 30) return ermine(x + 64, y);
    if (const int eye = round_eyes(x, y + 1)) return eye;
    if (is_in(beside, y, 8, 22, 7, 2)) return kInk;  // moustache
    if (y == 26 && beside < 5) return kCheek;
    return y > 21 && is_in(beside, y, 0, 22, 18, 9) ? kWhite : kNothing;  // beard
}

void crown(NodeMaker& hat) {
    constexpr int kPoints = 6, kRadius = 125;
    hat.ball({0, -70, 0}, 85, 6, 4, kTrimCloth).turned({{-65, kRadius}, {20, 110}}, kPoints, kHatCloth);
    for (int i = 0; i < kPoints; ++i) {
        const double around = 2 * std::numbers::pi * i / kPoints;
        const int x = int(std::lround(std::sin(around) * kRadius)), z = int(std::lround(std::cos(around) * kRadius));
        hat.tapered({x - 30, -140, z - 30}, {x + 30, -60, z + 30}, 24, kHatCloth);
    }
}
void cloak(NodeMaker& pack) { pack.tapered({-130, -80, -30}, {130, 110, 20}, 40, kPackCloth); }

}  // namespace

const FigureLook kKingLook = {.wood = 0xE8C898,
                              .bright = 0xF0C030,
                              .face = royal_face,
                              .hat = crown,
                              .pack = cloak,
                              .hat_cloth = painted,
                              .pack_cloth = ermine,
                              .trim = velvet};
