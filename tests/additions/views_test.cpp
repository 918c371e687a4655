#include "additions/views/views.h"

#include "console/diagnosis.h"
#include "graphics/renderer.h"
#include "graphics/vram.h"
#include "tests/recompiled/match/match_game.h"

#include <cstdlib>

namespace {

// Four views, which would share the screen.
struct OwnView : MatchGame {
    struct Shown {
        u64 ram;
        std::vector<u16> picture;
    };

    OwnView() {
        is_reset = true;
        gpu_renderer = gpu_create_soft_renderer();
        set_up = [] {
            match_settings->players = match_settings->teams = 4;
            for (auto& state : match_settings->player_state) state = 2;
        };
    }
    ~OwnView() override { unsetenv("VG_VIEW"); }

    Shown show(const char* view) {
        setenv("VG_VIEW", view, 1);
        Shown shown{};
        play_match([&](u32 frame) {
            if (frame < 100) return true;
            EXPECT_TRUE(shows_own_view());
            picture(std::string("view ") + view);
            shown = {ram_hash(), {&gpu_vram[0][0], &gpu_vram[0][0] + sizeof gpu_vram / sizeof gpu_vram[0][0]}};
            return false;
        });
        return shown;
    }
};

TEST_F(OwnView, EveryMachineHoldsTheSameGameAndShowsItsPlayers) {
    const Shown first = show("0"), third = show("2");
    EXPECT_EQ(first.ram, third.ram);
    EXPECT_NE(first.picture, third.picture);
    EXPECT_EQ(match_settings->last_view, 0u) << "as large as the screen";
}

}  // namespace
