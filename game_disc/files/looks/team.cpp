// Those who fight for the players' teams.
#include "game_disc/files/looks/looks.h"
#include "game_disc/files/paint.h"

#include <cstdlib>

// --- Sprigs and bellows: the game gives both one model, so each leaves out what the other carries -------------------

namespace {

void acorn_hat(NodeMaker& hat) { hat.turned({{-55, 8}, {-38, 10}, {-34, 60}, {0, 128}, {22, 130}}, 8, kHatCloth); }
void cap_with_leaves(NodeMaker& hat) {
    acorn_hat(hat);
    for (const int side : {1, -1}) {
        const std::array<Corner, 4> leaf = {
            {{0, -50, 0}, {side * 60, -150, 20}, {side * 70, -60, -30}, {side * 150, -105, 0}}};
        hat.face(leaf, kTrimCloth).face({leaf[1], leaf[0], leaf[3], leaf[2]}, kTrimCloth);
    }
}
void bellows(NodeMaker& pack) {  // upright, its nozzle over the shoulder
    pack.turned({{-110, 30}, {-80, 100}, {-35, 70}, {10, 115}, {55, 75}, {95, 100}, {110, 20}}, 6, kPackCloth, 0, -50);
    pack.rod({20, -100, -50}, 24, {95, -270, -30}, 14, kPackCloth);
}
void bellows_in_hand(NodeMaker& hand) {
    hand.turned({{40, 30}, {60, 95}, {90, 65}, {120, 100}, {150, 65}, {180, 90}, {200, 20}}, 6, kPackCloth);
}
int leaf(int x, int y) {
    if (y < 2 || y > 13) return kNothing;
    return x % 8 == 0 || y == 8 ? kBright : kBright + 1 + (y < 8);
}
int acorn_cup(int x, int y) { return kWood + std::clamp((x / 2 + y / 2) % 2 * 2 + grain(x, y, 7) / 180, 0, 2); }

int blowing_face(int x, int y) {  // with its cheeks full of air
    const int beside = std::abs(x);
    if (is_in(beside, y, 16, 21, 8, 5)) return is_in(beside, y, 14, 19, 2, 1) ? kWhite : kCheek;
    if (is_in(x, y, 0, 22, 3, 3)) return is_in(x, y, 0, 22, 1, 1) ? kInk : kBright;
    if (is_in(beside, y, 8, 13, 2, 3)) return kInk;
    return is_in(beside, y, 8, 13, 5, 4) ? kWhite : kNothing;
}
int pleats(int x, int y) {
    if (y < 3 || y > 12) return kWood + 3;  // its boards
    return x % 11 == 0 ? kWhite : kBright + (y / 2 % 2 ? 0 : 2);
}
int leather_cap(int x, int y) { return y > 12 ? kWhite : x % 8 == 0 ? kBright : kBright + 1; }

}  // namespace

const FigureLook kSprigLook = {.wood = 0xE0B078,
                               .bright = 0x58B040,
                               .hat = cap_with_leaves,
                               .pack = bellows,
                               .hat_cloth = acorn_cup,
                               .pack_cloth = unseen,
                               .trim = leaf};
const FigureLook kGuestLook = {.wood = 0x98603C,
                               .bright = 0xE0A030,
                               .hat = cap_with_leaves,
                               .pack = bellows,
                               .hat_cloth = acorn_cup,
                               .pack_cloth = unseen,
                               .trim = leaf};
const FigureLook kBellowsLook = {.wood = 0xE0A060,
                                 .bright = 0xA05C28,
                                 .face = blowing_face,
                                 .hat = cap_with_leaves,
                                 .pack = bellows,
                                 .in_hand = bellows_in_hand,
                                 .hat_cloth = leather_cap,
                                 .pack_cloth = pleats,
                                 .trim = unseen};

// --- Twig ------------------------------------------------------------------------------------------------------

namespace {

void straw_hat(NodeMaker& hat) { hat.turned({{-40, 70}, {-5, 85}, {8, 205}, {16, 80}}, 9, kHatCloth); }
int freckled_face(int x, int y) {
    const int beside = std::abs(x);
    if ((beside == 4 && y == 20) || (beside == 7 && y == 21) || (beside == 10 && y == 22)) return kWood;
    return merry_face(x, y);
}
int straw(int x, int y) { return y == 6 || y == 7 ? kInk : kBright + (x + y) % 3 / 2 + (x / 2 % 2); }

}  // namespace

const FigureLook kTwigLook = {
    .wood = 0xB88858, .bright = 0xF0D070, .face = freckled_face, .hat = straw_hat, .hat_cloth = straw};

// --- Magpie: a thief with a mask, a beak and a long tail ---------------------------------------------------------

namespace {

void bird_body(NodeMaker& body) {
    round_body(body);
    body.rod({0, -290, 120}, 46, {0, -265, 265}, 0, kTrimCloth);
}
void crest(NodeMaker& hat) {
    for (const int back : {0, 1, 2})
        hat.rod({0, -10 + 14 * back, -40 * back}, 34, {0, -130 + 45 * back, -90 - 60 * back}, 0, kHatCloth);
}
void long_tail(NodeMaker& pack) {
    for (const int side : {-1, 0, 1}) {
        const int x = side * 40, end = side ? 230 : 290, down = side ? 95 : 120;
        const std::array<Corner, 4> feather = {
            {{x - 34, -30, 15}, {x + 34, -30, 15}, {x * 2 - 50, down, -end}, {x * 2 + 50, down, -end}}};
        pack.face(feather, kPackCloth).face({feather[1], feather[0], feather[3], feather[2]}, kPackCloth);
    }
}
int masked_face(int x, int y) {
    const int beside = std::abs(x);
    if (is_in(beside, y, 10, 16, 2, 3)) return kInk;
    if (is_in(beside, y, 11, 16, 6, 4)) return kWhite;
    if (y > 9 && y < 22) return kInk;  // all around, with a knot at the back
    if (beside > 59 && y < 27) return kInk;
    return beside < 24 && y >= 22 && y < 36 ? kWhite : kNothing;
}
int feather(int x, int y) {
    if (y > 11) return kWhite;
    return x > 14 && x < 18 ? kInk : kBright + (y > 6);
}

}  // namespace

