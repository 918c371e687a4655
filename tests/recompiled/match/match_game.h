// A battle on the project's own disc, from its loading to its result. The test plays the menus: it says what is to be
// played, and looks at every frame.
//
//     play_match([](u32 frame) { hold(frame < 60 ? kPadUp : 0); return frame < 300; });
//     picture("after ten seconds");
#pragma once
#include "host/pads.h"
#include "sys/match_settings.h"
#include "tests/recompiled/game_disc.h"

#include <functional>

struct Unit;

struct MatchGame : GameFixture {
    MatchGame();
    ~MatchGame() override;

    // One human against the computer. `watch` comes after every frame and ends the battle with false. Gives what the
    // battle ends with, 0: it was left.
    u32 play_match(std::function<bool(u32 frame)> watch);

    static void hold(u16 buttons);                       // of the player's pad
    static void walk_to(s32 x, s32 z, u16 buttons = 0);  // the player's unit, in the eight directions of the pad
    static Ptr<Unit> nearest_enemy();                    // of that unit. Null: there is none
    static void look_from(s32 x, s32 y, s32 z, s32 pitch, s32 yaw);  // in world units, y smaller upwards; 4096 a turn
    static void picture(const std::string& name);                    // into the folder VG_TEST_PICTURES

    std::function<void()> set_up = [] {};  // changes to match_settings

private:
    GameDisc disc_;
};
