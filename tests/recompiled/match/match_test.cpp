// Battles on the project's own disc.
#include "eng/ground/ground.h"
#include "eng/match/match.h"
#include "tests/recompiled/match/match_game.h"

namespace {

using Battle = MatchGame;

TEST_F(Battle, TheGardenLoadsAndIsDrawn) {
    constexpr struct {
        const char* name;
        s32 x, y, z, pitch, yaw;
    } kViews[] = {{"above", 0, -16000, 0, -1024, 0},
                  {"north", 0, -1500, -6000, -200, 0},
                  {"base", -12000, -4000, 12000, -350, 1536}};
    play_match([&](u32 frame) {
        const auto& view = kViews[frame / 3 % 3];
        if (frame % 3 == 2) picture(view.name);
        look_from(view.x, view.y, view.z, view.pitch, view.yaw);
        return frame < 9;
    });
    EXPECT_EQ(*drawn_frames, 9u);
    EXPECT_LT(map_bounds->highest_ground, -500);
}

}  // namespace
