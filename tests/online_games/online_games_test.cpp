// Whole games: every player's machine is a process, and they must hold the same memory to the end.
#include "game_disc/disc.h"
#include "game_disc/files/numbers.h"
#include "host/settings.h"
#include "tests/levels/package_builder.h"
#include "tests/online/gateway.h"
#include "tests/online_games/players.h"

TEST(OnlineGames, TwoByAddressPlayTheSameBattle) {
    constexpr int kFrames = 1200;
    const std::string port = std::to_string(free_port());
    const Gateway gateway({.upnp = true});
    GamePlayer ada = player(0, "Ada", kFrames, {"--host", port});
    ada.switches["VG_GATEWAY"] = gateway.address();
    ada.switches["VG_NET_DUMP"] = "1200";
    ada.settings = "hud_style = modern\n";
    const std::string save = "cards/SLUS-09931/BASLUS-09931OTHER", saved = "SC" + std::string(8190, 'x');
    ada.files[save] = saved;
    GamePlayer bo = player(1, "Bo", 700, {"--join", "127.0.0.1:" + port});
    bo.switches["VG_FRAMES"] = std::to_string(kFrames);
    bo.switches["VG_INPUT"] += ";700=start;704=;720=down;724=;740=left;744=;1000=start;1004=";  // in Bo's menu alone
    bo.settings =
        "cpu_cycles_per_instruction = 1.5\naspect = 4:3\nwidescreen_hack = false\nanalog_stick = false\n"
        "fast_loading = false\nlanguage = italian\nvolume = 30\n";
    GameProcess host(ada), guest(bo);
    EXPECT_EQ(host.wait(), 0);
    EXPECT_EQ(guest.wait(), 0);
    expect_equal_memory(host, guest, kFrames);
    EXPECT_TRUE(host.has_logged("netplay: public address 198.18.3.4:" + port + "\n"));

    constexpr std::size_t kBattleState = 0xBDF8C, kPlayed = 1, kLevel = 0x4B39A;
    const std::string memory = host.text("ram_1200.bin");
    ASSERT_GT(memory.size(), kBattleState);
    EXPECT_EQ(memory[kBattleState], kPlayed) << "they are in a battle";
    EXPECT_EQ(memory[kLevel], kTeaForSix) << "Ada has chosen it";
    EXPECT_EQ(host.text(save), saved);
    EXPECT_EQ(guest.text(save), "") << "the host's card was played with, and not kept";

    settings_load(guest.file("settings.ini"));
    EXPECT_EQ(own_console_settings(), (ConsoleSettings{1.5, false, false, false})) << "the host's were not saved";
    EXPECT_EQ(settings.effects_volume, 90);
}

TEST(OnlineGames, TwoPlayForMinutes) {
    constexpr int kFramesAMinute = 3600;
    const int frames = minutes_wanted() * kFramesAMinute;
    if (!frames) GTEST_SKIP() << "without VG_NET_MINUTES";
    const std::string port = std::to_string(free_port());
    GamePlayer players[] = {player(0, "Ada", frames, {"--host", port}),
                            player(1, "Bo", frames, {"--join", "127.0.0.1:" + port})};
    for (GamePlayer& each : players) {  // with the others they would leave the party between two battles
        std::string& pads = each.switches["VG_INPUT"];
        pads = std::regex_replace(pads, std::regex("circle|triangle"), "cross");
    }
    GameProcess host(players[0]), guest(players[1]);
    EXPECT_EQ(host.wait(), 0);
    EXPECT_EQ(guest.wait(), 0);
    expect_equal_memory(host, guest, u32(frames));
}

