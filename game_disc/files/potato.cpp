// The hot potato, which teams throw into each other's homes. It steams until it bursts.
#include "game_disc/files/files.h"
#include "game_disc/files/model.h"

void add_potato(GameFiles& files) {
    constexpr u32 kFile = 1;
    constexpr int kRadius = 150;
    ModelMaker model("POTATO");
    model.node("SKIN", "PLANKS").ball({0, 0, 0}, kRadius, 8, 5, {0, 0, 31, 31});
    model.node("STEAM", "PLANKS", {0, -kRadius, 0}).box({-12, -40, -12}, {12, 0, 12}, {0, 0, 7, 7});
    files[kFile] = model.file();
}
