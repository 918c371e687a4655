// Who fights in the snow.
#include "game_disc/files/looks/looks.h"

#include <algorithm>
#include <cstdlib>

namespace {

void bobble_hat(NodeMaker& hat) {
    hat.turned({{-95, 20}, {-70, 75}, {-20, 122}, {18, 140}}, 8, kHatCloth).ball({0, -118, 0}, 46, 6, 4, kTrimCloth);
}
void scarf_ends(NodeMaker& pack) {  // they fly behind it
    for (const int side : {1, -1}) {
        const int x = side * 45, end = side > 0 ? 150 : 110;
        const std::array<Corner, 4> wool = {
            {{x - 32, -35, 10}, {x + 32, -35, 10}, {2 * x - 36, 75, -end}, {2 * x + 36, 75, -end}}};
        pack.face(wool, kPackCloth).face({wool[1], wool[0], wool[3], wool[2]}, kPackCloth);
    }
}
int frosty_face(int x, int y) {
    if (y > 25 && y < 32) return (x + 64) / 8 % 2 ? kWhite : kBright + (y < 29);  // the scarf
    return is_in(x, y, 0, 19, 2, 2) ? kCheek : merry_face(x, y);
}
int striped(int, int y) { return y / 4 % 2 ? kWhite : kBright + 1; }
int knitted(int x, int y) { return y > 11 ? kWhite : kSide + 1 + (x / 2 + y) % 2 + (y / 3 % 3 == 0); }

}  // namespace

const FigureLook kHollyLook = {.wood = 0xF0C890,
                               .bright = 0xD03038,
                               .face = frosty_face,
                               .hat = bobble_hat,
                               .pack = scarf_ends,
                               .hat_cloth = knitted,
                               .pack_cloth = striped,
                               .trim = white};
