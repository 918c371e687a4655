#include "game_disc/files/journey/models.h"

#include "game_disc/files/files.h"
#include "game_disc/files/model.h"
#include "game_disc/files/paint.h"

#include <cmath>
#include <numbers>

namespace {

// --- Materials -------------------------------------------------------------------------------------------

constexpr int kWidth = 64, kHeight = 32;  // smaller ones would be put where the fonts lie
constexpr Texels kAll{0, 0, kWidth - 1, kHeight - 1};

std::vector<u32> colours(u32 dark, u32 light) {
    std::vector<u32> list;
    for (int i = 0; i < 16; ++i) list.push_back(mix(dark, light, i, 15));
    return list;
}

template <class Rule>
Picture material(u32 dark, u32 light, const Rule& rule, int height = kHeight) {
    return Picture(kWidth, height, colours(dark, light)).paint([&](int x, int y) {
        return std::clamp(rule(x, y), 0, 15);
    });
}

int fibres(int x, int y) { return 4 + cloud(x, y * 4, 16, 64, 3) / 28 + cloud(x * 2, y * 8, 8, 64, 4) / 90; }
int china(int x, int y) { return (y > 5 && y < 9 ? 2 + (x / 4 + y) % 2 * 4 : 12) + cloud(x, y, 16, 64, 5) / 90; }
int metal(int x, int y) { return 6 + cloud(x, 0, 16, 64, 6) / 30 + (y % 16 == 0) * 3; }
int paper(int x, int y) {
    const bool is_bar = x % 16 < 2 || y < 2 || y > 29;
    return is_bar ? 3 : 15 - (std::abs(x % 16 - 9) + std::abs(y - 16) / 2) / 3;
}
int tea(int x, int y) { return 5 + cloud(x, y, 16, 64, 7) / 50; }
int sand(int x, int y) { return 9 + grain(x, y, 8) / 60; }

// From the middle of a round top to its edge: a slice of a tree, a plate, a card table. All have the rim's pattern, and
// each its own colours.
Picture top() {
    constexpr int kRim = 50;
    Picture picture = material(
        0x4A2C18, 0xE8BC80,
        [](int x, int y) {
            if (y >= 61) return 2;
            if (y > kRim) {
                const int leaf = std::abs(x % 32 - 16) + std::abs(y - 56) * 3;
                return leaf < 11 ? 15 : leaf < 14 ? 3 : 7;
            }
            const int ring = y * 4 + cloud(x, 0, 32, 64, 1) / 24;
            return 8 + cloud(x, y, 16, 64, 2) / 64 - (ring % 19 < 5 ? 2 : 0) - (y == kRim) * 4;
        },
        64);
    picture.palettes.push_back(colours(0x2C4C98, 0xFFFFFF));
    picture.palettes.push_back(colours(0x0E3020, 0x78C888));
    return picture;
}

// Somebody of wood: a face all around the upper half, a coat below.
Picture peg() {
    Picture picture = material(
        0x2A1A14, 0xF4CC98,
        [](int x, int y) {
            constexpr int kFace = 16, kCollar = 32;
            const int beside = std::abs(x - 32);
            if (y > kCollar || y < 6) return 0;
            if (y < 8) return 15;
            if (std::abs(beside - 5) < 2 && std::abs(y - kFace) < 4) return 1;
            if (beside < 4 && y == kFace + 8 - beside / 2) return 2;
            return 12 + cloud(x, y * 2, 16, 64, 9) / 90;
        },
        64);
    constexpr int kCoat = 8;  // its shades take the place of those that wood does not need
    for (int i = 0; i < 4; ++i) picture.palettes[0][std::size_t(kCoat + i - 4)] = mix(0x1E6A34, 0x70D080, i, 3);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            u8& texel = picture.at(x, y);
            const bool is_belt = y == 48 || y == 49 || y == 33;
            if (y > 32 || y < 6) texel = u8(is_belt ? 15 : 5 + (cloud(x, y, 8, 64, 10) > 150) + (y % 4 == 0 ? -1 : 0));
        }
    return picture;
}

// --- The ground: looked at, and the same in the shade ------------------------------------------------------

// Cords with beads run through all places, so that the long way up to the lamp leads past something. They face whoever
// looks on.
void add_cord(NodeMaker& node, int x) {
    constexpr int kTop = -8400, kBottom = 5400, kApart = 600, kHalf = 34;
    constexpr Texels kBead{14, 55, 18, 57}, kCord{0, 62, 3, 63};
    const auto quad = [&](int half, int top, int bottom, const Texels& texels) {
        node.face({{{x + half, top, 0}, {x - half, top, 0}, {x + half, bottom, 0}, {x - half, bottom, 0}}}, texels);
    };
    for (int y = kTop; y < kBottom; y += kApart) {
        quad(kHalf, y - kHalf, y + kHalf, kBead);
        quad(7, y + kHalf, y + kApart - kHalf, kCord);
    }
}

