#include "battle/match/match.h"
#include "battle/pause/menu.h"
#include "battle/pause/pages.h"
#include "battle/units/unit.h"
#include "battle/views/view.h"
#include "sys/frames.h"
#include "sys/game_text.h"
#include "sys/loops.h"
#include "sys/match_settings.h"
#include "sys/options.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

void nothing() {}
const TranslatedFunctions functions(kMain, {{0x80016D00, translated<nothing>}});

struct PausedMatch : BattleFixture {
    const Ptr<MatchPlayer> player = first_player();

    PausedMatch() {
        sys_frame_alloc_prims(10400);
        *current_frame_record = frame_record(0);
        *game_text_table = make<Ram<Text>>(128);
        for (u32 i = 0; i < 128; ++i) (*game_text_table)[i] = make<Ram<u8>>();
        for (const u32 sound_sources : {0x8008369C, 0x80083730}) replace(sound_sources, address_of<nothing>());
        player->camera = make<Camera>();
        *pause_owner = player;
        match_settings->humans = 1;
        match_settings->type = kMatchStory;
        match_settings->is_tutorial = 0;
        match_enter(kMatchIsHeld);
    }

    void press(u16 buttons, u16 held = 0) {
        game_pads->held = u16(buttons | held);
        game_pads->pressed = buttons;
        sys_frame_reset_prims();
        eng_pause_menu_frame(cpu);
    }
    static std::pair<u32, s16> place() { return {*menu_page, *menu_line}; }
};

TEST_F(PausedMatch, TrianglesLeadBackFromEveryPage) {
    match_settings->flags = kCheatMenu;
    using Place = std::pair<u32, s16>;
    const auto visit = [&](s16 line, Place page) {
        PauseMenu::open(kMainPage, line);
        press(kPadCross);
        EXPECT_EQ(place(), page);
        press(kPadTriangle);
        EXPECT_EQ(place(), Place(kMainPage, line));
    };
    visit(1, {kCameraPage, 0});
    visit(2, {kLookAroundPage, 0});
    visit(3, {kOptionsPage, 0});
    visit(4, {kQuitPage, 1});
    visit(5, {kCheatsPage, 0});
    for (s16 line = 0; const MenuPage page : {kVolumePage, kScreenPositionPage, kControllerPage}) {
        PauseMenu::open(kOptionsPage, line);
        press(kPadCross);
        EXPECT_EQ(place(), Place(page, 0));
        press(kPadTriangle);
        EXPECT_EQ(place(), Place(kOptionsPage, line++));
    }
    EXPECT_EQ(*match_state, kMatchIsHeld);
}

TEST_F(PausedMatch, HiddenLinesArePassedOver) {
    match_settings->type = kMatchCapture;
    PauseMenu::open(kMainPage, 1);
    press(kPadDown);
    EXPECT_EQ(*menu_line, 3);
    press(kPadUp);
    EXPECT_EQ(*menu_line, 1);
    PauseMenu::open(kMainPage, 4);
    press(kPadDown);
    EXPECT_EQ(*menu_line, 0);
    press(kPadUp);
    EXPECT_EQ(*menu_line, 4);
}

TEST_F(PausedMatch, GoesOnOrEnds) {
    PauseMenu::open(kVolumePage, 1);
    press(kPadStart, kPadL1);
    EXPECT_EQ(*match_state, kMatchIsHeld) << "shoulder buttons hold the menu";
    press(kPadStart);
    EXPECT_EQ(*match_state, kMatchRuns);
    EXPECT_EQ(place(), std::pair(u32(kMainPage), s16(0)));

    match_enter(kMatchIsHeld);
    PauseMenu::open(kQuitPage, 1);
    press(kPadCross);
    EXPECT_EQ(*match_state, kMatchIsHeld);
    PauseMenu::open(kQuitPage, 0);
    press(kPadCross);
    EXPECT_EQ(*match_state, kMatchEnds);
}

TEST_F(PausedMatch, OptionsHaveLimits) {
    PauseMenu::open(kVolumePage, 0);
    game_options->effects_volume = 2040;
    press(0, kPadRight);
    EXPECT_EQ(game_options->effects_volume, 2048);
    game_options->effects_volume = 10;
    press(0, kPadLeft);
    EXPECT_EQ(game_options->effects_volume, 0);

    PauseMenu::open(kScreenPositionPage);
    screen->x = -26;
    press(0, kPadLeft);
    EXPECT_EQ(screen->x, -26);
    for (int i = 0; i < 3; ++i) press(0, kPadLeft | kPadR2);
    EXPECT_EQ(screen->x, -27);
    EXPECT_EQ(game_options->screen_x, -27);

    PauseMenu::open(kControllerPage);
    option_of(0, &GameOptions::button_layout) = 0;
    press(kPadLeft);
    EXPECT_EQ(option_of(0, &GameOptions::button_layout), 2);
    press(kPadRight);
    EXPECT_EQ(option_of(0, &GameOptions::button_layout), 0);
}

TEST_F(PausedMatch, CodesAreTypedInOneGo) {
    constexpr u16 kShoulders = kPadL1 | kPadL2 | kPadR1 | kPadR2;
    const auto type = [&](std::string_view letters) {
        for (const char letter : letters) press(u16(1 << (letter - 'A')), kShoulders);
    };
    match_settings->flags = 0;
    type("OFF");
    press(0);
    type("MNOP");
    EXPECT_EQ(match_settings->flags, 0u) << "let go in between";
    press(0);
    type("OFFMNOP");
    EXPECT_EQ(match_settings->flags, u32(kCheatLargeWeapons));
    press(0);
    type("MPPEGEG");
    EXPECT_EQ(match_settings->flags, u32(kCheatLargeWeapons)) << "needs a unit";
    player->unit = make<Unit>();
    press(0);
    type("MPPEGEG");
    EXPECT_EQ(match_settings->flags, u32(kCheatLargeWeapons | kCheatStrength));
}

TEST_F(PausedMatch, VolumesAreBarsOfFiveParts) {
    sys_frame_clear_ot(cpu);
    const auto last_part = [&](u16 volume) {
        sys_frame_reset_prims();
        eng_menu_draw_volume_bar(100, 50, volume);
        EXPECT_EQ(current_frame().packets, 5u);
        return Packet{current_frame().list[0] & 0xFFFFFF};
    };
    EXPECT_EQ(last_part(2048)[4], packet_pair(224, 50));
    EXPECT_EQ(last_part(410)[4], packet_pair(125, 50));
    EXPECT_EQ(last_part(409)[4], packet_pair(124, 50));
}

}  // namespace