TEST(OnlineGames, APartyPlaysOnWhenSomebodyLeavesInTheSetUp) {
    constexpr int kFrames = 700;
    const std::string port = std::to_string(free_port());
    std::vector<GamePlayer> players;
    for (int i = 0; i < 3; ++i)
        players.push_back(player(i, "P" + std::to_string(i + 1), kFrames,
                                 {i == 0 ? "--host" : "--join", (i == 0 ? "" : "127.0.0.1:") + port}));
    for (GamePlayer& each : players) each.switches["VG_NET_START"] = "3";
    players[2].switches["VG_INPUT"] = "110=triangle;114=;120=down;124=;130=cross;134=";  // asked, and sure
    players[2].switches["VG_FRAMES"] = "150";                                            // of his own main menu
    GameProcess host(players[0]), guest(players[1]), leaves(players[2]);
    for (GameProcess* game : {&host, &guest, &leaves}) EXPECT_EQ(game->wait(), 0);
    EXPECT_TRUE(leaves.has_logged("pause menu: leaving the party"));
    EXPECT_TRUE(host.has_logged("party: starts (3 players)"));
    expect_equal_memory(host, guest, kFrames);
}

TEST(OnlineGames, TwoFindEachOtherThroughTheServer) {
    const Server server;
    const std::string port = std::to_string(free_port());
    for (const bool quick : {false, true}) {
        const int frames = quick ? 1200 : 600;  // the server decides the inputs of the second game
        GamePlayer ada = player(0, "Ada", frames, {quick ? "--quick" : "--room", port, "--server", server.address()});
        ada.switches["VG_NET_REF"] = quick ? "1" : "0";
        GameProcess host(ada);
        const std::string code = room_of(host);
        ASSERT_FALSE(code.empty());

        GamePlayer bo = player(1, "Bo", frames, {"--server", server.address(), "--quick"});
        if (!quick) {
            bo.arguments = {"--server", server.address(), "--code", code};
            bo.switches["VG_NET_RELAY"] = "1";
        }
        GameProcess guest(bo);
        EXPECT_EQ(host.wait(), 0);
        EXPECT_EQ(guest.wait(), 0);
        EXPECT_EQ(guest.has_logged("the host answers at the server's relay"), !quick);
        EXPECT_EQ(guest.has_logged("netplay: referee: decided frame 600"), quick);
        expect_equal_memory(host, guest, u32(frames));
    }
}

