#include "additions/views/views.h"

#include "console/diagnosis.h"
#include "graphics/renderer.h"
#include "graphics/vram.h"
#include "host/settings.h"
#include "tests/recompiled/match/match_game.h"

#include <cstdlib>

namespace {

// Four players, whose views would share the screen.
struct OwnView : MatchGame {
    struct Shown {
        u64 ram;
        std::vector<u16> picture;
    };

    OwnView() {
        settings.multitap = true;
        for (u32 i = 0; i < 4; ++i) pad_ports[i].connected = true;
        is_reset = true;
        gpu_renderer = gpu_create_soft_renderer();
        set_up = [] {
            match_settings->players = match_settings->humans = match_settings->teams = 4;
            for (auto& state : match_settings->player_state) state = 2;
            for (u32 i = 0; i < 4; ++i) match_settings->pad[i] = u8(i);
        };
    }
    ~OwnView() override {
        unsetenv("VG_VIEW");
        settings = {};
        for (PadPortState& pad : pad_ports) pad = {};
    }

    Shown show(const char* view) {
        setenv("VG_VIEW", view, 1);
        Shown shown{};
        play_match([&](u32 frame) {
            hold(frame == 20 ? u16(kPadStart) : u16(0));  // the pads were not there when the battle began
            if (frame < 100) return true;
            EXPECT_TRUE(shows_own_view());
            EXPECT_EQ(own_view(), u32(*view - '0'));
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
