// A player who clicks through the pages, with settings in a file of their own.
#pragma once
#include "host/files.h"
#include "host/settings.h"
#include "launcher/launcher.h"
#include "launcher/shell.h"
#include "launcher/toast.h"
#include "launcher/widgets/ui.h"

#include <gtest/gtest.h>
#include <unistd.h>

struct Clicks : testing::Test {
    Clicks() {
        settings = {};
        ui_input = {};
        toast = {};
        ui_close_dropdown();
        settings_file = testing::TempDir() + "clicks_" + std::to_string(getpid()) + ".ini";
        files_remove(settings_file);
    }
    ~Clicks() override {
        files_remove(settings_file);
        launcher.page = &play_page;
    }

    static void show(const Page& page) {
        launcher.page = &page;
        launcher_draw_frame();
    }
    static void click(UiId widget) {
        const UiRect rect = ui_widget_rect(widget);
        toast = {};  // or it may take the click
        click_at(rect.x + rect.width / 2, rect.y + rect.height / 2);
    }
    static void click_at(float x, float y) {
        ui_input.x = x, ui_input.y = y;
        ui_input.held = ui_input.pressed = true;
        launcher_draw_frame();
        ui_input.held = false, ui_input.released = true;
        launcher_draw_frame();
        launcher_draw_frame();  // takes what was chosen in a list
    }
    static void choose(UiId list, int row) {
        constexpr UiId kFirstListRow = 0x7FFE0000;
        click(list);
        click(kFirstListRow + row);
    }
    static void read_back() {  // as the game does
        const std::string file = settings_file;
        settings = {};
        settings_load(file);
    }
};