// Opens a page of the online menu, and then presses CROSS again and again: it creates, joins, starts.
GamePlayer player_in_menu(const std::string& name, int page, const Server& server) {
    std::string script = "500=right;504=;520=cross;524=";
    int frame = 540;
    const auto press = [&](const std::string& button) {
        script += ";" + std::to_string(frame) + "=" + button + ";" + std::to_string(frame + 4) + "=";
        frame += 20;
    };
    while (page-- > 0) press("down");
    while (frame < 20'000) press("cross");
    return {.name = name,
            .settings = "match_server = " + server.address() + "\nonline_port = " + std::to_string(free_port()) + "\n",
            .arguments = {},
            .switches = {{"VG_INPUT", script}, {"VG_NET_MENU", "1"}, {"VG_NET_START", "0"}, {"VG_TURBO", "500"}},
            .files = {}};
}

TEST(OnlineGames, LaunchersLeadThroughTheRoomAndBack) {
    const std::string port = std::to_string(free_port());
    LauncherEnd ada, bo;
    GamePlayer first = player_of(ada, "Ada", {"--host", port, "--exit-after-session"}),
               second = player_of(bo, "Bo", {"--join", "127.0.0.1:" + port, "--exit-after-session"});
    for (GamePlayer* each : {&first, &second})
        each->switches["VG_NET_POKE"] = "4B3B4=30@1000;4B3B5=0@1000";  // time's up
    for (int frame = 700; frame < 1500; frame += 50)
        first.switches["VG_INPUT"] += std::to_string(frame) + "=cross;" + std::to_string(frame + 4) + "=;";
    GameProcess host(first);
    ASSERT_TRUE(ada.hears([&] { return ada.room.stage == RoomStage::waiting; }));
    GameProcess guest(second);
    ASSERT_TRUE(ada.hears([&] { return ada.room.start && ada.battles.complete(); }));
    EXPECT_EQ(ada.room.names[1], "Bo");
    ada.send("chat Hello, Bo!");
    EXPECT_TRUE(bo.hears([&] { return bo.chat == "Hello, Bo!"; }));

    for (int times = 0; times < 2; ++times) ada.send("battle 0 0 2 1");
    EXPECT_TRUE(bo.hears([&] { return bo.room.pick == BattleChoice{true, 0, 0, 2, 1}; }));
    ada.send("start");
    ASSERT_TRUE(ada.hears([&] { return ada.room.playing; }));
    ASSERT_TRUE(bo.hears([&] { return bo.room.playing; }));
    EXPECT_EQ(bo.room.players, 2);
    EXPECT_EQ(bo.room.me, 1);

    const std::string log = host.text("log"), told = "launcher: battle 0 0 2 1\n";
    EXPECT_EQ(log.find(told), log.rfind(told)) << "what the launcher repeats is told once";

    ASSERT_TRUE(ada.hears([&] { return ada.room.between; })) << "the battle is over";
    EXPECT_EQ(ada.room.names[1], "Bo");
    ada.send("battle 2 0 1 3");
    ada.send("next");
    ASSERT_TRUE(ada.hears([&] { return ada.room.battle; }));
    EXPECT_TRUE(guest.has_logged("party: the host's battle (type 2, map 0, limit 1, toys 3)"));

    bo.send("leave");
    EXPECT_EQ(guest.wait(), 0);
    EXPECT_TRUE(ada.hears([&] { return !ada.bye.empty(); }));
    EXPECT_EQ(ada.bye, "player 2 left");
    EXPECT_EQ(host.wait(), 0);
}

TEST(OnlineGames, AHostsCustomLevelTravelsToItsGuest) {
    constexpr u32 kBase = 0, kFirstLevel = 213;
    const std::vector<u8> package = make_zip({{"manifest.json", bytes_of(R"({"format": 2, "id": "lawn", "base": 0})")},
                                              {"level.bind", battle_files().at(kFirstLevel + kBase)}});
    const std::string port = std::to_string(free_port());
    LauncherEnd ada, bo;
    GamePlayer first = player_of(ada, "Ada", {"--host", port});
    first.files["maps/lawn.vgmap"] = {package.begin(), package.end()};
    GameProcess host(first);
    ASSERT_TRUE(ada.hears([&] { return ada.battles.complete() && !ada.battles.packs.empty(); }));
    ada.send("battle 0 " + std::to_string(ada.battles.packs[0].map) + " 2 1");
    GameProcess guest(player_of(bo, "Bo", {"--join", "127.0.0.1:" + port}));
    ASSERT_TRUE(ada.hears([&] { return ada.room.start; }));
    ada.send("start");
    ASSERT_TRUE(bo.hears([&] { return bo.room.battle; }));
    EXPECT_TRUE(has_logged(guest, "netplay: frame 960 ram"));
    EXPECT_TRUE(guest.has_logged("netplay: the host's custom level is here"));
    expect_equal_memory(host, guest, 840);
}

TEST(OnlineGames, ASoloRoomLeadsIntoItsBattle) {
    LauncherEnd launcher;
    GameProcess game(player_of(launcher, "Ada", {"--solo"}));
    ASSERT_TRUE(launcher.hears([&] { return launcher.room.solo && launcher.battles.complete(); }));
    launcher.send("cpus 1");
    launcher.send("battle 2 0 4 3");  // of a kind whose map has a page, which nobody sees
    launcher.send("start");
    ASSERT_TRUE(launcher.hears([&] { return launcher.room.playing; }));
    launcher.send("leave");
    EXPECT_EQ(game.wait(), 0);
}

TEST(OnlineGames, TheOnlineMenuLeadsThereAndIsBackAfterwards) {
    constexpr int kRoomList = 1, kCreateRoom = 2;
    const Server server;
    GamePlayer ada = player_in_menu("Ada", kCreateRoom, server);
    ada.switches["VG_NET_END"] = "700";
    GameProcess host(ada), guest(player_in_menu("Bo", kRoomList, server));
    for (const GameProcess* game : {&host, &guest})
        EXPECT_TRUE(has_logged(*game, "online menu: opened after the restart"));
    expect_equal_memory(host, guest, 600);
}
