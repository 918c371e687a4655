#include "online/server_link.h"

#include "online/server_packets.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

constexpr UdpAddress kServer{0x0A000064, 7847}, kLocal{0xC0A80005, 7845}, kPublic{0x05060708, 0x1234};
constexpr u64 kNonce = 0x1122334455667789, kToken = 0xA1A2A3A4A5A6A7A8;
constexpr u32 kRoom = 0xB1B2B3B4;
constexpr RoomKey kKey{1, 2, 3, 4, 5};

ServerWriter answer(u8 kind, u64 nonce = kNonce) { return ServerWriter(kind).add(nonce).add(kToken); }

std::vector<u8> assignment(u32 room = kRoom, const char* code = "AB1 O") {
    return answer(kRoomAssignment).add(room).add(u8(2)).code(code).add(kKey).add(RoomKey()).take();
}
std::vector<u8> roster(u16 number, u8 state = 1, u32 room = kRoom) {
    ServerWriter packet = answer(kRoomRoster);
    packet.add(room).add(number).add(state).add(std::array<u8, 6>());
    for (int i = 0; i < kMostPlayers; i++) packet.add(u8(i == 1)).add(UdpAddress{kPublic.host, number}).add(kLocal);
    return packet.take();
}
std::vector<u8> relayed(int from, int to, u32 room = kRoom, const RoomKey& key = kKey) {
    ServerWriter packet(kRoomRelay);
    packet.add(room).add(u8(from)).add(u8(to)).add(u32(0)).add(u64(0)).add(std::array<u8, 6>{2, 3, 4, 5, 6, 7});
    return server_tagged(packet.take(), kRelayTagAt, key);
}

struct ServerLinkTest : testing::Test {
    ServerLink link{kServer, kNonce, kLocal};
    s64 now = 1000;

    bool hears(std::vector<u8> packet) { return link.take(packet).has_value(); }
    std::string due(bool announce = true) {  // the kinds
        std::string kinds;
        for (const std::vector<u8>& packet : link.due(now, announce)) kinds += std::to_string(packet[5]) + " ";
        return kinds;
    }
};

TEST(SipHash, IsThePublishedOne) {
    std::array<u8, 16> key;
    std::iota(key.begin(), key.end(), u8(0));
    std::array<u8, 15> message;
    std::iota(message.begin(), message.end(), u8(0));
    const auto hash = [&](std::size_t size) { return siphash24(key, std::span(message).first(size)); };
    EXPECT_EQ(hash(0), 0x726FDB47DD0E0E31u);
    EXPECT_EQ(hash(1), 0x74F839C593DC67FDu);
    EXPECT_EQ(hash(8), 0x93F5F5799A932462u);
    EXPECT_EQ(hash(15), 0xA129CA6149BE45E5u);
}

TEST_F(ServerLinkTest, AsksForARoomWithTheServersToken) {
    const GameIds ids{0xC1C2C3C4C5C6C7C8, 0xD1D2D3D4D5D6D7D8};
    hears(answer(kServerAcknowledgement).take());
    const std::vector<u8> request = link.ask_for_room(RoomWish::join, ids, "ABC");
    const u8 expected[] = {'V',  'G',  'M',  'S',  3,    4,    0x89, 0x77, 0x66, 0x55, 0x44, 0x33, 0x22,
                           0x11, 0xA8, 0xA7, 0xA6, 0xA5, 0xA4, 0xA3, 0xA2, 0xA1, 3,    'A',  'B',  'C',
                           0,    0,    0xC8, 0xC7, 0xC6, 0xC5, 0xC4, 0xC3, 0xC2, 0xC1, 0xD8, 0xD7, 0xD6,
                           0xD5, 0xD4, 0xD3, 0xD2, 0xD1, 192,  168,  0,    5,    0x1E, 0xA5};
    EXPECT_TRUE(std::ranges::equal(request, expected));
    EXPECT_EQ(link.ask_for_room(RoomWish::quick_match, ids, "ABC")[23], 0) << "only who joins has a code";
}

