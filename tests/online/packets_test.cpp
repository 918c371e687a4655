/*
 * Checks the wire format of the packets between players: sizes, places of fields, what is refused
 * and what is cleaned. Most tests write a packet with peer_write and give the bytes to peer_read,
 * so a bad value passes through the writer and must be stopped by the reader. The sample packets
 * sit at the edge of what is allowed, and the tests of refusal go one step beyond it.
 */
#include "online/packets.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

using Packet = std::vector<u8>;

static const UdpAddress kAddress{0xC0A80107, 0x1EA5}, kLocal{0x0A000002, 7845};

static RoomState six_players() {
    RoomState room{.me = 2, .players = 6, .members = {}, .number = 0xFFFE, .level = 7, .level_size = 3'000'000};
    for (int i = 0; i < kMostPlayers; i++)
        room.members[i] = {u32(2 * i + 1), kAddress, kLocal, "Player " + std::to_string(i)};
    // A member without addresses has to survive the way there and back too.
    room.members[0].address = room.members[0].local = {};
    room.battle = {true, 3, 63, 4, 24};
    return room;
}

// With kMostInputs, which is 32, the first frame 0xFFFFFFDF is the last one that fits: 0xFFFFFFDF
// + 32 = 0xFFFFFFFF.
static InputBatch batch(std::size_t count) {
    InputBatch batch{.player = 5, .first = 0xFFFFFFDF, .inputs = std::vector<PadInput>(count, {0x4008, 1, 2, 3, 4})};
    batch.gone = 0x10, batch.host_id = 0x01020304;
    batch.gone_from = {0, 11, 12, 13, 14, 15};
    batch.in_hand = {1, 2, 3, 4, 5, 0};
    return batch;
}

static std::vector<PeerPacket> one_of_each() {
    MissingChunks missing;
    // The first and the last of the 256 bits, and one in the second byte.
    missing.set(0).set(9).set(255);
    return {JoinRequest{.ids = {1, 2}, .sent = 3, .guest_id = 5, .local = kLocal, .name = "Ada L"},
            JoinWelcome{{1.37, false, true, false}, 99, 5},
            JoinRefusal{"The host refused: the game is full.", 7},
            CardChunk{255, {1, 2, 3}},
            CardNeed{missing},
            GuestStatus{15, 0x3E, {40, {}, 7, {}, {}, 0}, 0xFFFF, 8},
            SessionStart{12, 6, 5, {1, 2, 4, 8, 16, 32}, 9, {true, 1, 2, 3, 4}, {2, true, true}, 10},
            batch(kMostInputs),
            Goodbye{Goodbye::out_of_step, "the players fell out of step", 77},
            six_players(),
            PeerHello{5, 3, true, 1000, 0},
            Emote{5, 4},
            PingProbe{1, 5, 0, 1000},
            LevelNeed{8, 32767, missing},
            LevelChunk{8, 32767, {1, 2, 3}},
            ChatMessage{5, std::string(80, 'x')}};
}

TEST(Packets, EachHasItsSizeAndComesBackWhole) {
    // In the order of the PeerPacket variant, since index() picks the entry. CardNeed has 37
    // bytes, for example: 4 of mark, 1 of kind and 32 for its 256 bits.
    constexpr std::size_t kSizes[] = {53, 22, 125, 1031, 37, 31, 32, 249, 102, 218, 19, 7, 15, 49, 1043, 87};
    for (const PeerPacket& packet : one_of_each()) {
        const Packet bytes = peer_write(packet);
        EXPECT_EQ(std::memcmp(bytes.data(), "VGNP", 4), 0);
        // The kind on the wire is the place in the variant plus one, so a new kind in the middle
        // would renumber those after it.
        EXPECT_EQ(bytes[4], packet.index() + 1);
        EXPECT_EQ(bytes.size(), kSizes[packet.index()]) << packet.index();
        const auto read = peer_read(bytes);
        ASSERT_TRUE(read) << packet.index();
        // Comparing the bytes of a second writing covers the fields without an operator== for each
        // kind.
        EXPECT_EQ(peer_write(*read), bytes) << packet.index();
    }
}

