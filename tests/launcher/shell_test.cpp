// The frame around the pages, and the question about the HUD.
#include "launcher/shell.h"

#include "host/settings.h"
#include "launcher/disc_check.h"
#include "launcher/launcher.h"
#include "launcher/screenshots.h"
#include "launcher/settings/hud_question.h"
#include "launcher/settings/prompt_keys.h"
#include "launcher/toast.h"
#include "launcher/widgets/drawing.h"
#include "tests/launcher/clicks.h"

#include <gtest/gtest.h>

namespace {

struct ShellTest : Clicks {
    ShellTest() {
        hud_question = {};
        show(play_page);
    }
    ~ShellTest() override { hud_question = {}; }

    static void ask() {
        launcher_open_hud_prompt();
        launcher_draw_frame();
    }
    static void wait() { hud_question.opened_at -= 500; }
};

constexpr UiId kMapsRow = 12, kNameBox = 806, kKeepOriginal = 911, kUseNew = 912;

TEST_F(ShellTest, TheSideBarLeadsToThePages) {
    click(kMapsRow);
    EXPECT_EQ(launcher.page, &maps_page);
}

TEST_F(ShellTest, PagesShowThemselvesInTheirStatesAndStayAsTheyWere) {
    const Settings before = settings;
    launcher_screenshot_mode("");
    EXPECT_FALSE(settings_take_changes(before, settings));
    EXPECT_TRUE(controller_names.empty());
    EXPECT_FALSE(hud_question.open);
    launcher.taking_pictures = false;
}

TEST_F(ShellTest, AClickTakesTheToastAwayAndHitsNothingBelow) {
    static int hits;
    static const Page page{.name = "", .icon = Icon::none, .draw = [] {
                               hits += ui_widget_clicked(9001, {248, 0, 792, 600});
                           }};
    show(page);
    launcher_toast("K is Jump now.");
    for (const int expected : {0, 1}) {
        click_at(644, 560);
        EXPECT_EQ(hits, expected);
        EXPECT_EQ(toast.text, "");
    }
}

TEST_F(ShellTest, ALongToastIsReadableWhole) {
    constexpr UiId kToast = 33;
    constexpr float kMargins = 32;
    show(play_page);
    for (const std::size_t letters : {20, 120, 400}) {
        launcher_toast(std::string(letters, 'a'));
        launcher_draw_frame();
        const UiRect box = ui_widget_rect(kToast);
        EXPECT_GE(box.x, 248) << "over the side bar";
        EXPECT_LE(box.right(), ui_window_width);
        EXPECT_GE(box.height, ui_text_height(toast.text, kBodyText, box.width - kMargins)) << letters;
        EXPECT_LE(box.bottom(), ui_window_height - 80) << "over the footer";
    }
}

TEST_F(ShellTest, TheHudQuestionCoversThePageUntilItIsAnswered) {
    bool game_starts = false;
    ask();
    launcher_after_hud_question([&] { game_starts = true; });
    click(kMapsRow);
    EXPECT_EQ(launcher.page, &play_page);
    click(kUseNew);
    EXPECT_TRUE(hud_question.open) << "the click came too early to be meant for it";
    EXPECT_FALSE(game_starts);
    wait();
    click(kUseNew);
    EXPECT_FALSE(hud_question.open);
    EXPECT_TRUE(game_starts);

    settings = {};
    settings_load(settings_file);
    EXPECT_TRUE(settings.hud_asked);
    EXPECT_EQ(settings.hud_style, Settings::hud_modern);
    EXPECT_EQ(settings.hud_scale, 75);
}

TEST_F(ShellTest, EscapeKeepsTheOriginalHud) {
    ask();
    wait();
    ui_input.escape = true;
    launcher_draw_frame();
    EXPECT_FALSE(hud_question.open);
    EXPECT_TRUE(settings.hud_asked);
    EXPECT_EQ(settings.hud_style, Settings::hud_original);
}

TEST_F(ShellTest, KeysGoToTheQuestionAndNotToThePage) {
    show(online_page);
    click(kNameBox);
    ask();
    wait();
    launcher_type('A');
    EXPECT_EQ(settings.nickname, "");
    launcher_press_enter();
    EXPECT_FALSE(hud_question.open);
    EXPECT_EQ(settings.hud_style, Settings::hud_modern);
}

TEST_F(ShellTest, ANameThatThePlayerHasWrittenIntoTheFileIsTypedOn) {
    show(online_page);
    settings.nickname = "Anna Maria";  // as the launcher has read it again
    click(kNameBox);
    launcher_type('!');
    EXPECT_EQ(settings.nickname, "Anna Maria!");
}

TEST_F(ShellTest, SettingsThatCannotBeWrittenAreTold) {
    settings_file = testing::TempDir() + "no such folder/shell_test.ini";
    ask();
    wait();
    click(kUseNew);
    EXPECT_EQ(toast.text, "Couldn't save vorngommels.ini. Is the game folder read-only?");
}

}  // namespace