ModelMaker ground(u32 colour) {
    constexpr int kSides = 16, kRadius = 900, kThick = 70;
    ModelMaker model("GROUND");
    NodeMaker& node = model.node("TOP", "TOP");
    node.colour = colour;
    const auto corner = [](int side, int radius, int y) {
        const double around = 2 * std::numbers::pi * side / kSides;
        return Corner{int(std::lround(std::sin(around) * radius)), y, -int(std::lround(std::cos(around) * radius))};
    };
    struct Ring {
        int radius, texel;
    };
    constexpr Ring kRings[] = {{0, 0}, {380, 26}, {720, 50}, {kRadius, 61}};
    for (int side = 0; side < kSides; ++side) {
        for (std::size_t i = 0; i + 1 < std::size(kRings); ++i) {
            const auto& [inner, v] = kRings[i];
            const auto& [outer, end] = kRings[i + 1];
            node.face({corner(side, inner, 0), corner(side + 1, inner, 0), corner(side, outer, 0),
                       corner(side + 1, outer, 0)},
                      {0, v, 63, end});
        }
        node.face({corner(side, kRadius, 0), corner(side + 1, kRadius, 0), corner(side, kRadius - 60, kThick),
                   corner(side + 1, kRadius - 60, kThick)},
                  {0, 56, 63, 63});
    }
    for (const int x : {-kRadius, kRadius}) add_cord(node, x);
    return model;
}

// --- What stands in the middle, and how it moves ------------------------------------------------------------

using Motion = std::vector<std::vector<Pose>>;  // for each node all its frames
constexpr int kFrames = 60;

template <class Rule>  // Pose pose = rule(turn), 0 to 1
std::vector<Pose> moving(const Rule& rule) {
    std::vector<Pose> frames;
    for (int i = 0; i < kFrames; ++i) frames.push_back(rule(double(i) / kFrames));
    return frames;
}
std::vector<Pose> still(Corner place = {}) {
    return moving([=](double) { return Pose{0, 0, 0, place}; });
}
int swing(double turn, double far) { return int(std::lround(std::sin(2 * std::numbers::pi * turn) * far)); }

// A lantern on a crook
constexpr Corner kHook{180, -790, 0};
void lantern(ModelMaker& model) {
    model.node("CROOK", "WOOD")
        .turned({{-840, 26}, {-40, 34}, {0, 110}}, 6, kAll)
        .box({-26, -840, -20}, {200, -800, 20}, kAll);
    NodeMaker& light = model.node("LIGHT", "PAPER", kHook);
    light.turned({{60, 60}, {110, 130}, {290, 130}, {340, 60}}, 8, kAll);
    model.node("HAT", "RED", kHook).turned({{0, 8}, {20, 12}, {70, 150}, {80, 50}}, 8, kAll);
}
Motion lantern_swings() {
    const auto hanging = moving([](double turn) { return Pose{swing(turn * 2, 3), 0, swing(turn, 9), kHook}; });
    return {still(), hanging, hanging};
}

// A cup of tea that is being stirred
void cup(ModelMaker& model) {
    model.node("CUP", "CHINA")
        .turned({{-400, 270}, {-420, 290}, {-260, 280}, {-110, 190}, {-40, 130}}, 12, kAll)
        .box({280, -350, -20}, {370, -330, 20}, kAll)
        .box({350, -330, -20}, {375, -200, 20}, kAll)
        .box({240, -210, -20}, {370, -190, 20}, kAll);
    model.node("SAUCER", "CHINA").turned({{-60, 390}, {-50, 380}, {-10, 200}, {0, 190}}, 12, kAll);
    model.node("TEA", "TEA").turned({{-361, 1}, {-360, 262}}, 12, kAll);
    model.node("SPOON", "METAL", {0, -380, 0}).box({130, -330, -14}, {160, 60, 14}, kAll);
}
Motion cup_is_stirred() {
    return {still(), still(), still(), moving([](double turn) { return Pose{0, int(256 * turn), 0, {0, -380, 0}}; })};
}

// The lamp, on its flex
constexpr Corner kCeiling{0, -1500, 0};
void lamp(ModelMaker& model) {
    model.node("FLEX", "METAL", kCeiling).box({-8, 0, -8}, {8, 820, 8}, kAll);
    model.node("SHADE", "GREEN", kCeiling).turned({{790, 40}, {830, 90}, {1060, 380}, {1070, 360}}, 12, kAll);
    model.node("BULB", "PAPER", kCeiling).ball({0, 1060, 0}, 95, 8, 5, kAll);
}
Motion lamp_sways() {
    const auto hanging = moving([](double turn) { return Pose{swing(turn, 2), 0, swing(turn + 0.25, 3), kCeiling}; });
    return {hanging, hanging, hanging};
}

