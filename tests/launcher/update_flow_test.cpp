// What the player sees of an update, and what keys and gamepads do in its prompt.
#include "host/files.h"
#include "host/settings.h"
#include "launcher/headless/pads.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/settings/hud_question.h"
#include "launcher/settings/prompt_keys.h"
#include "launcher/toast.h"
#include "launcher/updates/flow.h"
#include "launcher/updates/prompt.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct UpdateFlow : testing::Test {
    const std::string old_settings_file = settings_file;
    const LatestRelease news{.error = {}, .tag = "v1.1", .notes = "### 1.1\n- New"};

    UpdateFlow() {
        settings_file = testing::TempDir() + "update_flow_test_" + std::to_string(getpid()) + ".ini";
        settings = {};
        toast = {};
        launcher.version = "1.0";
        launcher.game_folder = testing::TempDir();
        update_state = UpdateState::idle;
        hud_question = {};
        headless_pads = {};
    }
    ~UpdateFlow() override {
        update_close_prompt();
        hud_question = {};
        files_remove(settings_file);
        settings_file = old_settings_file;
    }
    static void let_time_pass() { std::this_thread::sleep_for(std::chrono::milliseconds(510)); }
    static void pads(u32 held, bool other_pads = false) {
        headless_pads = {held, other_pads};
        launcher_poll_prompt_pads();
    }
};

TEST_F(UpdateFlow, OnlyTheQuietCheckAsksAndKeepsItsFailuresToItself) {
    const LatestRelease failure{.error = "couldn't reach GitHub"}, same{.error = {}, .tag = "v1.0.0"};
    update_check_finished(failure, true);
    EXPECT_EQ(update_state, UpdateState::idle);
    update_check_finished(failure, false);
    EXPECT_EQ(update_state, UpdateState::check_failed);
    update_check_finished(same, false);
    EXPECT_EQ(update_state, UpdateState::latest);
    update_check_finished(news, false);
    EXPECT_EQ(update_state, UpdateState::available);
    EXPECT_FALSE(update_prompt_open());
    update_check_finished(news, true);
    EXPECT_TRUE(update_prompt_open());
}

TEST_F(UpdateFlow, ASkippedVersionIsNotOfferedAgainButANewerOneIs) {
    update_check_finished(news, true);
    update_prompt_answer(UpdateAnswer::skip);
    EXPECT_TRUE(update_prompt_open()) << "a click right after it opened was not meant for it";
    let_time_pass();
    update_prompt_answer(UpdateAnswer::skip);
    EXPECT_FALSE(update_prompt_open());
    EXPECT_EQ(toast.text, "Skipped version 1.1. The side bar still has it if you change your mind.");
    settings = {};
    settings_load(settings_file);
    update_check_finished(news, true);
    EXPECT_FALSE(update_prompt_open());
    EXPECT_EQ(update_state, UpdateState::available);
    update_check_finished({.error = {}, .tag = "v1.2"}, true);
    EXPECT_TRUE(update_prompt_open());
}

TEST_F(UpdateFlow, AFailedInstallSaysWhyAndCanBeTriedAgain) {
    update_install_finished("the disk is full");
    EXPECT_EQ(update_state, UpdateState::install_failed);
    EXPECT_EQ(update_install_error, "The disk is full");
    game_running = true;
    update_install_finished("");
    EXPECT_EQ(update_state, UpdateState::restarting);  // after the game
    game_running = false;
    update_install_finished("");  // nothing restarts here
    EXPECT_EQ(update_state, UpdateState::latest);
    EXPECT_EQ(toast.text, "Updated. Open the launcher again to use the new version.");
}

TEST_F(UpdateFlow, KeysAndPadsAnswerThePrompt) {
    constexpr u32 kSouth = 1, kEast = 2, kLeft = 4, kRight = 8;
    EXPECT_FALSE(launcher_prompt_nav(PromptKey::press));
    update_check_finished(news, true);
    let_time_pass();
    pads(kEast, true);           // held since before
    pads(kEast | kSouth, true);  // and another pad was plugged in
    EXPECT_TRUE(update_prompt_open());
    pads(0);
    for (const u32 button : {kRight, kLeft, 0u, kLeft, 0u, kLeft, 0u}) pads(button);
    pads(kSouth | kEast);  // the first is south, and the prompt is gone for the other
    EXPECT_FALSE(update_prompt_open());
    EXPECT_EQ(settings.update_skip, "v1.1");
}

TEST_F(UpdateFlow, TheHudQuestionWaitsForTheUpdatePrompt) {
    launcher_open_hud_prompt();
    settings.update_skip = "";
    update_check_finished(news, true);
    let_time_pass();
    launcher_prompt_nav(PromptKey::cancel);
    EXPECT_FALSE(update_prompt_open());
    EXPECT_TRUE(hud_question.open);
    launcher_prompt_nav(PromptKey::next);
    EXPECT_FALSE(hud_question.use_new);
    launcher_prompt_nav(PromptKey::right);
    launcher_prompt_nav(PromptKey::press);
    EXPECT_FALSE(hud_question.open);
    EXPECT_EQ(settings.hud_style, Settings::hud_modern);
}

}  // namespace
