#include "game_disc/files/scenery/models.h"

namespace {

void domino(ModelMaker& model) { model.node("TILE_box", "SPOTS").box({-170, -620, -55}, {170, 0, 55}, kWholeTexture); }
void die(ModelMaker& model) {
    model.node("DIE_box", "SPOTS").tapered({-190, -380, -190}, {190, 0, 190}, 10, kWholeTexture);
}
void pawn(ModelMaker& model) {
    model.node("BODY_tube", "EBONY")
        .turned({{-760, 60}, {-700, 180}, {-660, 70}, {-300, 110}, {-180, 230}, {-60, 250}, {0, 270}}, 10,
                kWholeTexture)
        .ball({0, -890, 0}, 160, 8, 5, kWholeTexture);
}
void chips(ModelMaker& model) {
    model.node("STACK_tube", "CHIPS").turned({{-281, 1}, {-280, 230}, {0, 230}}, 12, kWholeTexture);
    model.node("LOOSE", "CHIPS").turned({{-61, 1}, {-60, 230}, {0, 230}}, 12, kWholeTexture, 420, 190);
}
void scattered_chips(ModelMaker& model) {
    NodeMaker& chips = model.node("CHIPS", "CHIPS");
    for (const auto& [x, z] : {std::pair(-120, 60), {330, -210}, {420, 280}, {-60, -390}, {90, 420}})
        chips.turned({{-31, 1}, {-30, 230}, {0, 230}}, 12, kWholeTexture, x, z);
}

// Two lean against each other, one lies on top.
void cards(ModelMaker& model) {
    constexpr int kWide = 330, kHigh = 760, kApart = 330, kThick = 10;
    NodeMaker& house = model.node("CARDS_box", "HEARTS");
    for (const int side : {-1, 1}) {
        const int top = side * 20, foot = side * kApart;
        const auto card = [&](int shift) {
            return std::array{Corner{kWide, -kHigh, top + shift}, Corner{-kWide, -kHigh, top + shift},
                              Corner{kWide, 0, foot + shift}, Corner{-kWide, 0, foot + shift}};
        };
        const auto [a, b, c, d] = card(side * kThick);
        const auto [e, f, g, h] = card(0);
        if (side > 0) house.face({a, b, c, d}, kWholeTexture).face({f, e, h, g}, kWholeTexture);
        else house.face({b, a, d, c}, kWholeTexture).face({e, f, g, h}, kWholeTexture);
    }
    house.box({-kWide, -kHigh - 16, -260}, {kWide, -kHigh, 260}, kWholeTexture);
}

constexpr SceneryBuild kBuilds[] = {{kDomino, "DOMINO", domino},
                                    {kDie, "DIE", die},
                                    {kPawn, "PAWN", pawn},
                                    {kChips, "CHIPS", chips, scattered_chips},
                                    {kCards, "CARDS", cards}};

}  // namespace

std::span<const SceneryBuild> card_scenery() { return kBuilds; }
