// The way through the whole game: menus, battle, result, menus, and on.
#include "eng/match/match.h"
#include "mnu/frame.h"
#include "sys/loops.h"
#include "tests/recompiled/match/match_game.h"

namespace {

using Playthrough = PlayedGame;

TEST_F(Playthrough, LeadsThroughTwoBattlesAndBackToTheMenus) {
    constexpr u32 kWon = 5, kLost = 3;
    const auto battle_ended_with = [&](u32 result) {
        return [this, result] {
            EXPECT_EQ(battle_result, result);
            EXPECT_EQ(*menu_screen, kBattleScreen);  // where the players have chosen it
        };
    };
    PadSteps menus({
        {kPadRight},
        {kPadCross, "whole 1 players"},
        {kPadStart, "whole 2 battle"},
        {kPadStart},
        {0, "whole 5 menus again", battle_ended_with(kWon)},
        {kPadStart},
        {0, "whole 8 menus at last", battle_ended_with(kLost)},
    });
    PadSteps leaves_battle({
        {0, "whole 6 second battle"},
        {kPadStart, "whole 7 pause"},
        {kPadUp},
        {kPadCross, "whole 7 leave"},
        {kPadUp},
        {kPadCross},
    });
    u32 battles = 0;
    play([&](u32) { return menus.take(); },
         [&](u32 frame) {
             battles += frame == 0;
             if (battles == 2) return leaves_battle.take();
             attack_nearest(frame);
             if (frame == 60) picture("whole 3 battle");
             if (match_outcome->frames_over == 200) picture("whole 4 result");
             if (match_outcome->frames_over > 220) hold(kPadCross);  // nobody wants to wait
             return frame < 6000;
         });
    EXPECT_EQ(battles, 2u);
}

}  // namespace
