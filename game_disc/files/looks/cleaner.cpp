// The tomcat who cleans up, and whom he chases.
#include "game_disc/files/looks/looks.h"
#include "game_disc/files/paint.h"

#include <algorithm>
#include <cstdlib>

// --- The tomcat: striped, with a white bib --------------------------------------------------------------------------

namespace {

int fur(int x, int y) {
    return kWood + std::clamp((x + cloud(x, y, 8, 128, 8) / 60) % 12 < 4 ? 0 : 2 + y % 3 / 2, 0, 3);
}
int cat_face(int x, int y) {
    const int beside = std::abs(x);
    if (is_in(beside, y, 11, 15, 1, 4)) return kInk;  // eyes that see in the dark
    if (is_in(beside, y, 11, 15, 6, 4)) return kBright + 2;
    if (is_in(beside, y, 11, 15, 7, 5)) return kInk;
    if (is_in(x, y, 0, 20, 2, 1)) return kCheek;
    if ((beside == 0 && y > 20 && y < 24) || (beside < 6 && y == 24 - (beside == 5))) return kInk;
    if (beside > 8 && beside < 24 && (y == 21 || y == 24 + beside / 10)) return kInk;  // whiskers
    if (is_in(beside, y, 5, 23, 7, 4) || is_in(x, y, 0, 40, 16, 11)) return kWhite;
    return fur(x + 64, y);
}
void pointed_ears(NodeMaker& hat) {
    for (const int side : {1, -1}) hat.rod({side * 75, 45, 10}, 62, {side * 115, -105, 10}, 0, kHatCloth);
}
void raised_tail(NodeMaker& pack) {
    constexpr Corner kBends[] = {{0, 70, 10}, {0, 60, -110}, {0, -40, -190}, {0, -180, -200}, {0, -290, -130}};
    for (std::size_t i = 1; i < std::size(kBends); ++i)
        pack.rod(kBends[i - 1], 30, kBends[i], 30 - 4 * int(i == 4), kPackCloth);
}

}  // namespace

const FigureLook kTomcatLook = {.wood = 0x70707C,
                                .bright = 0xF0D020,
                                .face = cat_face,
                                .hat = pointed_ears,
                                .pack = raised_tail,
                                .limbs = fur,
                                .hat_cloth = fur,
                                .pack_cloth = fur};

// --- Mice of sugar, with tails of string ----------------------------------------------------------------------------

namespace {

void mouse_body(NodeMaker& body) {
    round_body(body);
    body.rod({0, -255, 90}, 88, {0, -225, 270}, 12, kTrimCloth).ball({0, -225, 265}, 24, 5, 3, kPackCloth);
}
void round_ears(NodeMaker& hat) {
    for (const int side : {1, -1}) hat.ball({side * 110, -15, 0}, 72, 7, 4, kHatCloth);
}
void string_tail(NodeMaker& pack) {
    pack.rod({0, 90, 20}, 14, {50, 120, -150}, 12, kPackCloth)
        .rod({50, 120, -150}, 12, {-40, 110, -330}, 8, kPackCloth);
}
int mouse_face(int x, int y) {
    const int beside = std::abs(x);
    if (is_in(beside, y, 13, 13, 1, 1)) return kWhite;
    if (is_in(beside, y, 12, 14, 4, 4)) return kInk;
    return is_in(beside, y, 20, 21, 4, 2) ? kCheek : white(x + 64, y);
}
int rosy(int x, int y) { return std::abs(x - 16) < 8 && y > 3 ? kBright + 2 : white(x, y); }

}  // namespace

const FigureLook kMouseLook = {.wood = 0xF8E8F0,
                               .bright = 0xF090B0,
                               .face = mouse_face,
                               .body = mouse_body,
                               .hat = round_ears,
                               .pack = string_tail,
                               .limbs = white,
                               .hat_cloth = rosy,
                               .pack_cloth = painted,
                               .trim = white};
