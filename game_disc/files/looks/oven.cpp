// Who fights around the toy oven.
#include "game_disc/files/looks/looks.h"
#include "game_disc/files/paint.h"

#include <cstdlib>

// --- Gingerbread: rolled flat, with lines of icing and buttons ------------------------------------------------------

namespace {

// Around (0, y, 0), half as deep as wide.
void biscuit(NodeMaker& body, const std::vector<NodeMaker::Ring>& rings) { body.turned(rings, 8, kBodyCloth); }
void gingerbread_body(NodeMaker& body) {
    biscuit(body,
            {{-430, 40}, {-415, 100}, {-350, 140}, {-280, 125}, {-255, 90}, {-235, 130}, {-150, 145}, {-110, 60}});
}
int baked(int x, int y) { return kWood + std::clamp(1 + cloud(x * 2, y * 2, 16, 128, 21) / 80, 0, kWoods - 1); }

int gingerbread_face(int x, int y) {
    const int beside = std::abs(x), wave = std::abs((x + 64) % 8 - 4) / 2;
    if (is_in(beside, y, 9, 11, 1, 1)) return kInk;
    if (is_in(beside, y, 9, 11, 4, 4)) return kWhite;
    if (beside < 12 && (y == 22 - beside * beside / 30 || y == 23 - beside * beside / 30)) return kWhite;  // a smile
    if (is_in(beside, y, 16, 17, 3, 2)) return kBright;
    if (beside < 3 && (y == 33 || y == 34 || y == 39 || y == 40)) return kBright + 1;  // buttons
    if (y == 28 + wave || y == 45 - wave || y == 3 + wave) return kWhite;
    return baked(x + 64, y);
}
int iced_limb(int x, int y) { return y > 10 && y < 13 - x % 3 / 2 ? kWhite : baked(x, y); }

}  // namespace

const FigureLook kGingerbreadLook = {
    .wood = 0x9A5424, .bright = 0xF05890, .face = gingerbread_face, .body = gingerbread_body, .limbs = iced_limb};

// --- Crumble: somebody has had a bite --------------------------------------------------------------------------------

namespace {

void bitten_body(NodeMaker& body) {
    body.turned({{-330, 30}, {-320, 120}, {-280, 150}, {-210, 155}, {-150, 140}, {-110, 60}}, 8, kBodyCloth);
    body.tapered({-150, -420, -70}, {-20, -300, 70}, 14, kHatCloth)
        .tapered({-40, -365, -60}, {60, -300, 60}, 10, kHatCloth);
}
int crumbly(int x, int y) {  // with drops of chocolate
    const int column = x / 10, row = y / 8;
    const int across = x % 10 - 3 - grain(column, row, 22) / 64, down = y % 8 - 2 - grain(column, row, 23) / 64;
    return across * across + down * down < 4 ? kInk : baked(x, y);
}
int bitten_face(int x, int y) {
    const int beside = std::abs(x);
    if (y < 7 + std::abs((x + 64) % 12 - 6) / 2)
        return kBright + 2 - (cloud(x * 4, y * 4, 8, 128, 23) > 140);  // the bite
    if (is_in(x, y, -10, 18, 2, 2) || is_in(x, y, 11, 17, 1, 1)) return kInk;
    if (is_in(x, y, -10, 18, 5, 5) || is_in(x, y, 11, 17, 3, 3)) return kWhite;
    if (beside < 9 && y == 29 + (x + 64) / 3 % 2) return kInk;  // its mouth trembles
    return crumbly(x + 64, y);
}

}  // namespace

const FigureLook kCrumbleLook = {.wood = 0xC08040,
                                 .bright = 0xF0D090,
                                 .face = bitten_face,
                                 .body = bitten_body,
                                 .limbs = crumbly,
                                 .hat_cloth = crumbly};

// --- The baker: all in white, below a tall cap ----------------------------------------------------------------------

namespace {

void body_with_cap(NodeMaker& body) {  // on his nutcracker nothing else of him is seen
    round_body(body);
    body.turned({{-600, 20}, {-590, 110}, {-535, 155}, {-480, 120}, {-465, 100}, {-365, 108}}, 8, kHatCloth);
}
int pleated(int x, int y) { return y > 11 ? kWhite : x % 5 == 0 ? kWood + kWoods - 1 : kWhite; }
int bakers_face(int x, int y) {
    const int beside = std::abs(x);
    if (y > 26 && y < 31) return beside < 8 && y > 28 ? kBright + 2 : kBright + (x + 64) / 3 % 2;  // a neckerchief
    if (y >= 31) return (beside == 6 || beside == 7) && y % 5 < 2 ? kInk : beside == 0 ? kWood + 3 : kWhite;
    if (beside > 1 && beside < 17 && y > 20 - beside / 5 && y < 24 - beside / 4) return kInk;  // a moustache
    if (is_in(x, y, 0, 18, 3, 2)) return kCheek;
    if (is_in(beside, y, 9, 13, 2, 2)) return kInk;
    if (is_in(beside, y, 9, 13, 4, 4)) return kWhite;
    if (beside > 4 && beside < 14 && y == 7 + beside / 6) return kInk;  // brows: he is not pleased
    return beside > 27 && y > 8 ? kInk : grained(x + 64, y);
}

}  // namespace

const FigureLook kBakerLook = {.wood = 0xF0C8A0,
                               .bright = 0xE02828,
                               .face = bakers_face,
                               .body = body_with_cap,
                               .limbs = white,
                               .hat_cloth = pleated};

// --- The stamper: a cutter for biscuits, upside down ----------------------------------------------------------------

namespace {

void cutter(NodeMaker& hat) {
    for (int i = 0; i < 5; ++i) {  // a star of tin
        constexpr int kPoints[5][2] = {{0, 190}, {181, 59}, {112, -154}, {-112, -154}, {-181, 59}};
        hat.rod({kPoints[i][0] / 2, 10, kPoints[i][1] / 2}, 50, {kPoints[i][0], -60, kPoints[i][1]}, 20, kHatCloth);
    }
    hat.turned({{-70, 90}, {20, 125}, {25, 150}}, 8, kHatCloth);
}
int tin(int x, int y) { return y > 12 ? kInk : kBright + std::clamp(x / 5 % 3 + (y < 2), 0, kBrights - 1); }

}  // namespace

const FigureLook kStamperLook = {.wood = 0xA06838, .bright = 0xA8B4C4, .hat = cutter, .hat_cloth = tin};