TEST_F(ServerLinkTest, BelievesOnlyAnswersOfItsOwnRoom) {
    EXPECT_EQ(due(), "");
    hears(roster(1));
    EXPECT_FALSE(link.member());
    hears(assignment());
    ASSERT_TRUE(link.member());
    EXPECT_EQ(link.member()->index, 2);
    EXPECT_EQ(link.member()->code, "AB???");
    hears(assignment(7, "ABCDE"));
    EXPECT_EQ(link.member()->room, kRoom);

    const auto newest = [&] { return link.member()->members[1] ? link.member()->members[1]->address.port : 0; };
    hears(roster(0xFFFF));
    EXPECT_EQ(link.member()->members[1]->local, kLocal);
    EXPECT_FALSE(link.member()->members[0]);
    hears(roster(1));
    EXPECT_EQ(newest(), 1);
    hears(roster(0xFFFF));
    hears(roster(2, 1, 7));
    std::vector<u8> longer = roster(3), older = roster(4), foreign = roster(5);
    longer.push_back(0), older[4] = 2, foreign[6] ^= 2;
    for (const std::vector<u8>& packet : {longer, older, foreign, std::vector<u8>{'V', 'G', 'M', 'S', 3, 8}})
        hears(packet);
    EXPECT_EQ(newest(), 1);

    std::vector<u8> crowd = roster(6);
    crowd[35 + 13 + 1] = 239;  // member 1 is a group of machines
    hears(crowd);
    EXPECT_EQ(link.member()->members[1]->address, UdpAddress());
}

TEST_F(ServerLinkTest, RelaysWhatHasTheRoomsTag) {
    EXPECT_TRUE(link.wrap(0, std::vector<u8>(5)).empty());
    EXPECT_FALSE(hears(relayed(0, 2)));
    hears(assignment());
    std::vector<u8> packet = relayed(0, 2);
    const auto payload = link.take(packet);
    ASSERT_TRUE(payload);
    EXPECT_EQ(payload->from, relay_address(0));
    EXPECT_EQ((std::vector<u8>{payload->bytes.begin(), payload->bytes.end()}), (std::vector<u8>{2, 3, 4, 5, 6, 7}));
    packet = relayed(kReferee, 2);
    EXPECT_EQ(link.take(packet)->from, relay_address(kReferee));

    std::vector<u8> changed = relayed(0, 2);
    changed.back() ^= 1;
    for (const std::vector<u8>& bad :
         {changed, relayed(0, 1), relayed(2, 2), relayed(6, 2), relayed(0, 2, 7), relayed(0, 2, kRoom, RoomKey{9})})
        EXPECT_FALSE(hears(bad));

    EXPECT_EQ(link.wrap(0, std::vector<u8>(1200)).size(), 1224u);
    EXPECT_TRUE(link.wrap(0, std::vector<u8>(1201)).empty());
    EXPECT_TRUE(link.wrap(-1, std::vector<u8>(5)).empty());
    const std::vector<u8> sent = link.wrap(kReferee, std::vector<u8>(5));
    EXPECT_EQ(sent[11], 254);
    EXPECT_EQ(sent[12], 1) << "the second one";
    EXPECT_TRUE(server_tag_is_right(sent, kRelayTagAt, kKey));
}

TEST_F(ServerLinkTest, KeepsTheServerInformed) {
    hears(assignment());
    EXPECT_EQ(due(), "7 11 ");
    EXPECT_EQ(due(), "");
    now += 500;
    EXPECT_EQ(due(), "11 ");
    hears(answer(kRoomPong).add(kRoom).add(u8(0)).take());
    EXPECT_TRUE(link.member()->relays);
    now += 500;
    EXPECT_EQ(due(), "7 ");
    link.announce_start(now);
    EXPECT_EQ(due(), "9 ");
    hears(answer(kServerAcknowledgement).take());
    EXPECT_EQ(due(), "7 11 9 ");
    now += 500;
    EXPECT_EQ(due(false), "9 ");
    hears(roster(1, 2));
    now += 500;
    EXPECT_EQ(due(false), "") << "the server knows that the game has started";
    link.announce_start(now);
    now += 10000;
    EXPECT_EQ(due(false), "") << "nor is it told for ever";

    now += 15000;
    EXPECT_EQ(due(false), "");
    link.keep_relaying();
    EXPECT_EQ(due(false), "11 ");
    EXPECT_EQ(link.leave()[5], 10);
    EXPECT_TRUE(server_tag_is_right(link.leave(), 27, kKey));
}

TEST_F(ServerLinkTest, TellsWhatTheServerRefuses) {
    const auto error = [&](u8 code) { hears(ServerWriter(kRoomError).add(kNonce).add(code).take()); };
    error(3);
    EXPECT_EQ(link.take_error(), "That room is full.");
    for (const u8 code : {0, 10, 11, 200}) {
        error(code);
        EXPECT_EQ(link.take_error(), "") << int(code);
    }
    error(12);
    error(8);
    EXPECT_TRUE(link.take_error().ends_with("Make a new room."));
}

}  // namespace
