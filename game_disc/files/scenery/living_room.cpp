#include "game_disc/files/scenery/models.h"

namespace {

// Both turn their backs to the wall behind them: the north's and the west's.
void sofa(ModelMaker& model) {
    model.node("SEAT_box", "VELVET").box({-2300, -560, -700}, {2300, 0, 900}, kWholeTexture);
    NodeMaker& cushions = model.node("CUSHIONS", "VELVET");
    for (const int middle : {-1300, 0, 1300})
        cushions.tapered({middle - 630, -700, -660}, {middle + 630, -560, 500}, 50, kWholeTexture)
            .tapered({middle - 630, -1400, 460}, {middle + 630, -560, 800}, 40, kWholeTexture);
    for (const int side : {-1, 1})
        model.node("ARM", "VELVET")
            .tapered({side * 2150 - 220, -900, -740}, {side * 2150 + 220, 0, 900}, 40, kWholeTexture);
}
void armchair(ModelMaker& model) {
    model.node("SEAT_box", "VELVET").box({-900, -560, -900}, {700, 0, 900}, kWholeTexture);
    model.node("CUSHIONS", "VELVET")
        .tapered({-500, -700, -630}, {660, -560, 630}, 50, kWholeTexture)
        .tapered({-800, -1400, -630}, {-460, -560, 630}, 40, kWholeTexture);
    for (const int side : {-1, 1})
        model.node("ARM", "VELVET")
            .tapered({-900, -900, side * 750 - 220}, {740, 0, side * 750 + 220}, 40, kWholeTexture);
}
void cushion(ModelMaker& model) {
    model.node("CUSHION_tube", "CLOTH")
        .turned({{-281, 1}, {-280, 400}, {-150, 560}, {-40, 440}, {0, 200}}, 4, kWholeTexture);
}
void wool(ModelMaker& model) {
    model.node("BALL_tube", "WOOL").ball({0, -240, 0}, 250, 9, 6, kWholeTexture);
    model.node("END", "WOOL").box({200, -24, -16}, {620, 0, 16}, kWholeTexture);
}
// Pegs slip through between them. A vacuum cleaner does not.
void skittle(ModelMaker& model) {
    model.node("PIN_tube", "WAX")
        .turned({{-560, 8}, {-545, 40}, {-490, 52}, {-410, 34}, {-230, 88}, {-90, 84}, {0, 56}}, 8, kWholeTexture);
    model.node("RING", "CLOTH").turned({{-425, 41}, {-395, 43}}, 8, kWholeTexture);
}
void fluff(ModelMaker& model) {
    model.node("FLUFF", "FLUFF")
        .ball({-50, -110, 0}, 150, 6, 4, kWholeTexture)
        .ball({100, -80, 70}, 110, 5, 3, kWholeTexture)
        .ball({60, -70, -110}, 90, 5, 3, kWholeTexture);
}
void slipper(ModelMaker& model) {
    model.node("SOLE_box", "EBONY").box({-700, -70, -270}, {700, 0, 270}, kWholeTexture);
    model.node("TOE", "CLOTH")
        .tapered({0, -240, -280}, {720, -60, 280}, 50, kWholeTexture)
        .tapered({40, -400, -230}, {660, -240, 230}, 120, kWholeTexture);
    model.node("LINING", "FLUFF").box({-670, -90, -240}, {-10, -70, 240}, kWholeTexture);
}

constexpr SceneryBuild kBuilds[] = {{kSofa, "SOFA", sofa},          {kArmchair, "ARMCHAIR", armchair},
                                    {kCushion, "CUSHION", cushion}, {kWool, "WOOLBALL", wool},
                                    {kSkittle, "SKITTLE", skittle}, {kFluff, "FLUFFBALL", fluff},
                                    {kSlipper, "SLIPPER", slipper}};

}  // namespace

std::span<const SceneryBuild> living_room_scenery() { return kBuilds; }
