// The launcher beside a stand-in for the game, in a folder of their own. The test ticks in place of the window's
// timers.
#pragma once
#include "host/files.h"
#include "host/settings.h"
#include "launcher/disc_check.h"
#include "launcher/launcher.h"
#include "launcher/link/battle_choice.h"
#include "launcher/link/control_socket.h"
#include "launcher/link/gamelink.h"
#include "launcher/toast.h"
#include "launcher/window.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#ifdef _WIN32
constexpr const char* kStandIn = "game_stand_in.exe";
#else
constexpr const char* kStandIn = "game_stand_in";
#endif

struct Session : testing::Test {
    static inline int sessions = 0;  // each has its own folder: the launcher remembers what it asked about one
    const std::string folder =
        testing::TempDir() + "session_" + std::to_string(getpid()) + "_" + std::to_string(sessions++) + "/";

    Session() {
        files_create_directories(folder);
        std::filesystem::copy_file(path_from_utf8(program_folder() + kStandIn),
                                   path_from_utf8(folder + "VornGommels.exe"));
        write("disc.cue", "FILE \"disc.bin\" BINARY\n");
        write("disc.bin", "boot SLUS_099.31 boot");
        settings = Settings();
        settings_load(folder + "vorngommels.ini");
        settings.hud_asked = true;
        launcher = {};
        launcher.game_folder = folder;
        launcher.savedata_folder = folder + "savedata/";
        launcher.memcards_folder = folder + "memcards/";
        toast = {};
        battle_choice = {};
        computer_teams = 0;
        play_choose_disc(folder + "disc.cue");
    }
    ~Session() override {
        gamelink_shutdown();
        gamelink_watch_game();
        gamelink_watch_game();
        fail_with("");
        std::filesystem::remove_all(path_from_utf8(folder));
    }

    void write(const std::string& name, const std::string& text) {
        ASSERT_TRUE(files_write(folder + name, {reinterpret_cast<const u8*>(text.data()), text.size()}));
    }
    void change_settings_file(const std::string& line) {  // as the game or the player does: the last line counts
        std::vector<u8> text;
        files_read(settings_file, text);
        write("vorngommels.ini", std::string(text.begin(), text.end()) + line + "\n");
    }
    static void fail_with(const char* fault) {
#ifdef _WIN32
        _putenv_s("VG_STAND_IN", fault);
#else
        setenv("VG_STAND_IN", fault, 1);
#endif
    }
    std::string heard() {  // what the stand-in was told
        std::vector<u8> text;
        files_read(folder + "stand_in.log", text);
        return {text.begin(), text.end()};
    }
    template <class Condition>
    void until(Condition condition) {  // the window's timers tick
        for (int i = 0; i < 6000; i++) {
            gamelink_poll();
            gamelink_watch_game();
            launcher_run_posted();
            if (condition()) return;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        FAIL() << "it never happens; the game heard:\n" << heard();
    }
};
