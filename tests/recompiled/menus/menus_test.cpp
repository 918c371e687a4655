// The project's own disc from its start to the battle that a player has chosen, with a pad played by script.
#include "eng/match/match.h"
#include "graphics/renderer.h"
#include "host/headless/headless.h"
#include "host/settings.h"
#include "mnu/battles.h"
#include "mnu/frame.h"
#include "mnu/options.h"
#include "sys/loops.h"
#include "sys/match_settings.h"
#include "tests/recompiled/match/match_game.h"

#include <cstdlib>

namespace {

// One step after the other: a button, and the picture that is to be seen then.
struct Step {
    u16 button;
    const char* picture;
    std::function<void()> check = [] {};
};

struct Walk {
    std::vector<Step> steps;
    std::size_t next = 0;
    u32 frame = 0, result = 0;
} walk;

constexpr u32 kQuit = 9;

void begin(CpuState& cpu) {
    call_at(cpu, kGameModules[0]);
    MatchGame::picture("menu 0 first picture");
}

// Holds the button for some frames, lets it go, and looks.
bool take_step() {
    if (walk.next >= walk.steps.size()) return false;
    constexpr u32 kHeld = 4, kLooks = 16;
    const Step& step = walk.steps[walk.next];
    MatchGame::hold(walk.frame < kHeld ? step.button : u16(0));
    if (walk.frame++ < kLooks) return true;
    if (step.picture) MatchGame::picture(step.picture);
    step.check();
    walk.frame = 0;
    return ++walk.next < walk.steps.size();
}

u32 menus(CpuState& cpu) {
    *menu_state = kMenusStart;
    mnu_frame(cpu);
    while (take_step())
        if (const u32 result = mnu_frame(cpu)) return walk.result = result;
    return kQuit;
}

u32 battle(CpuState& cpu) {
    constexpr u32 kFrames = 90;
    match_enter(kMatchBegins);
    match_settings->last_view = match_settings->players - 1u;
    for (u32 frame = 0; frame < kFrames; ++frame) match_step(cpu);
    MatchGame::picture("menu 6 in the battle");
    walk.steps.clear();
    return 0;
}

const TranslatedFunctions functions(kMain, {
                                               {0x80016F40, translated<begin>},
                                               {0x80016F48, translated<menus>},
                                               {0x80016F50, translated<battle>},
                                           });

struct MenuGame : GameFixture {
    GameDisc disc;

    MenuGame() {
        setenv("VG_TURBO", "1", 1);  // frames wait for nobody
        settings_default_bindings(settings.bindings);
        gpu_renderer = gpu_create_soft_renderer();
        disc_data_lay(kEng);
        disc.members = game_files();
        disc.modules[0] = address_of<begin>();
        disc.modules[2] = address_of<menus>();
        disc.modules[4] = address_of<battle>();
        disc.insert();
    }
    ~MenuGame() override {
        headless_keys.reset();
        gpu_renderer.reset();
    }
    void play(std::vector<Step> steps) {
        walk = {std::move(steps)};
        disc.boot(cpu);
        cpu_run_game(cpu);
    }
};

TEST_F(MenuGame, LeadsFromTheFirstPictureIntoABattle) {
    const auto screen_is = [](MenuScreen wanted) { return [=] { EXPECT_EQ(*menu_screen, wanted); }; };
    constexpr u16 kNothing = 0;
    play({
        {kNothing, "menu 1 title", screen_is(kTitleScreen)},
        {kPadDown, nullptr},
        {kPadCross, "menu 3 buttons", screen_is(kButtonsScreen)},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadLeft, nullptr},
        {kPadCross, "menu 2 options", screen_is(kOptionsScreen)},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadUp, nullptr},
        {kPadCross, "menu 7 whose journey"},
        {kPadTriangle, nullptr, screen_is(kTitleScreen)},
        {kPadRight, nullptr},
        {kPadCross, "menu 4 players", screen_is(kSetupScreen)},
        {kPadStart, "menu 5 battle", screen_is(kBattleScreen)},
        {kPadStart, nullptr},
    });
    EXPECT_EQ(walk.result, 1u);  // a battle follows
    EXPECT_EQ(match_settings->type, kMatchDeathmatch);
    EXPECT_EQ(match_settings->teams, 2);
    EXPECT_EQ(match_settings->humans, 1);
}

TEST_F(MenuGame, AJourneyLeadsStraightBack) {
    play({
        {kPadLeft, nullptr},
        {kPadCross, nullptr, [] { EXPECT_EQ(*menu_screen, kPlayersScreen); }},
        {kPadCross, "menu 8 name", [] { EXPECT_EQ(*menu_screen, kNameScreen); }},
        {kPadStart, nullptr, [] { EXPECT_EQ(walk.result, 12u); }},
        {0, nullptr, [] { EXPECT_EQ(*menu_screen, kTitleScreen); }},
    });
    EXPECT_EQ(walk.next, 5u);
}

}  // namespace
