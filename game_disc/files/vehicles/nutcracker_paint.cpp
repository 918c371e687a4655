#include "game_disc/files/vehicles/nutcracker_paint.h"

#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/sides.h"

namespace {

// What goes around the head, below it what goes around the coat, and the rest beside that.
enum Colour : int {
    kBlack,
    kSoot,
    kMaroon,
    kRed,
    kScarlet,
    kBronze,
    kGold,
    kGleam,
    kGrey,
    kSilver,
    kWhite,
    kTan,
    kSkin,
    kPeach,
    kBlue,
    kCheek
};
const std::vector<u32> kColours = {0x1C1420, 0x3C3040, 0x70101C, 0xB01C28, 0xE03C38, 0x8A5A10, 0xE0A020, 0xFFE880,
                                   0x888C9C, 0xD0D4E0, 0xFFFFFF, 0xB87850, 0xE8B080, 0xFFD4A8, 0x2858B8, 0xF08070};

int face(int x, int y) {
    const int beside = std::abs(2 * x - 127) / 2;                                             // from the nose
    if (beside > 34) return (x / 2 + cloud(x / 2, y, 8, 64, 1) / 60) % 4 ? kWhite : kSilver;  // hair
    if (y < 8) return y == 7 && beside > 8 && beside < 28 ? kBlack : kSkin;
    if (y < 11 && beside > 6 && beside < 27 - 2 * (10 - y)) return kBlack;  // brows, which scowl
    const int from_pupil = (beside - 16) * (beside - 16) + 4 * (y - 13) * (y - 13);
    if (from_pupil < 90) return from_pupil < 16 ? kBlack : from_pupil < 34 ? kBlue : kWhite;
    if (y > 16 && y < 22 && beside > 20 && beside < 32) return kCheek;
    if (y > 25) return y == 26 || x % 8 == 0 ? kBlack : kWhite;  // teeth
    return beside < 28 ? kPeach : kSkin;
}
int coat(int x, int y) {
    const int beside = std::abs(2 * x - 63) / 2;
    if (y > 21 && y < 24) return beside < 5 ? kGleam : kWhite;  // a belt
    if (y < 3 || y == 21 || y == 24 || y > 28) return kGold;
    if (beside < 2) return kMaroon;
    if (y < 21 && beside < 12 && y % 5 == 0) return kGold;  // braid, and its buttons
    if (y < 21 && beside > 8 && beside < 14 && (y + 1) % 5 < 3) return kGleam;
    return (x / 2 + y * 3) % 7 ? kRed : kScarlet;
}
int paint(int x, int y) {
    if (y < 32) return face(x, y);
    if (x < 64) return coat(x, y - 32);
    const bool is_right = x >= 96;
    const int noise = cloud(x / 2, y, 8, 32, 2);
    if (y < 48 && is_right) return x % 8 < 2 ? kBronze : noise > 130 ? kGleam : kGold;
    if (y < 48) return noise > 150 ? kSoot : kBlack;
    if (is_right) return noise > 150 ? kScarlet : kRed;
    return x % 16 < 2 ? kRed : noise > 190 ? kSilver : kWhite;
}

}  // namespace

// Nobody needs to see on whose side it is, but the game looks for the colours of all.
PackageFile nutcracker_material() {
    Picture picture(128, 64, kColours);  // the game packs only some sizes
    picture.palettes.resize(std::size(kSideColours), kColours);
    return {"NUTKING.TIM", picture.paint(paint).tim()};
}
