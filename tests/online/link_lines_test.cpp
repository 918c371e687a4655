#include "online/link_lines.h"

#include <gtest/gtest.h>

static std::string_view body(const std::string& line, std::string_view word) {
    EXPECT_TRUE(line.starts_with(word)) << line;
    return std::string_view(line).substr(word.size());
}

TEST(LinkLines, RoomReadsBackAsItWasTold) {
    LauncherRoomStatus told;
    told.stage = RoomStage::waiting;
    told.host = told.start = told.between = true;
    told.players = 3, told.count = 2, told.me = 1, told.slots = 4, told.percent = 55;
    told.pick = {true, 2, 47, 1, 24};
    told.slot = {SlotState::ready, SlotState::in, SlotState::joining};
    told.ping = {-1, 23, 140, -1, -1, -1};
    told.code = "KQ7RM";
    told.names = {"Ab", "", "Long John O'Pegwick"};
    told.key = "5eed";
    told.error = "No luck:\nerror=5 of 7";

    const std::string line = link_room_line(told);
    EXPECT_NE(line.find(" names=4162,,"), line.npos) << line;
    EXPECT_NE(line.find(" key=5eed error="), line.npos) << line;
    const LauncherRoomStatus read = link_read_room_line(body(line, kRoomWord));
    EXPECT_TRUE(read.valid && read.host && read.start && read.between);
    EXPECT_FALSE(read.quick || read.playing || read.battle || read.solo);
    EXPECT_EQ(read.stage, told.stage);
    EXPECT_EQ(std::tuple(read.players, read.count, read.me, read.slots, read.percent), std::tuple(3, 2, 1, 4, 55));
    EXPECT_EQ(read.pick, told.pick);
    EXPECT_EQ(read.slot, told.slot);
    EXPECT_EQ(read.ping, told.ping);
    EXPECT_EQ(read.code, "KQ7RM");
    EXPECT_EQ(read.key, "5eed");
    EXPECT_EQ(read.names[0], "Ab");
    EXPECT_EQ(read.names[2], "Long John O'Peg");  // as long as names may be
    EXPECT_EQ(read.error, "No luck: error=5 of 7");
}

TEST(LinkLines, DamagedRoomLineKeepsDefaults) {
    const LauncherRoomStatus read =
        link_read_room_line("stage=x code=- slot=3,2 ping=,9 names=41zz0142,4 odd new=1 error=");
    EXPECT_TRUE(read.valid);
    EXPECT_EQ(read.stage, RoomStage::none);
    EXPECT_EQ(read.slots, 6);
    EXPECT_EQ(read.slot[2], SlotState::empty);
    EXPECT_EQ(read.ping[2], -1);
    EXPECT_EQ(read.code + read.error, "");
    EXPECT_EQ(read.names[0], "AB");
    EXPECT_EQ(read.names[1], "");
}

TEST(LinkLines, BattleDataReadsBackAsItWasTold) {
    GameBattleData told;
    told.maps.resize(49);
    told.maps[0] = {{1, 2}, {1, 4}};
    told.maps[48] = {{3, 4}};
    told.limits = {"No limit", "5 min", "10 min", "", "20 min"};
    told.toys.assign(kToyNames, "All toys");
    told.packs = {{48, "A/B C", "mill-1"}};

    GameBattleData read;
    link_read_maps(body(link_maps_line(told), kMapsWord), read);
    EXPECT_FALSE(read.complete());
    link_read_text(body(link_text_line(told), kTextWord), read);
    link_read_packs(body(link_packs_line(told), kPacksWord), read);
    EXPECT_TRUE(read.complete());
    EXPECT_EQ(read.maps, told.maps);
    EXPECT_EQ(read.limits, told.limits);
    EXPECT_EQ(read.packs, (std::vector<PackEntry>{{48, "A B C", "mill-1"}}));

    link_read_packs("48=A/B/lvl|49=none|rubbish", read);
    EXPECT_EQ(read.packs, (std::vector<PackEntry>{{48, "A/B", "lvl"}, {49, "none", ""}}));
    link_read_maps("64:1/2;-1:1/2;3;2:1/2,x,4/4", read);
    EXPECT_EQ(read.maps, (std::vector<std::vector<MapBattle>>{{}, {}, {{1, 2}, {4, 4}}}));
    link_read_text("limits=a|b|c|d|e|f", read);
    EXPECT_FALSE(read.complete());
}

TEST(LinkLines, ChatIsPrintableAndComesFromSomebody) {
    const ChatLine line = link_read_chat(body(link_chat_line({5, true, "Go!"}), kChatWord));
    EXPECT_EQ(line.player, 5);
    EXPECT_TRUE(line.quick);
    EXPECT_EQ(line.text, "Go!");
    EXPECT_EQ(link_read_chat("1 0 41071b42").text, "AB");
    EXPECT_EQ(link_read_chat("1 0 " + std::string(200, '4')).text.size(), kChatLength);
    for (const char* bad : {"6 0 41", "-1 0 41", "1 0", "1", ""}) EXPECT_EQ(link_read_chat(bad).text, "") << bad;
}

TEST(LinkLines, MapsHoldBattlesForSoManyPlayers) {
    const std::vector<MapBattle> two_and_four = {{1, 2}, {1, 4}, {3, 3}};
    struct {
        int map, type, players;
        bool fits;
    } const cases[] = {
        {5, 0, 3, true},   // four places do for three
        {5, 0, 6, true},   // six players share four places
        {5, 2, 4, false},  // only three places
        {5, 1, 2, false},  // no such battle there
        {42, 0, 3, false}, {42, 0, 4, true}, {42, 0, 6, true}, {0, 0, 6, true}, {0, 0, 7, true}, {5, 4, 2, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(battle_fits_entries(c.map, c.type, c.players, two_and_four), c.fits)
            << c.map << " " << c.type << " " << c.players;
    EXPECT_TRUE(battle_fits_entries(0, 0, 6, std::vector<MapBattle>{{1, 2}}));
}