// --- Tokens: about as high as a cube --------------------------------------------------------------------------

constexpr Corner kMiddle{0, -128, 0};

void peg_figure(ModelMaker& model) {
    model.node("PEG", "PEG", kMiddle)
        .turned({{-128, 10}, {-122, 45}, {-90, 66}, {-50, 60}, {-24, 34}, {-10, 52}, {40, 62}, {128, 66}}, 8,
                {0, 0, 63, 63});
}
void won(ModelMaker& model) { peg_figure(model); }
void mastered(ModelMaker& model) {
    peg_figure(model);
    NodeMaker& star = model.node("STAR", "GOLD", kMiddle);
    constexpr int kY = -200, kThick = 16;
    const auto point = [](int i, int z) {
        const double around = std::numbers::pi * i / 5, radius = i % 2 ? 34 : 84;
        return Corner{int(std::lround(std::sin(around) * radius)), kY - int(std::lround(std::cos(around) * radius)), z};
    };
    for (int i = 1; i < 10; i += 2)
        for (const int side : {-1, 1}) {
            const Corner middle{0, kY, side * kThick}, left = point(i, 0), tip = point(i + 1, 0),
                                                       right = point(i + 2, 0);
            if (side < 0) star.face({left, tip, middle, right}, kAll);
            else star.face({right, tip, middle, left}, kAll);
        }
}
void egg_timer(ModelMaker& model) {
    NodeMaker& wood = model.node("FRAME", "WOOD", kMiddle);
    for (const int y : {-128, 104}) wood.turned({{y, 84}, {y + 1, 90}, {y + 24, 90}, {y + 25, 84}}, 8, kAll);
    for (const int x : {-70, 70}) wood.box({x - 8, -104, -8}, {x + 8, 104, 8}, kAll);
    model.node("GLASS", "CHINA", kMiddle)
        .turned({{-104, 60}, {-60, 56}, {-6, 12}, {6, 12}, {60, 56}, {104, 60}}, 8, {0, 12, 63, 31});
    model.node("SAND", "GOLD", kMiddle).turned({{30, 4}, {90, 58}, {103, 58}}, 8, kAll);
}
void small_lamp(ModelMaker& model) {
    model.node("SHADE", "GREEN", kMiddle).turned({{-128, 16}, {-110, 40}, {30, 124}, {36, 110}}, 10, kAll);
    model.node("BULB", "PAPER", kMiddle).ball({0, 30, 0}, 46, 8, 4, kAll);
    model.node("FOOT", "METAL", kMiddle).turned({{60, 8}, {104, 10}, {110, 60}, {128, 66}}, 8, kAll);
}

using Build = void (*)(ModelMaker&);
FileBytes models(std::string_view name, std::initializer_list<Build> builds) {
    std::vector<PackageFile> members;
    for (const Build build : builds) {
        ModelMaker model(std::string(name) + std::to_string(members.size()));
        build(model);
        members.push_back({model.name() + ".LOD", model.file()});
    }
    return bind_write(members);
}

FileBytes motions(const std::vector<Motion>& list) {
    constexpr std::size_t kMotions = 6;
    std::vector<PackageFile> members(kMotions, {"NONE.PAD", FileBytes(8)});
    for (std::size_t i = 0; i < list.size(); ++i)
        members[i] = {"MOTION" + std::to_string(i) + ".PAD", motion_file(list[i])};
    return bind_write(members);
}

}  // namespace

std::vector<std::pair<std::string, Picture>> materials_of_journey() {
    return {{"TOP", top()},
            {"PEG", peg()},
            {"WOOD", material(0x4A2E1A, 0xE0B078, fibres)},
            {"RED", material(0x5A1818, 0xF07048, fibres)},
            {"GREEN", material(0x103C24, 0x78D898, metal)},
            {"METAL", material(0x303848, 0xF0F4FF, metal)},
            {"CHINA", material(0x3058A8, 0xFFFFFF, china)},
            {"PAPER", material(0x6A3A10, 0xFFF6B8, paper)},
            {"TEA", material(0x4A2008, 0xD08038, tea)},
            {"GOLD", material(0x9A5A10, 0xFFE890, sand)}};
}

void add_journey_models(GameFiles& files) {
    constexpr u32 kInFront = 0x808080, kBehind = 0x4C4848;
    files[754] = ground(kInFront).file(ground(kBehind));
    files[755] = models("PLACE", {lantern, cup, lamp});
    files[756] = models("TOKEN", {won, mastered, egg_timer, small_lamp, won, won, won});
    files[764] = motions({lantern_swings(), cup_is_stirred(), lamp_sways()});
}