TEST(Packets, FieldsLieWhereEveryProgramHasThem) {
    // Copies the bytes because a field may lie at an odd place, such as 7. The value is put
    // together in the machine's own byte order, so the expected numbers are those of a
    // little-endian machine.
    const auto number = [](const Packet& bytes, std::size_t at) {
        u32 value;
        std::memcpy(&value, &bytes[at], sizeof value);
        return value;
    };
    const Packet inputs = peer_write(batch(2));
    EXPECT_EQ(inputs[6], 2);
    EXPECT_EQ(number(inputs, 7), 0xFFFFFFDF);
    EXPECT_EQ(number(inputs, 27), 0x01020304u) << "the host's id";
    EXPECT_EQ(number(inputs, 31), 11u);
    // The pads begin at byte 57 and take six bytes each. Buttons 0x4008 lie as 08 40, then come 1
    // and 2. A third pad would begin at 57 + 2 * 6 = 69, where the unused room is filled with
    // zeros.
    EXPECT_EQ(number(inputs, 57), 0x02014008u) << "buttons, then the left stick";
    EXPECT_EQ(number(inputs, 69), 0u) << "no third input";

    const Packet room = peer_write(six_players());
    // A member takes 16 bytes from byte 7 on: id, address and local address. Member 1 thus begins
    // at 23 and its address at 27. Addresses and ports have their high byte first, unlike the
    // other numbers: the room's number 0xFFFE begins with FE at 7 + 6 * 16 = 103.
    EXPECT_EQ(Packet(room.begin() + 23 + 4, room.begin() + 23 + 10), Packet({192, 168, 1, 7, 0x1E, 0xA5}));
    EXPECT_EQ(room[103], 0xFE);
    // The names follow in fields of 16 bytes, so this is the first letter of member 1.
    EXPECT_EQ(room[105 + 16], 'P');
    EXPECT_EQ(Packet(room.end() - 5, room.end()), Packet({1, 3, 63, 4, 24}));

    const Packet start = peer_write(SessionStart{.players = 2, .rules = {2, true, false}});
    EXPECT_EQ(start[7], 1) << "always with the multitap";
    EXPECT_EQ(start[23], 6);

    const Packet status = peer_write(GuestStatus());
    EXPECT_EQ(status[7], 0xFE) << "no ping to the host";
    EXPECT_EQ(status[9], 0xFF);
}

TEST(Packets, ShortOnesAreReadOnlyWhereTheyMayBe) {
    for (const PeerPacket& packet : one_of_each()) {
        Packet bytes = peer_write(packet);
        bytes.push_back(1);
        EXPECT_TRUE(peer_read(bytes)) << "a longer one";
        // One byte was added above, so taking two away leaves the packet one short.
        bytes.resize(bytes.size() - 2);
        const bool may_be_short =
            std::holds_alternative<Goodbye>(packet) || std::holds_alternative<ChatMessage>(packet);
        EXPECT_EQ(peer_read(bytes).has_value(), may_be_short) << packet.index();
        // Just the mark is left, without the kind, and that is too little even for the two that
        // may be short.
        bytes.resize(4);
        EXPECT_FALSE(peer_read(bytes));
    }
    Packet chat = peer_write(ChatMessage{3, "hello"});
    // Four bytes of mark, one of kind and one of player leave three letters of the text.
    chat.resize(9);
    EXPECT_EQ(std::get<ChatMessage>(*peer_read(chat)).text, "hel");

    EXPECT_EQ(std::get<PeerHello>(*peer_read(peer_write(PeerHello()))), PeerHello());
}

