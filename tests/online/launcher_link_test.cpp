#include "console/images.h"
#include "console/ram.h"
#include "host/hooks.h"
#include "host/pads.h"
#include "online/battle_data.h"
#include "online/launcher_link.h"
#include "online/online.h"
#include "online/udp.h"

#include <gtest/gtest.h>

namespace {

// The launcher's end. Datagrams on one machine are there at once.
struct LauncherLink : testing::Test {
    UdpSocket launcher;
    UdpAddress game;

    void start(std::vector<std::string> options) {
        ASSERT_TRUE(launcher.open({kLoopback, 0}));
        options.insert(options.end(), {"--control", std::to_string(launcher.port()), "--control-key", "word"});
        link_init_from_options(options);
        EXPECT_EQ(lines().size(), 1u) << "it speaks first";
    }
    std::vector<std::string> lines() {
        link_poll();
        std::vector<std::string> lines;
        char buffer[4096];
        while (const auto size = launcher.receive({reinterpret_cast<u8*>(buffer), sizeof buffer}, game))
            lines.emplace_back(buffer, *size);
        return lines;
    }
    LauncherRoomStatus room_after(const std::string& command) {
        launcher.send(game, command);
        const std::vector<std::string> told = lines();
        return told.empty() ? LauncherRoomStatus() : link_read_room_line(told.back().substr(kRoomWord.size()));
    }
    ~LauncherLink() override {
        net_set_battle(kNoBattle);
        link_init_from_options({});
        std::memset(memory.ram, 0, sizeof memory.ram);
    }
};

void load(ImageId image) {
    for (const auto& [address, word] : code_images[image].signature) *Ptr<Ram<u32>>{address} = word;
}

}  // namespace

TEST_F(LauncherLink, OnlyAPortOpensIt) {
    for (const std::vector<std::string>& options :
         {std::vector<std::string>{"--control"}, {"--control", "0"}, {"--control", "70000", "--background"}}) {
        link_init_from_options(options);
        link_poll();
        link_send_bye("nobody hears it");
        EXPECT_EQ(link_is_background(), options.size() == 3);
    }
}

TEST_F(LauncherLink, ABattleIsChosenWholeOrNotAtAll) {
    start({});
    const BattleChoice last{true, 3, 63, 4, 24};
    for (const auto& [command, battle] : std::initializer_list<std::pair<std::string, BattleChoice>>{
             {"battle 3 63 4 24", last},
             {"battle 4 0 0 0", last},
             {"battle 0 64 0 0", last},
             {"battle 0 0 -1 0", last},
             {"battle 0 0 0", last},
             {"battle", last},
             {"battle off\n", last},
             {std::string("battle off\0 and on", 18), kNoBattle},
             {"battle 1 2 3 4" + std::string(241, ' '), {true, 1, 2, 3, 4}},
             {"battle 0 0 0 0" + std::string(242, ' '), {true, 1, 2, 3, 4}}}) {
        room_after(command);
        EXPECT_EQ(net_get_battle(), battle) << command;
    }
    UdpSocket stranger;
    stranger.open();
    stranger.send(game, "battle off");
    lines();
    EXPECT_TRUE(net_get_battle().chosen) << "only the launcher is obeyed";
}

TEST_F(LauncherLink, TheSoloBattleBeginsOnceAndTheWindowShows) {
    start({"--solo", "--background"});
    const LauncherRoomStatus asked = room_after("start");
    EXPECT_EQ(asked.key, "word");
    EXPECT_TRUE(asked.solo && asked.stage == RoomStage::starting && !asked.start && !asked.playing);
    EXPECT_TRUE(link_is_background());

    load(kGame);
    EXPECT_TRUE(room_after("start").playing);
    EXPECT_TRUE(link_solo_battle_running() && !link_is_background());
}

TEST_F(LauncherLink, TheGamesBattlesAreToldFromItsMenus) {
    constexpr u32 kTable = 0x80200000, kMaps = 2, kTexts = 0x80210000, kText = 0x80220000;
    const u16 table[] = {0, kMaps, 2, 3, 1, 5, 4 | 1 << 8, 0, 2 | 4 << 8, 0, 3 | 2 << 8, 0};
    std::memcpy(memory.at(kTable), table, sizeof table);
    std::memcpy(memory.at(kText), "No |\n time\x99", 12);
    for (u32 i = 160; i < 190; ++i) Ptr<Ram<u32>>{kTexts}[i] = kText;
    *Ptr<Ram<u32>>{0x80046B14} = kTexts;
    *Ptr<Ram<u32>>{0x800CDBB4} = kTable;
    const BattleChoice for_two{true, 1, 0, 0, 0}, for_three{true, 3, 1, 0, 0};
    EXPECT_EQ(battle_player_counts(for_two), 0xFF) << "without the menus nobody knows";
    start({});

    load(kMnu);
    const std::vector<std::string> told = lines();
    ASSERT_GE(told.size(), 3u);
    EXPECT_EQ(told[0], "VGMAPS 1 0:1/4,4/2;1:2/3;");
    EXPECT_EQ(told[1].substr(0, 34), "VGTEXT 1 limits=No___time|No___tim");
    EXPECT_EQ(told[2], "VGPACKS 1 ");
    EXPECT_EQ(battle_player_counts(for_two), 0b110);
    EXPECT_EQ(battle_player_counts(for_three), 0b1110);
    EXPECT_EQ(battle_player_counts(kNoBattle), 0xFF);
}
