// What vehicles are made of: 32 x 32 texels each.
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/sides.h"
#include "game_disc/files/vehicles/models.h"
#include "game_disc/files/vehicles/nutcracker_paint.h"

namespace {

// The side of who drives is a row of colours, and every material needs all of them.
template <class Rule>
PackageFile material(const std::string& name, u32 dark, u32 light, const Rule& rule) {
    Picture picture(32, 32, {});
    picture.palettes.clear();
    for (const u32 side : kSideColours) {
        std::vector<u32> colours;
        for (int i = 0; i < 12; ++i) colours.push_back(mix(dark, light, i, 11));
        for (int i = 0; i < 4; ++i) colours.push_back(mix(mix(0x181018, side, 1, 2), side, i, 3));
        picture.palettes.push_back(colours);
    }
    return {name + ".TIM", picture.paint(rule).tim()};
}
int fibres(int x, int y) { return std::clamp(5 + cloud(x, y * 4, 16, 64, 1) / 50 - (y % 16 == 0) * 3, 0, 11); }
int label(int x, int y) {  // card with a stripe in the side's colour, and a star
    const int across = std::abs(x - 16), down = std::abs(y - 16);
    if (across + down < 7 || (across < 2 && down < 10) || (down < 2 && across < 10)) return 11;
    return y > 4 && y < 28 ? 14 + (cloud(x, y, 8, 32, 2) > 140) : 8 + grain(x, y, 3) / 128;
}
int metal(int x, int y) {  // with the dimples that keep a needle from slipping
    const int dimple = (x % 6 - 3) * (x % 6 - 3) + (y % 6 - 3) * (y % 6 - 3);
    return std::clamp(8 - (dimple < 3 ? 4 : 0) + (x % 6 + y % 6 == 8 ? 2 : 0), 0, 11);
}
int ribbon(int x, int y) { return x % 8 < 2 ? 2 : 5 + (x % 8 == 2) * 3 + grain(x % 8, y, 4) / 100; }
int stripes(int x, int y) { return x / 2 % 4 < 2 ? 14 + (cloud(x, y, 8, 32, 5) > 140) : 10 + (y > 16); }
int button(int x, int y) {
    const int across = 2 * x - 31, down = 2 * y - 31, middle = across * across + down * down;
    if (std::abs(std::abs(across) - 7) < 3 && std::abs(std::abs(down) - 7) < 3) return 0;
    return middle > 26 * 26 ? 4 : middle > 22 * 22 ? 10 : 7;
}
int shell(int x, int y) {  // shining plastic in the side's colour
    return y < 3 || y > 28 ? 3 : x % 16 == 4 ? 11 : 14 - (x % 16 > 9) + (x % 16 > 2 && x % 16 < 7);
}

int icing(int x, int y) {  // a bag in pink stripes, and its nozzle
    if (y > 24) return std::clamp(4 + std::abs(x % 8 - 4) * 2, 0, 11);
    return x / 4 % 2 ? 11 : 6 + cloud(x, y, 8, 32, 5) / 120;
}

// Little parachutes, side by side; one sees through them.
PackageFile seeds() {
    Picture picture(32, 32, {});
    picture.palettes.assign(std::size(kSideColours), {0xB0B8A0, 0xE0E4D8, 0xFFFFFF});
    picture.is_light = true;
    picture.paint([](int x, int y) {
        const int across = std::abs((x + y / 4 % 2 * 2) % 4 - 2), down = std::abs(y % 4 - 2);
        return 2 - std::min(across + down, 2);
    });
    return {"VSEEDS.TIM", picture.tim()};
}

}  // namespace

std::vector<PackageFile> vehicle_materials() {
    return {material("VPLANK", 0x5A3418, 0xF0C890, fibres),
            material("VLABEL", 0x5A3418, 0xFFF4D0, label),
            material("VMETAL", 0x404858, 0xF4F8FF, metal),
            material("VRIBBON", 0x403028, 0xC8A078, ribbon),
            material("VBUTTON", 0x301810, 0xF8E0A8, button),
            material("VPAPER", 0x806848, 0xFFF8E8, stripes),
            seeds(),
            nutcracker_material(),
            material("VSHELL", 0x181418, 0xFFFFFF, shell),
            material("VICING", 0xC83070, 0xFFF8F4, icing)};
}

// In the left half of a picture: the game finds room for textures of this size.
FileBytes propeller() {
    constexpr int kSize = 64;
    return Picture(2 * kSize, kSize, {kClear, 0x402818, 0x684828, 0x8A6838})
        .paint([](int column, int row) {
            const int x = 2 * column - kSize + 1, y = 2 * row - kSize + 1, aside = std::abs(x + y / 4);
            return x * x + y * y > 62 * 62 || aside > 7 ? 0 : 3 - aside / 3;
        })
        .tim();
}
