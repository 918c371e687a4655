// The menus of the project's own disc, with a pad played by script.
#include "menus/frame.h"
#include "tests/recompiled/match/match_game.h"

namespace {

using MenuGame = PlayedGame;

constexpr u16 kNothing = 0;
std::function<void()> screen_is(MenuScreen wanted) {
    return [=] { EXPECT_EQ(*menu_screen, wanted); };
}

TEST_F(MenuGame, LeadFromTheFirstPictureIntoABattle) {
    PadSteps steps({
        {kNothing, "menu 1 title", screen_is(kTitleScreen)},
        {kPadDown},
        {kPadCross, "menu 3 buttons", screen_is(kButtonsScreen)},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadLeft},
        {kPadCross, "menu 2 options", screen_is(kOptionsScreen)},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadUp},
        {kPadCross, "menu 7 whose journey"},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadRight},
        {kPadCross, "menu 4 players", screen_is(kSetupScreen)},
        {kPadStart, "menu 5 battle", screen_is(kBattleScreen)},
        {kPadStart},
    });
    play([&](u32) { return steps.take(); }, [](u32) { return false; });
    constexpr u32 kBattleFollows = 1;
    EXPECT_EQ(menus_result, kBattleFollows);
    EXPECT_EQ(match_settings->type, kMatchDeathmatch);
    EXPECT_EQ(match_settings->teams, 2);
    EXPECT_EQ(match_settings->humans, 1);
}

}  // namespace
