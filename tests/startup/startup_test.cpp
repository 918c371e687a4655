// The way from the command line into the game, and every way it may end before.
#include "startup/startup.h"

#include "console/ram.h"
#include "console/write_watch.h"
#include "disc/sheets.h"
#include "host/files.h"
#include "host/headless/headless.h"
#include "host/running_game.h"
#include "sample/game/status.h"
#include "tools/disc/disc_builder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>

#include <sys/wait.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

DiscBuilder::Bytes bytes(const std::string& text) { return {text.begin(), text.end()}; }

// A PS-X EXE whose text begins at `start`.
DiscBuilder::Bytes executable(u32 start, u32 size) {
    DiscBuilder::Bytes file(2048 + size);
    const u32 header[] = {start, 0, start, size};
    std::memcpy(file.data(), "PS-X EXE", 8);
    std::memcpy(&file[16], header, sizeof header);
    return file;
}

class Startup : public testing::Test {
protected:
    const fs::path build = fs::read_symlink("/proc/self/exe").parent_path().parent_path();
    const fs::path folder = fs::temp_directory_path() / ("startup-" + std::to_string(::getpid()));
    const std::string sample = (build / "sample/sample.cue").string();

    Startup() {
        fs::create_directories(folder);
        const std::string ini = "ini_version = 4\nskip_intro = off\n";
        files_write(file("settings.ini"), bytes(ini));
        ::setenv("VG_HIDDEN", "1", 1);
        ::setenv("VG_TURBO", "1", 1);
        ::setenv("VG_INI", file("settings.ini").c_str(), 1);
        ::setenv("VG_LOG", file("log").c_str(), 1);
        ::setenv("VG_CARD_DIR", file("cards").c_str(), 1);
    }
    ~Startup() override { fs::remove_all(folder); }

    std::string file(const char* name) const { return (folder / name).string(); }
    std::string text(const char* name) const {
        std::vector<u8> read;
        files_read(file(name), read);
        return {read.begin(), read.end()};
    }
    // The game program's exit code; the log is then in "log".
    int run(const std::string& arguments, const std::string& environment = "",
            const std::string& program = "VornGommels") const {
        const std::string command = environment + " '" + (build / program).string() + "' " + arguments + " > /dev/null";
        return WEXITSTATUS(std::system(command.c_str()));
    }
};

