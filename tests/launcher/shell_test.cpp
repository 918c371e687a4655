// The frame around the pages, and the question about the HUD.
#include "launcher/shell.h"

#include "host/settings.h"
#include "launcher/hud_question.h"
#include "launcher/launcher.h"
#include "launcher/toast.h"
#include "launcher/widgets/ui.h"

#include <gtest/gtest.h>

namespace {

struct ShellTest : testing::Test {
    ShellTest() {
        settings = {};
        ui_input = {};
        hud_question = {};
        launcher.page = &play_page;
        settings_file = testing::TempDir() + "shell_test.ini";
        launcher_draw_frame();
    }
    ~ShellTest() override { hud_question = {}; }

    static void click(UiId widget) {
        const UiRect rect = ui_widget_rect(widget);
        ui_input.x = rect.x + rect.width / 2, ui_input.y = rect.y + rect.height / 2;
        ui_input.pressed = ui_input.released = true;
        launcher_draw_frame();
    }
    static void ask() {
        launcher_open_hud_prompt();
        launcher_draw_frame();
    }
    static void wait() { hud_question.opened_at -= 500; }
};

constexpr UiId kMapsRow = 12, kKeepOriginal = 911, kUseNew = 912;

TEST_F(ShellTest, TheSideBarLeadsToThePages) {
    click(kMapsRow);
    EXPECT_EQ(launcher.page, &maps_page);
}

TEST_F(ShellTest, TheHudQuestionCoversThePageUntilItIsAnswered) {
    ask();
    click(kMapsRow);
    EXPECT_EQ(launcher.page, &play_page);
    click(kUseNew);
    EXPECT_TRUE(hud_question.open) << "the click came too early to be meant for it";
    wait();
    click(kUseNew);
    EXPECT_FALSE(hud_question.open);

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

TEST_F(ShellTest, SettingsThatCannotBeWrittenAreTold) {
    settings_file = testing::TempDir() + "no such folder/shell_test.ini";
    ask();
    wait();
    click(kUseNew);
    EXPECT_EQ(toast.text, "Couldn't save vorngommels.ini. Is the game folder read-only?");
}

}  // namespace
