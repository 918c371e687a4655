// Whole games in rooms of the matchmaking server.
#include "tests/online_games/players.h"

namespace {

using Games = std::vector<std::unique_ptr<GameProcess>>;

// They meet in one room, and their host's launcher leads them into a battle, or their pads do. The last one is reached
// through the server alone.
Games play_at(const Server& server, int players, const std::map<std::string, std::string>& switches,
              std::string (*pads)(int player) = nullptr) {
    LauncherEnd launcher;
    Games games;
    const auto add = [&](GamePlayer player) {
        player.switches["VG_NET_START"] = std::to_string(players);
        if (pads) player.switches["VG_INPUT"] = pads(int(games.size()));
        for (const auto& [name, value] : switches) player.switches[name] = value;
        for (const std::string& option : {std::string("--server"), server.address()})
            player.arguments.push_back(option);
        games.push_back(std::make_unique<GameProcess>(player));
    };
    add(player_of(launcher, "P1", {"--room", std::to_string(free_port())}));
    const std::string code = room_of(*games[0]);
    if (!pads) {
        EXPECT_TRUE(launcher.hears([&] { return launcher.battles.complete(); }));
        launcher.send("battle 0 0 2 1");
        EXPECT_TRUE(launcher.hears([&] { return launcher.room.pick.chosen; }));
    }
    for (int i = 1; i < players; ++i) {
        GamePlayer guest{.name = "P" + std::to_string(i + 1),
                         .settings = "",
                         .arguments = {"--code", code},
                         .switches = {},
                         .files = {}};
        if (i == players - 1) guest.switches["VG_NET_RELAY"] = "1";
        add(guest);
    }
    return games;
}

// --- Three battles of six, and one in which the last player leaves ----------------------------------------------

constexpr u32 kMenus = 546, kBattleEnds[] = {1200, 2400, 3600, 5400}, kLeaves = 4640;

std::string series_pads(int player) {
    std::string pads;
    const auto press = [&](u32 frame, const std::string& button) {  // pads count from the menus on
        pads += std::to_string(frame - kMenus) + "=" + button + ";" + std::to_string(frame - kMenus + 4) + "=;";
    };
    if (player == 0) press(606, "right"), press(636, "cross"), press(696, "start");
    else press(666, "cross");
    constexpr const char* kButtons[] = {"up", "down", "left", "right", "square", "cross"};
    std::mt19937 random(u32(player) + 1);
    u32 frame = 880;
    for (const u32 end : kBattleEnds) {
        for (; frame < end; frame += 10) {
            if (player == 5 && frame >= kLeaves) {
                for (const char* button : {"start", "down", "down", "down", "cross", "down", "cross"})
                    press(frame += 20, button);
                return pads;
            }
            press(frame, kButtons[random() % 6]);
        }
        for (frame += 60; frame < end + 860; frame += 40)  // the host leads on, and the others get ready once
            if (player == 0 || frame == end + 700) press(frame, "cross");
    }
    return pads;
}

// All teams but one are out when a battle is to end.
std::string losers_of_series() {
    constexpr u32 kFirstHasLost = 0xBAC68, kTeamSize = 228, kWinners[] = {1, 3, 1, 2};
    std::ostringstream pokes;
    for (std::size_t battle = 0; battle < std::size(kBattleEnds); ++battle)
        for (u32 team = 0; team < 6; ++team)
            if (team != kWinners[battle])
                pokes << std::hex << kFirstHasLost + team * kTeamSize << std::dec << "=1@" << kBattleEnds[battle]
                      << ";";
    return pokes.str();
}

}  // namespace

TEST(OnlineGames, TheRefereePutsOutWhoHasDivergedAndWhoIsGone) {
    const Server server;
    const Games games = play_at(
        server, 4,
        {{"VG_NET_REF", "1"}, {"VG_NET_DESYNC", "960"}, {"VG_NET_POKE", "4B3B4=30@2400;4B3B5=0@2400"}});  // time's up
    ASSERT_TRUE(has_logged(*games[0], "netplay: player 2 is out from frame"));
    games[0]->end(SIGKILL);

    std::vector<const GameProcess*> last;
    for (std::size_t i = 1; i < games.size(); ++i) {
        ASSERT_TRUE(has_logged(*games[i], "netplay: session ended: "));
        if (games[i]->has_logged("ended: the host left: the battle was played to the end"))
            last.push_back(games[i].get());
        else EXPECT_TRUE(games[i]->has_logged("ended: this machine's game went out of step with the others (desync)"));
    }
    ASSERT_EQ(last.size(), 2u);
    expect_equal_memory(*last[0], *last[1], 2280);
}

TEST(OnlineGames, SixInABadNetworkPlayASeries) {
    if (!minutes_wanted()) GTEST_SKIP() << "without VG_NET_MINUTES";
    const Server server;
    const Games games =
        play_at(server, 6,
                {{"VG_NET_REF", "0"}, {"VG_NET_LOSS", "5"}, {"VG_NET_LAG", "80"}, {"VG_NET_POKE", losers_of_series()}},
                series_pads);
    for (u32 frame = 600; frame <= 6000; frame += 600) {
        for (const int i : {0, 1, 2, 4})
            ASSERT_TRUE(has_logged(*games[i], "netplay: frame " + std::to_string(frame) + " ram"))
                << "player " << i + 1;
        if (frame == 4800) games[3]->end(SIGKILL);
    }
    for (const int i : {1, 2, 4}) expect_equal_memory(*games[i], *games[0], 6000);
    EXPECT_TRUE(games[0]->has_logged(" left at frame ")) << "the goodbye came";
    EXPECT_TRUE(games[0]->has_logged(" lost its connection at frame "));
    EXPECT_TRUE(games[0]->has_logged("battle 3: PLAYER 2 WINS, SCORE  P1 0  P2 2  P3 0  P4 1  P5 0  P6 0"));
    EXPECT_TRUE(games[0]->has_logged("series: a player left, the score starts again"));
}

TEST(OnlineGames, AServerThatDiesTakesWithItWhatNeedsIt) {
    if (!minutes_wanted()) GTEST_SKIP() << "without VG_NET_MINUTES";
    Server server;
    const Games games = play_at(server, 3, {{"VG_NET_REF", "0"}});
    const LauncherEnd launcher;
    const GameProcess waits(
        player_of(launcher, "Waits", {"--room", std::to_string(free_port()), "--server", server.address()}));
    ASSERT_FALSE(room_of(waits).empty());
    ASSERT_TRUE(has_logged(*games[2], "netplay: frame 960 ram"));
    server.die();
    EXPECT_TRUE(has_logged(*games[2], "netplay: session ended: connection to the host lost"));
    server.start();
    EXPECT_TRUE(has_logged(waits, "netplay: The matchmaking server lost track of you"));
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(has_logged(*games[i], "netplay: frame 1800 ram"));
    expect_equal_memory(*games[0], *games[1], 1800);
}
