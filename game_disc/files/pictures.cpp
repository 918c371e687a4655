// What every battle has: small pictures that the game knows by their numbers, those that it looks up by name, and the
// model of whatever has none of its own.
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"
#include "game_disc/files/numbers.h"
#include "game_disc/files/paint.h"
#include "game_disc/files/picture.h"
#include "game_disc/files/sides.h"

#include <array>

namespace {

// --- Soft things, drawn by adding their light: black is nothing ------------------------------------------

constexpr int kSize = 32, kShades = 15;

std::vector<u32> shades(u32 dark, u32 light) {
    std::vector<u32> colours = {kClear};
    for (int i = 0; i < kShades; ++i) colours.push_back(mix(mix(0, dark, i + 1, 4), light, i, kShades - 1));
    return colours;
}

// How bright a texel is, 0 to 255. (x, y) counts in half texels from the middle, -31 to 31.
using Light = int (*)(int x, int y, int seed);

int fall(int distance, int radius) { return std::max(255 - 255 * distance / radius, 0); }

int glow(int x, int y, int) {
    const int light = fall(root(x * x + y * y), 31);
    return light * light / 255;
}
int puff(int x, int y, int seed) {
    return std::clamp(fall(root(x * x + y * y), 31) * 3 / 2 - cloud(x + 32, y + 32, 16, 64, seed) / 2, 0, 220);
}
int spark(int x, int y, int) {
    const int across = std::max(std::abs(x), std::abs(y)), near = std::min(std::abs(x), std::abs(y));
    return std::clamp(fall(across, 31) - near * 40 + glow(2 * x, 2 * y, 0), 0, 255);
}
int ring(int x, int y, int) { return std::max(255 - std::abs(root(x * x + y * y) - 24) * 50, 0); }
int flame(int x, int y, int frame) {
    const int up = 31 - y, width = 4 + (62 - up) * up / 70 + (cloud(up + 8 * frame, 0, 16, 64, 3) - 128) / 24;
    const int sway = (cloud(up + 16 * frame, 32, 16, 64, 4) - 128) * up / 600;
    return up > 56 ? 0 : std::max(255 - 255 * std::abs(x - sway) / std::max(width, 1), 0);
}
int petal(int x, int y, int seed) {  // a leaf or a chip of wood
    const int a = x + y, b = x - y;
    return a * a / 3 + b * b < 500 ? 160 + cloud(x + 32, y + 32, 16, 64, seed) / 3 : 0;
}
int arrow(int x, int y, int) { return y < -20 || y > 22 || std::abs(x) > (22 - y) * 2 / 3 ? 0 : 255 - std::abs(x) * 5; }

struct Kind {
    int first, last;
    Light light;
    u32 dark, colour;
};
// The later ones count.
constexpr Kind kKinds[] = {
    {0, 98, glow, 0x604020, 0xFFF0C0},   {0, 1, puff, 0x303034, 0x808088},  // smoke
    {4, 4, spark, 0x805020, 0xFFFFE0},                                      // a spark, and a lamp
    {5, 5, petal, 0x6A4526, 0xE0B070},                                      // chips
    {6, 6, spark, 0xA06020, 0xFFFFFF},                                      // a flash
    {7, 8, arrow, 0x207040, 0xB0FFB0},                                      // marks above units and seats
    {9, 10, puff, 0x606060, 0xF0F0F0},                                      // clouds
    {22, 23, arrow, 0x806020, 0xFFE080}, {24, 31, flame, 0x902010, 0xFFE070},
    {33, 40, puff, 0x504030, 0xD0B890},                                        // dust
    {41, 42, ring, 0x206080, 0xA0F0FF},  {73, 73, spark, 0x2040A0, 0xC0E0FF},  // shots without a model
    {80, 80, glow, 0x208020, 0xC0FFA0},  {88, 88, ring, 0x806020, 0xFFE080},   // where something falls
    {98, 98, arrow, 0x806020, 0xFFE080},
};

Picture numbered_picture(int number) {
    const Kind* kind = nullptr;
    for (const Kind& k : kKinds)
        if (number >= k.first && number <= k.last) kind = &k;
    Picture picture(kSize, kSize, shades(kind->dark, kind->colour));
    const int frame = number - kind->first;
    return picture.paint(
        [=](int x, int y) { return kind->light(2 * x - kSize + 1, 2 * y - kSize + 1, frame) * kShades / 256; });
}

// --- What lies in crates, on a round token ---------------------------------------------------------------

// (x, y) counts in half texels from the middle.
bool is_on_token(CrateToken token, int x, int y) {
    const int beside = std::abs(x), squared = x * x + y * y;
    switch (token) {
        case kHeartToken: return (beside - 7) * (beside - 7) + (y + 5) * (y + 5) <= 64 || (y > -5 && beside + y <= 15);
        case kCorkToken: return beside <= (y < -4 ? 10 : 7) && std::abs(y) <= 14;
        case kBoltToken:
            return y < 0 ? x >= -2 - y / 2 - 4 && x <= 4 - y / 3 && y > -17
                         : x >= -4 - y / 6 && x <= 6 - y / 2 && y < 17;
        case kStarToken: return beside * 3 + std::abs(y) < 18 || std::abs(y) * 3 + beside < 18 || squared < 50;
        case kShieldToken: return beside <= (y < 2 ? 12 : 14 - y) && y > -14;
        case kFlakeToken: return squared < 240 && (beside < 3 || std::abs(y) < 3 || std::abs(beside - std::abs(y)) < 3);
        case kBalloonToken: return squared < 140 || (beside < 2 && y > 0 && y < 18);
        default: {  // a question mark
            const int bow = x * x + (y + 6) * (y + 6);
            return (bow < 100 && bow > 25 && (y < -5 || x > 0)) ||
                   (beside < 3 && ((y > 0 && y < 7) || (y > 10 && y < 16)));
        }
    }
}

Picture token_picture(CrateToken token) {
    constexpr u32 kColours[kCrateTokens] = {0xF05848, 0xE8C078, 0xF8E040, 0xFFB030,
                                            0x58A0F0, 0xA0F0FF, 0xF080C0, 0x80E070};
    std::vector<u32> colours = {kClear, 0x241410};
    for (int i = 0; i < 7; ++i) colours.push_back(mix(0x4A2C18, 0xB07840, i, 6));
    for (int i = 0; i < 7; ++i) colours.push_back(mix(mix(0, kColours[token], 1, 2), kColours[token], i, 5));
    return Picture(kSize, kSize, colours).paint([=](int column, int row) {
        const int x = 2 * column - kSize + 1, y = 2 * row - kSize + 1, distance = root(x * x + y * y);
        if (distance > 30) return 0;
        if (is_on_token(token, x, y)) return 13 + std::clamp((8 - x - y) / 10, -2, 2);
        if (is_on_token(token, x - 2, y - 2) || distance > 27) return 1;
        return distance > 22 ? 7 - (x + y > 0) * 2 : 4 + cloud(column, row * 4, 8, 64, token) / 128;
    });
}

// --- By name -------------------------------------------------------------------------------------------

Picture wood(int width, int height, u32 dark, u32 light) {
    std::vector<u32> colours;
    for (int i = 0; i < 16; ++i) colours.push_back(mix(dark, light, i, 15));
    return Picture(width, height, colours).paint([](int x, int y) {
        return std::clamp(3 + cloud(x, y * 4, 32, 64, 1) / 32 + cloud(x * 2, y * 8, 16, 64, 2) / 64, 0, 15);
    });
}

// A side of a clay cube, with a bevelled edge.
Picture block(int size) {
    Picture picture(size, size, {});
    picture.palettes.clear();
    for (const auto& [dark, light] :
         {std::pair(0x8A4A2Au, 0xE8A070u), {0x4A5A2Au, 0xC8D080u}, {0x3A4A7Au, 0xA0C0F0u}}) {
        std::vector<u32> colours;
        for (int i = 0; i < 16; ++i) colours.push_back(mix(dark, light, i, 15));
        picture.palettes.push_back(colours);
    }
    return picture.paint([=](int column, int row) {
        const int x = column * 64 / size, y = row * 64 / size, edge = std::min({x, y, 63 - x, 63 - y});
        const int light = edge < 5 ? (x + y < 63 ? 13 - edge : 2 + edge) : 7;
        return std::clamp(light + cloud(x, y, 8, 64, 3) / 80 - 1, 0, 15);
    });
}

// Three of them: whoever builds what he likes puts blocks wherever they fit.
Picture pile_of_blocks() {
    constexpr int kBlockSize = 15;
    Picture side = block(kBlockSize);
    std::vector<u32> colours = side.palettes[0];
    colours[0] = kClear;
    return Picture(kSize, kSize, colours).paint([&](int x, int y) {
        for (const auto& [left, top] : {std::pair(1, 16), {16, 16}, {8, 1}})
            if (x >= left && x < left + kBlockSize && y >= top && y < top + kBlockSize)
                return std::max<int>(side.at(x - left, y - top), 1);
        return 0;
    });
}

// A colour table for each side, one below the other: what the tiles of bases look like.
Picture side_colours() {
    Picture picture(32, 32, {});
    picture.palettes.clear();
    for (const u32 side : kSideColours) {
        std::vector<u32> colours;
        for (int i = 0; i < 16; ++i)
            colours.push_back(i < 8 ? mix(0x6A4526, 0xD8A868, i, 7) : mix(mix(0, side, 1, 2), side, i - 8, 7));
        picture.palettes.push_back(colours);
    }
    return picture;
}

// A quarter of the radar, whose middle is the first texel: it is taken off the picture, so what is light becomes dark.
Picture radar() {
    std::vector<u32> colours = {kClear};
    for (u32 i = 1; i < 16; ++i) colours.push_back(0x111111 * i);
    return Picture(32, 32, colours).paint([](int x, int y) {
        const int distance = x * x + y * y;
        if (distance > 31 * 31) return 0;
        return distance > 29 * 29 || (distance > 14 * 14 && distance < 16 * 16) ? 14 : 8;
    });
}

// --- The model ---------------------------------------------------------------------------------------------

std::vector<u8> common_model() {
    ModelMaker model("MODEL1X");
    model.node("SHELL", "PLANKS").box({-100, -200, -100}, {100, 0, 100}, {0, 0, 31, 31});
    for (const char* part : {"FIRST", "SECOND", "THIRD", "FOURTH"}) model.node(part, "PLANKS");
    return model.file();
}

}  // namespace

void add_pictures(GameFiles& files) {
    constexpr int kFreeBuilding = 41, kBlockToBuild = 58;
    const auto add = [&](const std::string& name, const std::vector<u8>& data) {
        add_member(files, kBattlePictures, {name, data});
    };
    for (int number = 0; number < 99; ++number) {
        const int token = number - kFirstCrateToken;
        const bool is_token = token >= 0 && token < kCrateTokens;
        const Picture picture = is_token ? token_picture(CrateToken(token)) : numbered_picture(number);
        if (number == kBlockToBuild) add("UNICRATE.TIM", block(kSize).tim());
        else add("PIC" + std::to_string(number) + ".TIM", (number == kFreeBuilding ? pile_of_blocks() : picture).tim());
    }
    add("PLANKS.TIM", wood(32, 32, 0x6A4526, 0xD8A868).tim());
    add("EDGE.TIM", wood(64, 60, 0x4A2A16, 0xA87848).tim(960, 256));
    add("BLOCK.TIM", block(64).tim(976, 256));
    add("TILES.TIM", side_colours().tim());
    add("MARKERS.TIM", wood(32, 32, 0x6A4526, 0xD8A868).tim());
    add("RADAR.TIM", radar().tim());
    add("MODEL1X.LOD", common_model());
}
