// Vehicles that fly.
#include "game_disc/files/vehicles/models.h"

// A nutshell below a dandelion that has gone to seed. The place of what flies is high above the ground. The game draws
// the propeller behind, and the sixth node as if one could see through it.
void balloon(ModelMaker& model) {
    NodeMaker& shell = model.node("SHELL", "VPLANK");
    shell.colour = 0x586878;  // darker than planks
    shell.turned({{145, 190}, {170, 215}, {250, 165}, {300, 70}}, 10, kWholeMaterial)
        .turned({{220, 0}, {145, 190}}, 10, kWholeMaterial);
    model.node("RIM", "VLABEL").turned({{105, 218}, {160, 224}}, 10, {0, 8, 31, 24});
    model.node("PERCH1", "VPLANK", {0, 80, 40});
    model.node("FIRSTG", "VPLANK", {0, 190, 260});
    NodeMaker& stem = model.node("STEM", "VPLANK");
    stem.colour = 0x60C0A0;
    stem.rod({0, 210, -170}, 20, {0, -110, -190}, 17, kWholeMaterial)
        .rod({0, -110, -190}, 17, {0, -390, 0}, 14, kWholeMaterial)
        .ball({0, -410, 0}, 60, 6, 4, kWholeMaterial);
    NodeMaker& clock = model.node("CLOCK", "VSEEDS");
    clock.colour = 0xC0C0C0;  // bright before any ground
    clock.ball({0, -410, 0}, 290, 9, 6, kWholeMaterial);
}

// Of tin, with a key in its back. Whoever sits in the goose is not seen.
static void add_wings(NodeMaker& wings, int span, int from, int to, int y) {
    for (const int side : {-1, 1}) {
        const std::array<Corner, 4> top = {{{side * 60, y, from},
                                            {side * span, y - 90, from - 60},
                                            {side * 60, y, to},
                                            {side * span, y - 90, to + 60}}};
        wings.face(top, kWholeMaterial).face({top[1], top[0], top[3], top[2]}, kWholeMaterial);
    }
}
void goose(ModelMaker& model) {
    model.node("BODY", "VMETAL")
        .tapered({-190, -360, -420}, {190, -120, 380}, 60, kWholeMaterial)
        .tapered({-120, -330, -700}, {120, -220, -400}, 30, kWholeMaterial);
    model.node("NECK", "VMETAL")
        .rod({0, -300, 330}, 90, {0, -480, 720}, 60, kWholeMaterial)
        .ball({0, -500, 760}, 105, 7, 5, kWholeMaterial);
    model.node("BEAK", "VBUTTON").tapered({-45, -510, 840}, {45, -450, 1010}, 12, kWholeMaterial);
    add_wings(model.node("WINGS", "VPAPER"), 980, 260, -220, -300);
    add_wings(model.node("TAIL", "VPAPER"), 380, -520, -760, -320);
    NodeMaker& key = model.node("KEY", "VBUTTON");
    key.box({-15, -520, -60}, {15, -340, -20}, kWholeMaterial).box({-120, -600, -60}, {120, -510, -20}, kWholeMaterial);
    model.node("PERCH1", "VPLANK", {0, -300, 0});
    model.node("FIRSTG", "VPLANK", {0, -100, 0});
}
void wasp(ModelMaker& model) {
    model.node("BODY", "VPAPER")
        .rod({0, -220, 420}, 60, {0, -220, 60}, 130, kWholeMaterial)
        .rod({0, -220, 60}, 130, {0, -160, -520}, 4, kWholeMaterial);
    model.node("HEAD", "VMETAL").ball({0, -230, 430}, 95, 7, 5, kWholeMaterial);
    add_wings(model.node("WINGS", "VPLANK"), 640, 160, -120, -300);
    model.node("PERCH1", "VPLANK", {0, -330, 80});
    model.node("FIRSTG", "VPLANK", {0, -220, 560});
}
