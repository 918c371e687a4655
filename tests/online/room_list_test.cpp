#include "online/room_list.h"

#include "online/udp.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <thread>

constexpr u64 kNonce = 0x1122334455667789;
constexpr GameIds kIds{0xB0B1B2B3B4B5B6B7, 0xD0D1D2D3D4D5D6D7};

using Packet = std::vector<u8>;

static Packet reply(u8 kind, std::size_t size, u64 nonce = kNonce) {
    Packet packet(size);
    std::memcpy(packet.data(), "VGMS\3", 5);
    packet[5] = kind;
    std::memcpy(&packet[6], &nonce, sizeof nonce);
    return packet;
}

static Packet rooms_reply(int announced, std::initializer_list<const char*> codes, u64 nonce = kNonce) {
    Packet packet = reply(15, 97, nonce);
    packet[14] = 0xC5;  // the cursor
    packet[22] = 0x02, packet[23] = 0x01;
    packet[24] = u8(announced);
    std::size_t at = 25;
    for (const char* code : codes) {
        std::memcpy(&packet[at], code, 5);
        packet[at + 5] = 4;
        at += 6;
    }
    return packet;
}

TEST(RoomList, RequestIsWhatTheServerReads) {
    RoomListTalk talk(kIds, kNonce, 0);
    const std::span<const u8> request = talk.request(0);
    ASSERT_EQ(request.size(), 38u);
    EXPECT_EQ(std::memcmp(request.data(), "VGMS\3\x0E", 6), 0);
    EXPECT_EQ(std::memcmp(&request[6], &kNonce, 8), 0);
    EXPECT_EQ(request[14], 0);
    EXPECT_EQ(std::memcmp(&request[22], &kIds, 16), 0);

    RoomList list;
    talk.take(rooms_reply(0, {}), list);
    EXPECT_EQ(talk.request(0)[14], 0xC5) << "the server gets its last cursor back";
}

TEST(RoomList, AsksEveryTwoSecondsAndAtOnceAfterAnAcknowledgement) {
    u32 now = 0xFFFFFF00;  // the clock starts again soon
    RoomListTalk talk(kIds, kNonce, now);
    RoomList list;
    list.state = RoomList::asking;
    EXPECT_TRUE(talk.request_is_due(now));
    talk.request(now);
    EXPECT_FALSE(talk.request_is_due(now + 1999));
    EXPECT_TRUE(talk.request_is_due(now + 2000));
    EXPECT_FALSE(talk.take(reply(3, 22), list));
    EXPECT_TRUE(talk.request_is_due(now + 1));

    EXPECT_FALSE(talk.grow_silent(now + 4999, list));
    EXPECT_TRUE(talk.grow_silent(now + 5000, list)) << "an acknowledgement is no list";
    EXPECT_EQ(list.state, RoomList::silent);
    EXPECT_FALSE(talk.grow_silent(now + 5001, list));
    EXPECT_TRUE(talk.take(rooms_reply(0, {}), list)) << "a late list is welcome";
    EXPECT_EQ(list.state, RoomList::received);
    EXPECT_FALSE(talk.grow_silent(now + 9000, list));
}

TEST(RoomList, ReadsRoomsAndWhoWaitsElsewhere) {
    RoomListTalk talk(kIds, kNonce, 0);
    RoomList list;
    Packet elsewhere = reply(16, 17);
    elsewhere[14] = 2, elsewhere[15] = 3, elsewhere[16] = 255;
    EXPECT_FALSE(talk.take(elsewhere, list)) << "before any list";

    EXPECT_TRUE(talk.take(rooms_reply(4, {"ABCDE", "ABC1E", "abcde", "KQ7RM", "ZZZZZ"}), list));
    EXPECT_EQ(list.total, 0x102);
    EXPECT_EQ(list.rooms, (std::vector<RoomEntry>{{"ABCDE", 4}, {"KQ7RM", 4}}));
    EXPECT_TRUE(talk.take(elsewhere, list));
    EXPECT_FALSE(talk.take(elsewhere, list)) << "nothing new";
    EXPECT_TRUE(talk.take(rooms_reply(20, {"ABCDE"}), list));
    EXPECT_EQ(std::tuple(list.other_build, list.other_disc, list.other_both), std::tuple(2, 3, 255));

    const RoomList before = list;
    Packet wrong_version = rooms_reply(1, {"ABCDE"}), longer = wrong_version;
    wrong_version[4] = 2;
    longer.push_back(0);
    for (const Packet& packet :
         {rooms_reply(1, {"ABCDE"}, kNonce ^ 2), wrong_version, longer, Packet(3), reply(15, 14)})
        EXPECT_FALSE(talk.take(packet, list));
    EXPECT_EQ(list.rooms, before.rooms);
}

TEST(RoomList, ServerNames) {
    const auto port = [](const char* text) {
        const std::optional<ServerName> name = server_name(text);
        return name ? name->host + " " + std::to_string(name->port) : "none";
    };
    EXPECT_EQ(port("play.example"), "play.example 7847");
    EXPECT_EQ(port("play.example:7000"), "play.example 7000");
    for (const char* bad : {"", ":7000", "host:", "host:0", "host:65536", "host:x", "host:-1"})
        EXPECT_EQ(port(bad), "none") << bad;
}

// A stand-in for the server answers the real query.
TEST(RoomList, QueryTalksToAServerOfThisMachine) {
    static std::atomic<int> changes;  // the query's thread may outlive the test by a moment
    changes = 0;
    UdpSocket server, stranger;
    ASSERT_TRUE(server.open({kLoopback, 0}));
    ASSERT_TRUE(stranger.open({kLoopback, 0}));
    const RoomListQuery query("127.0.0.1:" + std::to_string(server.port()), kIds, [] { changes++; });

    u8 request[64];
    UdpAddress client;
    ASSERT_TRUE(server.wait(20000));
    ASSERT_EQ(server.receive(request, client), 38u);
    u64 nonce;
    std::memcpy(&nonce, &request[6], sizeof nonce);
    EXPECT_EQ(nonce & 1, 1u);
    stranger.send({kLoopback, client.port}, rooms_reply(1, {"AAAAA"}, nonce));
    server.send({kLoopback, client.port}, rooms_reply(1, {"BBBBB"}, nonce));
    while (!changes) std::this_thread::yield();
    EXPECT_EQ(query.list().rooms, (std::vector<RoomEntry>{{"BBBBB", 4}}));

    const RoomListQuery nowhere("", kIds, nullptr);
    EXPECT_EQ(nowhere.list().state, RoomList::no_server);
}

TEST(Udp, TellsAnOversizedDatagramFromNone) {
    UdpSocket a, b;
    ASSERT_TRUE(a.open({kLoopback, 0}));
    ASSERT_TRUE(b.open({kLoopback, 0}));
    EXPECT_FALSE(UdpSocket().open({kLoopback, a.port()})) << "taken";
    UdpAddress from;
    u8 small[4];
    EXPECT_EQ(b.receive(small, from), std::nullopt);
    a.send({kLoopback, b.port()}, "12345");
    a.send({kLoopback, b.port()}, "1234");
    ASSERT_TRUE(b.wait(20000));
    EXPECT_EQ(b.receive(small, from), 0u);
    ASSERT_TRUE(b.wait(20000));
    EXPECT_EQ(b.receive(small, from), 4u);
    EXPECT_EQ(from, (UdpAddress{kLoopback, a.port()}));
}
