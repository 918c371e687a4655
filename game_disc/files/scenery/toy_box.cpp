#include "game_disc/files/scenery/models.h"

namespace {

// Of wood, with a heart: whoever is at home here is mended.
void castle(ModelMaker& model) {
    constexpr int kApart = 680, kHigh = 900, kGate = 190;
    NodeMaker& walls = model.node("WALLS_box", "WAX");
    for (const int side : {-1, 1})  // of the gateway
        walls.box({side > 0 ? kGate : -kApart, -560, -kApart}, {side > 0 ? kApart : -kGate, 0, kApart}, kWholeTexture);
    walls.box({-kGate, -560, -kApart}, {kGate, -400, kApart}, kWholeTexture);
    for (int x = -380; x <= 380; x += 190)
        for (const int z : {-kApart, kApart}) walls.box({x - 50, -660, z - 40}, {x + 50, -560, z + 40}, kWholeTexture);
    int number = 1;
    for (const int x : {-kApart, kApart})
        for (const int z : {-kApart, kApart}) {
            const std::string tower = std::to_string(number++);
            model.node("TOWER" + tower, "WAX").turned({{-kHigh, 210}, {0, 220}}, 8, kWholeTexture, x, z);
            model.node("ROOF" + tower, "RED")
                .turned({{-kHigh - 480, 6}, {-kHigh + 20, 290}, {-kHigh + 21, 200}}, 8, kWholeTexture, x, z);
        }
    model.node("KEEP", "WAX").turned({{-1250, 300}, {-560, 300}}, 8, kWholeTexture);
    model.node("TOP", "RED").turned({{-1850, 6}, {-1230, 400}, {-1229, 290}}, 8, kWholeTexture);
    model.node("GATE", "EBONY").box({-kGate, -400, 60 - kApart}, {kGate, 0, kApart - 60}, kWholeTexture);
    model.node("HEART", "HEARTS").box({-260, -1240, -400}, {260, -720, -340}, kWholeTexture);
}
void ruin(ModelMaker& model) {
    constexpr struct {
        int x, z, high;
    } kStumps[] = {{-620, -620, 380}, {-620, 620, 180}, {620, -620, 240}, {620, 620, 460}};
    NodeMaker& stumps = model.node("STUMPS", "WAX");
    for (const auto& [x, z, high] : kStumps) stumps.turned({{-high, 200}, {0, 220}}, 8, kWholeTexture, x, z);
    model.node("ROOF", "RED").turned({{-260, 6}, {0, 300}}, 8, kWholeTexture, 120, -200);
}

void letter_blocks(ModelMaker& model) {
    model.node("BLOCKS_box", "ALPHABET")
        .box({-300, -300, -150}, {0, 0, 150}, kWholeTexture)
        .box({20, -300, -170}, {320, 0, 130}, kWholeTexture)
        .box({-140, -600, -140}, {160, -300, 160}, kWholeTexture);
}
void drum(ModelMaker& model) {
    model.node("DRUM_tube", "CHIPS").turned({{-340, 230}, {-40, 230}}, 10, kWholeTexture);
    NodeMaker& hoops = model.node("HOOPS", "WAX");
    hoops.turned({{-381, 1}, {-380, 250}, {-330, 250}}, 10, kWholeTexture)
        .turned({{-50, 250}, {0, 250}}, 10, kWholeTexture);
    for (const int side : {-1, 1}) hoops.box({side * 90 - 14, -410, -190}, {side * 90 + 14, -382, 190}, kWholeTexture);
}
void spinning_top(ModelMaker& model) {
    model.node("TOP_tube", "CHIPS").turned({{-520, 60}, {-420, 330}, {-300, 360}, {0, 20}}, 12, kWholeTexture);
    model.node("HANDLE", "RED")
        .turned({{-700, 30}, {-510, 26}}, 6, kWholeTexture)
        .ball({0, -730, 0}, 55, 6, 4, kWholeTexture);
}

constexpr SceneryBuild kBuilds[] = {{kCastle, "KEYSTONEHALL", castle, ruin},
                                    {kLetterBlocks, "ALPHABET", letter_blocks},
                                    {kDrum, "DRUM", drum},
                                    {kSpinningTop, "SPINNER", spinning_top}};

}  // namespace

std::span<const SceneryBuild> toy_box_scenery() { return kBuilds; }