TEST_F(Startup, RefusesWhatItCannotPlay) {
    const auto cnf = bytes("BOOT = cdrom:\\SLUS_099.31;1\r\n");
    const auto disc = [&](const char* name, const DiscBuilder::Bytes& system, const DiscBuilder::Bytes& program) {
        DiscBuilder builder;
        builder.add_file("SYSTEM.CNF", system);
        if (!program.empty()) builder.add_file("SLUS_099.31", program);
        return builder.write(folder.string() + "/", name);
    };
    files_write(file("no_tracks.cue"), bytes("FILE \"missing.bin\" BINARY\n"));
    constexpr u32 kGameStart = 0x80014DEC, kGameSize = 0x2413C, kHeapEndWord = 0x80014E94;
    DiscBuilder::Bytes cut_short = executable(kGameStart, kGameSize);
    cut_short[2048 + kHeapEndWord - kGameStart + 2] = 0x20;
    cut_short.resize(0x8000);
    DiscBuilder broken_off;
    broken_off.add_file("SYSTEM.CNF", cnf);
    broken_off.add_file("SLUS_099.31", executable(0x80010000, 4096));
    broken_off.add_file("MNU.BIN", DiscBuilder::Bytes(100'000));
    const std::string half = broken_off.write(folder.string() + "/", "half");
    fs::resize_file(file("half.bin"), fs::file_size(file("half.bin")) - 10 * 2352);
    const struct {
        std::string path, message;
    } cases[] = {
        {half, "The disc image is incomplete: it ends before the end of MNU.BIN."},
        {file("no_tracks.cue"),
         "Cannot open the disc image:\n" + file("no_tracks.cue") + "\ncannot open " + file("missing.bin")},
        {disc("other_game", bytes("BOOT = cdrom:\\SLUS_000.01;1\r\n"), executable(0x80010000, 4096)),
         "This disc is not Vorn Gommels (USA, SLUS-09931)."},
        {file("other_game.bin"),
         "Cannot open the disc image:\n" + file("other_game.bin") + "\nPlease choose the disc's .cue file."},
        {disc("no_program", cnf, {}), "Cannot read SLUS_099.31 from the disc"},
        {disc("damaged", cnf, DiscBuilder::Bytes(4096, 0xEE)), "Cannot read SLUS_099.31 from the disc"},
        {disc("other_edition", cnf, executable(kGameStart, kGameSize)),
         "This disc image does not match the recompiled game."},
        {disc("cut_short", cnf, cut_short), "This disc image does not match the recompiled game."},
    };
    for (const auto& [path, message] : cases) {
        EXPECT_EQ(run("'" + path + "'"), 1) << path;
        EXPECT_NE(text("log").find("FATAL: " + message), std::string::npos) << text("log");
        EXPECT_EQ(text("settings.ini").find(path), std::string::npos) << "it would be refused at every start";
    }
}

TEST_F(Startup, FindsADiscNearby) {
    fs::create_directories(folder / "a/b/c");
    const std::string deepest = file("a/b/c") + "/";
    files_write(file("a/two.cue"), {});
    files_write(file("a/One.cue"), {});
    files_write(file("a/other.bin"), {});
    const auto none = [](const std::string&) { return false; };
    EXPECT_EQ(disc_find_sheet(deepest, none), file("a/One.cue"));
    EXPECT_EQ(disc_find_sheet(deepest, [](const std::string& sheet) { return sheet.ends_with("two.cue"); }),
              file("a/two.cue"));
    fs::create_directories(folder / "a/b/c/d");
    EXPECT_EQ(disc_find_sheet(deepest + "d/", none), "") << "only the folder, its parent and its grandparent";
}

TEST_F(Startup, OneShotRunsLeaveTheRunningGameAlone) {
    const std::string log = build.string() + "/vorngommels.log";
    files_write(log, bytes("the running game's\n"));
    EXPECT_EQ(run("'" + sample + "' --online-ids '" + file("ids") + "'", "env -u VG_LOG"), 0);
    EXPECT_EQ(text("ids").size(), 34u) << "build and disc, by which the launcher finds rooms";
    EXPECT_EQ(run("--editor-data '" + file("data") + "'"), 1) << "without a disc nothing was copied";
    EXPECT_FALSE(fs::exists(file("cards")));
    EXPECT_EQ(text("settings.ini").find("disc ="), std::string::npos) << "the launcher may be saving its own";
    std::vector<u8> kept;
    files_read(log, kept);
    EXPECT_EQ(std::string(kept.begin(), kept.end()), "the running game's\n");

    EXPECT_EQ(run("'" + sample + "' --online-ids", "VG_FRAMES=2"), 0) << "without a file the game is played";
    EXPECT_NE(text("log").find("starting game\n"), std::string::npos);
}

// Its tables lie elsewhere than the American one's, and its levels have other numbers.
TEST_F(Startup, UnderItsOtherNameTheProgramTakesTheEuropeanDisc) {
    const std::string program = "VornGommelsEU " + std::to_string(::getpid());
    fs::create_hard_link(build / "VornGommels", build / program);
    DiscBuilder::Bytes covers(3000), picture(20 + 2);
    for (u16 map = 0; map < 46; ++map) covers[1000 + map * 2] = u8(664 + 1), covers[1001 + map * 2] = 2;
    picture[0] = 0x10, picture[4] = 2, picture[16] = picture[18] = 1;
    DiscBuilder disc;
    disc.add_file("SYSTEM.CNF", bytes("BOOT = cdrom:\\SCES_055.28;1\r\n"));
    disc.add_file("SCES_055.28", executable(0x80010000, 4096));
    disc.add_file("SYS.BIN", covers);
    disc.add_file("GOMMELS.DAT", disc_data_file({{665, picture}}));
    const std::string sheet = disc.write(folder.string() + "/", "europe");

    EXPECT_EQ(run("'" + sheet + "' --editor-data '" + file("data") + "'", "", program), 0);
    EXPECT_EQ(text("data/disc.txt"), "SCES-05528\n");
    EXPECT_TRUE(fs::exists(file("data/estratto/GOMMELS.DAT.orig")));
    EXPECT_EQ(run("'" + sheet + "' --map-pictures '" + file("pictures") + "'", "", program), 0);
    EXPECT_TRUE(fs::exists(file("pictures/cover_45.png"))) << text("log");
    EXPECT_EQ(run("'" + sample + "'", "", program), 1);
    EXPECT_NE(text("log").find("FATAL: This disc is not Vorn Gommels (Europe, SCES-05528)."), std::string::npos);
    fs::remove(build / program);
}

TEST_F(Startup, TheLaunchersRoomNeedsTheTranslatedGame) {
    EXPECT_EQ(run("'" + sample + "' --host --background --control 5000", "VG_FRAMES=2 VG_INTERPRET=all"), 1);
    EXPECT_NE(text("log").find("FATAL: This edition has no online play"), std::string::npos);
}

TEST_F(Startup, ADiscIsRememberedByItsWholePath) {
    EXPECT_EQ(run("sample.cue", "cd '" + (build / "sample").string() + "' && VG_FRAMES=2"), 0);
    EXPECT_NE(text("settings.ini").find("\ndisc = " + sample + "\n"), std::string::npos);
}

TEST_F(Startup, SaysWhenNothingCanBeSaved) {
    const std::string no_folder = file("settings.ini") + "/cards";
    EXPECT_EQ(run("'" + sample + "'", "VG_FRAMES=2 VG_CARD_DIR='" + no_folder + "'"), 0);
    EXPECT_NE(text("log").find("the game may not write to " + no_folder), std::string::npos);
}

TEST_F(Startup, FindsTheTexturePack) {
    fs::create_directories(folder / "pack");
    files_write(file("pack/00000000000000AB.png"), {});
    EXPECT_EQ(run("'" + sample + "'", "VG_FRAMES=2 VG_TEXTURES='" + file("pack") + "'"), 0);
    EXPECT_NE(text("log").find("textures: 1 pictures in "), std::string::npos);
}

TEST_F(Startup, SoftResetStartsTheGameAgain) {
    EXPECT_EQ(run("'" + sample + "'", "VG_RESET_AT=20 VG_FRAMES=40"), 0);
    EXPECT_NE(text("log").find("soft reset: game restarted\n"), std::string::npos);
    EXPECT_EQ(text("log").substr(text("log").size() - 5), "quit\n");
}

// --- The whole way, in this process: what a player would see and hear -------------------------------

constexpr int kSeen = 42;

bool is_game_seen_and_heard() {
    const HeadlessPicture window = headless_window_picture();
    const std::set<u32> colours(window.pixels.begin(), window.pixels.end());
    const bool heard = std::ranges::any_of(headless_sound, [](s16 sample) { return sample > 1000; });
    std::fprintf(stderr, "%zu colours, sound %d\n", colours.size(), heard);
    return window.width == 1600 && window.height == 900 && colours.size() > 50 && heard;
}

void look_at_the_sample(int code) {
    const auto* status = reinterpret_cast<const GameStatus*>(&memory.ram[kStatusAddress & 0xFFFFFF]);
    std::fprintf(stderr, "players %x\n", status->players);
    std::_Exit(code == 0 && status->players == 1 && is_game_seen_and_heard() ? kSeen : 1);
}

TEST_F(Startup, ShowsTheGamePlaysItsSoundAndTakesTheButtons) {
    EXPECT_EXIT(
        {
            ::setenv("VG_INPUT", "60=start;66=", 1);
            ::setenv("VG_FRAMES", "200", 1);
            headless_on_exit = look_at_the_sample;
            std::exit(startup_run({"VornGommels", sample}));
        },
        testing::ExitedWithCode(kSeen), "");
}

// Nothing of the start is seen, and the menu is there after a moment.
TEST_F(Startup, UntouchedSettingsOpenAtTheMainMenu) {
    EXPECT_EXIT(
        {
            ::setenv("VG_INI", file("no settings yet").c_str(), 1);
            ::setenv("VG_FRAMES", "700", 1);
            headless_on_exit = [](int code) { std::_Exit(code == 0 && is_game_seen_and_heard() ? kSeen : 1); };
            std::exit(startup_run({"VornGommels", (build / "game_disc/game.cue").string()}));
        },
        testing::ExitedWithCode(kSeen), "");
    EXPECT_NE(text("log").find("restart: the main menu after "), std::string::npos) << text("log");
}

TEST_F(Startup, OthersSeeTheOpeningFilm) {
    EXPECT_EXIT(
        {
            ::setenv("VG_FRAMES", "600", 1);
            headless_on_exit = [](int code) {
                std::_Exit(code == 0 && running_game.shows_movie && is_game_seen_and_heard() ? kSeen : 1);
            };
            std::exit(startup_run({"VornGommels", (build / "game_disc/game.cue").string()}));
        },
        testing::ExitedWithCode(kSeen), "");
}

TEST_F(Startup, ABattleWaitsForItsMenuAndEndsThere) {
    const std::string to_battle = "520=cross;524=;600=start;604=;640=start;644=;",
                      leaves = "1000=start;1004=;1020=up;1024=;1040=cross;1044=;1060=down;1064=;1080=cross;1084=";
    EXPECT_EQ(run("'" + (build / "game_disc/game.cue").string() + "'",
                  "VG_INI='" + file("no settings yet") + "' VG_FRAMES=1300 VG_INPUT='" + to_battle + leaves + "'"),
              0);
    EXPECT_NE(text("log").find("pause menu: open (the game waits)\npause menu: exit game\npause menu: closed\n"),
              std::string::npos)
        << text("log");
}

TEST(WriteWatch, ReportsStoresIntoItsRange) {
    testing::internal::CaptureStdout();
    watch_writes("1f800:10");
    Ptr<Ram<u32>>{0x8001F80C}[0] = 0xABCD1234;
    Ptr<Ram<u8>>{0x8001F7FF}[0] = 1;
    Ptr<Ram<u8>>{0x8001F810}[0] = 1;
    for (int i = 0; i < 30; ++i) Ptr<Ram<u16>>{0x8001F800}[0] = 7;
    memory.watch = {};
    const std::string log = testing::internal::GetCapturedStdout();
    EXPECT_NE(log.find("watching writes to 01F800..01F810\n"), std::string::npos);
    EXPECT_NE(log.find("watch: write32 8001F80C = ABCD1234 (frame "), std::string::npos);
    EXPECT_EQ(log.find("8001F7FF"), std::string::npos);
    EXPECT_EQ(log.find("write8"), std::string::npos);
    std::size_t reports = 0;
    for (std::size_t at = 0; (at = log.find("watch: ", at)) != std::string::npos; ++at) ++reports;
    EXPECT_EQ(reports, 20u);
}

}  // namespace
