// The game program plays the sample disc: boot, disc, pads, geometry, picture, sound and memory card in one.
// The environment holds the buttons, and takes a picture of the console's memory at the end.
#include "graphics/vram.h"
#include "host/files.h"
#include "sample/game/assets.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include <unistd.h>

namespace {

struct Playing {
    GameStatus status{};
    std::vector<u8> ram, vram;
    std::string log;

    // How many colours the upper half of the frame buffer shows.
    std::size_t colours() const {
        std::set<u16> seen;
        for (int y = 0; y < kScreenHeight; ++y)
            for (int x = 0; x < kScreenWidth; ++x) {
                u16 pixel;
                std::memcpy(&pixel, &vram[std::size_t(y * 1024 + x) * 2], 2);
                seen.insert(pixel);
            }
        return seen.size();
    }
    // The loudest sample of each second.
    std::vector<int> loudness() const {
        constexpr std::string_view kMark = "audio peak ";
        std::vector<int> seconds;
        for (std::size_t at = 0; (at = log.find(kMark, at)) != std::string::npos;)
            seconds.push_back(std::atoi(&log[at += kMark.size()]));
        return seconds;
    }
};

class Mothlamp : public testing::Test {
protected:
    const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("mothlamp-" + std::to_string(::getpid()));

    Mothlamp() { std::filesystem::create_directories(folder); }
    ~Mothlamp() override { std::filesystem::remove_all(folder); }

    // `buttons` and `pokes` in the form of VG_INPUT and VG_POKE8.
    Playing play(int frames, const std::vector<std::string>& buttons, const std::string& pokes = "") {
        const std::string ini = "ini_version = 4\nskip_intro = 0\nmultitap = 1\nlog_level = 2\n";
        files_write(file("settings.ini"), {reinterpret_cast<const u8*>(ini.data()), ini.size()});
        std::string command = "VG_TURBO=1 VG_INI='" + file("settings.ini") + "' VG_LOG='" + file("log") +
                              "' VG_CARD_DIR='" + file("cards") + "' VG_SHOT_DIR='" + folder.string() +
                              "' VG_RAM_DUMP=" + std::to_string(frames) + " VG_FRAMES=" + std::to_string(frames + 1) +
                              " VG_POKE8='" + pokes + "'";
        for (std::size_t i = 0; i < buttons.size(); ++i)
            command += " VG_INPUT" + (i ? std::to_string(i + 1) : "") + "='" + buttons[i] + "'";
        command += " '" + (build / "VornGommels").string() + "' '" + (build / "sample/sample.cue").string() + "' > '" +
                   file("out") + "' 2>&1";
        EXPECT_EQ(std::system(command.c_str()), 0);

        Playing run;
        std::vector<u8> log;
        files_read(file("log"), log);
        run.log.assign(log.begin(), log.end());
        files_read(file("ram.bin"), run.ram);
        files_read(file("vram.bin"), run.vram);
        if (run.ram.size() < 0x1000000 || run.vram.size() < 0x100000)
            throw std::runtime_error("the run left no memory picture:\n" + run.log);
        std::memcpy(&run.status, &run.ram[kStatusAddress & 0xFFFFFF], sizeof run.status);
        return run;
    }
    std::string file(const char* name) const { return (folder / name).string(); }
};

TEST_F(Mothlamp, FourPadsPlayAndEveryRunIsTheSame) {
    const std::vector<std::string> pads = {"60=start;66=;230=right", "40=cross;46=;230=left", "0=", "40=square;46="};
    const Playing run = play(420, pads);
    EXPECT_EQ(run.status.file_sum, u32(kPackSum));
    EXPECT_EQ(run.status.state, u32(kPlaying));
    EXPECT_EQ(run.status.pads, 0b1111u);
    EXPECT_EQ(run.status.players, 0b1011u) << "the third pad has pressed nothing";
    EXPECT_GT(run.status.x[0], 300 * 256);
    EXPECT_LT(run.status.x[1], 60 * 256);
    EXPECT_GT(run.colours(), 500u);
    const std::vector<int> loudness = run.loudness();
    ASSERT_EQ(loudness.size(), 7u);
    EXPECT_GT(loudness[0], 1000) << "the title's track";
    EXPECT_GT(loudness[6], 1000) << "the game's own tune";

    EXPECT_TRUE(run.ram == play(420, pads).ram);
}

// Every round ends at once and is won by the first player, who then rules the garden.
TEST_F(Mothlamp, ANightEndsWithMusicAndARecordOnTheCard) {
    std::string start;
    for (int frame = 60; frame < 900; frame += 70)
        start += std::to_string(frame) + "=start;" + std::to_string(frame + 5) + "=;";
    const std::string end_rounds = "180010=1;180011=0;", fifty_points = "18001c=50";
    static_assert(offsetof(GameStatus, frames_left) == 0x10 && offsetof(GameStatus, scores) == 0x1C);
    const Playing night = play(780, {start}, end_rounds + fifty_points);
    EXPECT_EQ(night.status.state, u32(kNightOver));
    EXPECT_EQ(night.status.round, 3u);
    EXPECT_EQ(night.status.crowns[0], 3u);
    EXPECT_EQ(night.status.save_result, u32(kSaved));
    const std::vector<int> loudness = night.loudness();
    ASSERT_EQ(loudness.size(), 13u);
    EXPECT_GT(loudness[12], 1000) << "nothing but the disc's XA music plays at dawn";

    EXPECT_EQ(play(60, {"0="}).status.record, 50u) << "read back from the card after a new start";
}

}  // namespace