TEST(Packets, WhatCannotBeUsedIsNotRead) {
    const auto refused = [](const PeerPacket& packet) { return !peer_read(peer_write(packet)); };
    for (const double cycles : {0.0, 0.2, 8.1, 1e300, double(INFINITY), std::nan("")})
        EXPECT_TRUE(refused(JoinWelcome{{cycles}})) << cycles;
    // Number 0 is the host's own, so a guest can be welcomed as 1 to 5.
    for (const int player : {0, 6, 255}) EXPECT_TRUE(refused(JoinWelcome{{}, 0, player})) << player;
    EXPECT_TRUE(refused(GuestStatus{.delay = 16}));
    EXPECT_TRUE(refused(SessionStart{.delay = 0}));
    EXPECT_TRUE(refused(SessionStart{.delay = 16}));
    EXPECT_TRUE(refused(SessionStart{.players = 7}));
    // Players count from 0, so number 3 does not exist among three.
    EXPECT_TRUE(refused(SessionStart{.players = 3, .me = 3}));
    // Each choice has one field a single step too high; six_players() has the highest that pass:
    // 3, 63, 4 and 24.
    for (const BattleChoice& battle :
         {BattleChoice{true, 4, 0, 0, 0}, {true, 0, 64, 0, 0}, {true, 0, 0, 5, 0}, {true, 0, 0, 0, 25}})
        EXPECT_TRUE(refused(SessionStart{.battle = battle}));
    EXPECT_TRUE(refused(InputBatch{}));
    EXPECT_TRUE(refused(batch(kMostInputs + 1)));
    InputBatch wraps = batch(kMostInputs);
    // 0xFFFFFFE0 + 32 is 0 in 32 bits: the frame after the batch would wrap around.
    wraps.first++;
    EXPECT_TRUE(refused(wraps));
    EXPECT_TRUE(refused(PingProbe{.from = 2, .to = 2}));
    EXPECT_TRUE(refused(LevelNeed{.first = 32768}));
    EXPECT_TRUE(refused(LevelChunk{.data = {}}));
    // Nothing is left of this text once the blanks are gone, and an empty message is refused.
    EXPECT_TRUE(refused(ChatMessage{.text = "  \t "}));
    RoomState room = six_players();
    room.level_size = 32 * 1024 * 1024 + 1;
    EXPECT_TRUE(refused(room));
}

TEST(Packets, TextsSetsAndAddressesAreCleaned) {
    // Takes the packet out without asking whether it was read, so it suits only packets that the
    // reader accepts.
    const auto read = []<class T>(const T& packet) { return std::get<T>(*peer_read(peer_write(packet))); };
    // The line break, the escape and the byte 0x80 vanish, as does the blank at the end. What
    // followed the escape is plain text and stays.
    EXPECT_EQ(read(JoinRefusal{"no\nway\x1B[2J \x80 "}).text, "noway[2J");
    EXPECT_EQ(read(JoinRefusal{std::string(200, 'x')}).text.size(), 115u);
    // Blanks in front go, several in a row become one, and the rest is cut to eleven characters.
    EXPECT_EQ(read(JoinRequest{.guest_id = 1, .local = {}, .name = "  two   words and more"}).name, "two words a");

    // Three players leave the bits 0 to 2, so 0xFF becomes 0x07.
    EXPECT_EQ(read(SessionStart{.players = 3, .relays = {0xFF, 0xFF}}).relays[1], 0x07);
    RoomState room = six_players();
    room.players = 5;
    room.members[1].address = {1, 0};  // through the server
    room.members[2].address = {0xFFFFFFFF, 7845};
    room.members[3].address = {0xE0000001, 7845};
    room.members[4].address = {0x0A000001, 0};
    // The form that means "through the server" is accepted as a public address but not as a local
    // one.
    room.members[4].local = {1, 0};
    room = read(room);
    EXPECT_EQ(room.members[1].address, (UdpAddress{1, 0}));
    for (const int i : {2, 3, 4}) EXPECT_EQ(room.members[i].address, UdpAddress()) << i;
    EXPECT_EQ(room.members[4].local, UdpAddress());
    // With five players the sixth entry is emptied, whatever it held.
    EXPECT_EQ(room.members[5], RoomState::Member());
}

TEST(Packets, OtherProgramsRequestsTellTheirVersion) {
    // A request of another protocol must still be readable, or the receiver could not tell which
    // one it speaks.
    const auto request = peer_read(peer_write(JoinRequest{.protocol = 28, .guest_id = 0}));
    ASSERT_TRUE(request);
    EXPECT_EQ(std::get<JoinRequest>(*request).protocol, 28);
}