const FigureLook kMagpieLook = {.wood = 0x404860,
                                .bright = 0x3878D8,
                                .face = masked_face,
                                .body = bird_body,
                                .hat = crest,
                                .pack = long_tail,
                                .hat_cloth = feather,
                                .pack_cloth = feather,
                                .trim = [](int, int y) { return y < 4 ? kInk : kWood + 3; }};

// --- Thistle: a green bud under a purple tuft, with down that carries it ------------------------------------------

namespace {

void bud(NodeMaker& body) {
    body.turned({{-415, 70}, {-370, 105}, {-310, 128}, {-250, 140}, {-190, 120}, {-140, 70}, {-115, 0}}, 8, kBodyCloth);
}
void tuft(NodeMaker& hat) {
    hat.turned({{-160, 190}, {-150, 40}}, 8, kTrimCloth).turned({{-160, 190}, {-40, 95}, {15, 60}}, 8, kHatCloth);
}
void down(NodeMaker& pack) {
    for (const int side : {-1, 0, 1}) {
        const Corner end{side * 150, side ? -90 : -170, -110};
        pack.rod({0, 20, 10}, 8, end, 8, kPackCloth);
        pack.ball(end, 62, 6, 4, kPackCloth);
    }
}
int dreaming_face(int x, int y) {
    const int beside = std::abs(x);
    if (is_in(beside, y, 10, 16, 5, 4) && !is_in(beside, y, 10, 18, 5, 4)) return kInk;  // closed eyes
    if (is_in(beside, y, 18, 21, 4, 2)) return kCheek;
    return is_in(x, y, 0, 22, 2, 2) ? kInk : kNothing;
}
int bristles(int x, int y) { return kBright + std::clamp(2 - y / 6 - (x % 3 == 0), 0, 2); }

}  // namespace

const FigureLook kThistleLook = {.wood = 0x90B868,
                                 .bright = 0xB048C8,
                                 .face = dreaming_face,
                                 .body = bud,
                                 .hat = tuft,
                                 .pack = down,
                                 .hat_cloth = bristles,
                                 .pack_cloth = white,
                                 .trim = bristles};

// --- Whirl: a spinning top -------------------------------------------------------------------------------------

namespace {

void spinning_top(NodeMaker& body) {
    body.turned({{-415, 0}, {-385, 90}, {-325, 165}, {-275, 200}, {-225, 190}, {-150, 80}, {-110, 20}}, 10, kBodyCloth);
}
void peg(NodeMaker& hat) { hat.turned({{-150, 0}, {-140, 45}, {-105, 45}, {-90, 22}, {0, 26}}, 6, kHatCloth); }
int dizzy_face(int x, int y) {
    const int beside = std::abs(x);
    if (y > 28 && y < 33) return kBright + (x + 64) / 4 % 2 * 2;  // bands that blur when it spins
    if (y > 35 && y < 39) return kWhite;
    if (y > 1 && y < 5) return kBright + 1;
    const int from_eye = (beside - 9) * (beside - 9) + (y - 16) * (y - 16);
    if (from_eye < 3) return kInk;
    if (from_eye < 10) return kWhite;
    if (from_eye < 20) return kInk;
    if (from_eye < 38) return kWhite;
    return beside < 7 && y == 23 + (beside / 2 % 2) ? kInk : kNothing;
}
int banded(int x, int y) { return y / 4 % 2 ? kWhite : painted(x, y); }

}  // namespace

const FigureLook kWhirlLook = {
    .wood = 0xE8C088, .bright = 0xF0A020, .face = dizzy_face, .body = spinning_top, .hat = peg, .hat_cloth = banded};

// --- Mallet: broad, and with a hammer on its back ---------------------------------------------------------------

namespace {

void barrel(NodeMaker& body) {
    body.turned({{-412, 0}, {-395, 135}, {-330, 162}, {-250, 172}, {-180, 158}, {-135, 120}, {-115, 20}}, 8,
                kBodyCloth);
}
void hammer(NodeMaker& pack) {
    pack.rod({-90, 110, -35}, 20, {60, -200, -35}, 20, kPackCloth);
    pack.tapered({-80, -310, -110}, {230, -170, 30}, 10, kTrimCloth);
}
void fists(NodeMaker& hand) { hand.tapered({-75, 30, -100}, {75, 170, 140}, 10, kTrimCloth); }
int grim_face(int x, int y) {
    const int beside = std::abs(x);
    if (beside > 3 && beside < 17 && y > 8 + beside / 5 - 1 && y < 12 + (16 - beside) / 5) return kInk;  // its brows
    if (is_in(beside, y, 9, 16, 2, 2)) return kInk;
    if (is_in(beside, y, 9, 16, 5, 4)) return kWhite;
    if (beside < 9 && y > 20 && y < 25) return beside % 4 == 0 || y == 21 || y == 24 ? kInk : kWhite;
    return kNothing;
}
int iron_bound(int x, int y) { return y < 3 || y > 12 ? kInk : x / 2 % 8 == 0 ? kBright : kBright + 1; }

}  // namespace

const FigureLook kMalletLook = {.wood = 0xB06838,
                                .bright = 0xD8A050,
                                .face = grim_face,
                                .body = barrel,
                                .pack = hammer,
                                .in_hand = fists,
                                .trim = iron_bound};
