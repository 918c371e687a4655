// Whole games in rooms of the matchmaking server.
#include "tests/online_games/players.h"

namespace {

using Games = std::vector<std::unique_ptr<GameProcess>>;

// They meet in one room, and their host's launcher leads them into a battle. The last one is reached through the server
// alone.
Games play_at(const Server& server, int players, const std::map<std::string, std::string>& switches) {
    LauncherEnd launcher;
    Games games;
    const auto add = [&](GamePlayer player) {
        player.switches["VG_NET_START"] = std::to_string(players);
        for (const auto& [name, value] : switches) player.switches[name] = value;
        for (const std::string& option : {std::string("--server"), server.address()})
            player.arguments.push_back(option);
        games.push_back(std::make_unique<GameProcess>(player));
    };
    add(player_of(launcher, "P1", {"--room", std::to_string(free_port())}));
    const std::string code = room_of(*games[0]);
    EXPECT_TRUE(launcher.hears([&] { return launcher.battles.complete(); }));
    launcher.send("battle 0 0 2 1");
    EXPECT_TRUE(launcher.hears([&] { return launcher.room.pick.chosen; }));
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

TEST(OnlineGames, SixInABadNetworkPlayOnWithoutOne) {
    if (!minutes_wanted()) GTEST_SKIP() << "without VG_NET_MINUTES";
    const Server server;
    const Games games = play_at(server, 6, {{"VG_NET_REF", "0"}, {"VG_NET_LOSS", "5"}, {"VG_NET_LAG", "80"}});
    ASSERT_TRUE(has_logged(*games[0], "netplay: frame 960 ram"));
    games[3]->end(SIGKILL);
    for (const int i : {0, 1, 2, 4, 5}) {
        EXPECT_TRUE(has_logged(*games[i], "netplay: frame 1800 ram"));
        expect_equal_memory(*games[i], *games[0], 1800);
    }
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
