// From the wish for a room to a game, by way of the matchmaking server, in the virtual network.
#include "tests/online/match_server.h"

#include "online/room/guest_room.h"
#include "online/room/host_room.h"
#include "online/room/matchmaking.h"
#include "tests/online/virtual_network.h"

#include <gtest/gtest.h>

namespace {

constexpr int kServer = 100;  // its place in the network

OnlineOptions wish(OnlineOptions::Mode mode, const std::string& code = "", bool listed = false) {
    OnlineOptions options;
    options.mode = mode;
    options.target = code;
    options.listed = listed;
    return options;
}

class MatchServerTest : public testing::Test {
protected:
    struct Machine {
        int number;
        ServerLink server;
        Matchmaking matchmaking;
        GameIds ids;
        std::unique_ptr<Room> room{};
        RoomWishes wishes{};
        std::string error{};
    };

    Machine& add(int number, const OnlineOptions& options, GameIds ids = {1, 2}) {
        const UdpAddress own = VirtualNetwork::address(number), server = VirtualNetwork::address(kServer);
        return machines_
            .insert_or_assign(number, Machine{number, {server, u64(number) * 2 + 1, own}, {options, ids, now_}, ids})
            .first->second;
    }
    std::string code_of_new_room(int number, bool listed = false) {
        Machine& host = add(number, wish(OnlineOptions::room, "", listed));
        EXPECT_TRUE(run_until([&] { return host.room != nullptr; }));
        return host.server.member()->code;
    }
    std::string why_refused(const OnlineOptions& options, GameIds ids = {1, 2}) {
        Machine& machine = add(50, options, ids);
        EXPECT_TRUE(run_until([&] { return !machine.error.empty(); }));
        return machine.error;
    }
    bool run_until(const std::function<bool()>& condition) {
        for (const s64 end = now_ + 60000; now_ < end && !condition(); now_ += 5) step();
        return condition();
    }
    bool start(int players) {
        const auto is_ready = [&](const auto& entry) {
            return entry.second.room && (entry.second.server.member()->index || entry.second.room->status.can_start) &&
                   entry.second.room->status.count == players;
        };
        if (!run_until([&] { return std::ranges::all_of(machines_, is_ready); })) return false;
        for (auto& [number, machine] : machines_) machine.wishes.start = !machine.server.member()->index;
        return run_until([&] {
            return std::ranges::all_of(machines_,
                                       [](const auto& entry) { return entry.second.room->plan.has_value(); });
        });
    }
    const SessionPlan& plan(int machine) { return *machines_.at(machine).room->plan; }

    s64 now_ = 1000;
    VirtualNetwork network_{{.loss = 0.05, .delay = 20, .spread = 20, .duplicates = 0.02}};
    MatchServer server_;
    std::map<int, Machine> machines_;

private:
    void step() {
        for (const auto& [from, bytes] : network_.arrived(VirtualNetwork::address(kServer), now_))
            for (const Outgoing& answer : server_.take(from, bytes, now_)) network_.send(kServer, answer, now_);
        for (auto& [number, machine] : machines_) step(machine);
    }
    void tell_server(const Machine& machine, std::vector<u8> packet) {
        if (!packet.empty()) network_.send(machine.number, {machine.server.address(), std::move(packet)}, now_);
    }
    std::vector<Incoming> receive(Machine& machine) {
        std::vector<Incoming> packets;
        for (auto& [from, bytes] : network_.arrived(VirtualNetwork::address(machine.number), now_)) {
            std::optional<ServerLink::Payload> payload{{from, bytes}};
            if (from == machine.server.address()) payload = machine.server.take(bytes);
            std::optional<PeerPacket> packet = payload ? peer_read(payload->bytes) : std::nullopt;
            if (packet) packets.push_back({payload->from, std::move(*packet)});
        }
        return packets;
    }
    void step(Machine& machine) {
        const std::vector<Incoming> packets = receive(machine);
        if (!machine.server.member()) {
            if (const auto why = machine.matchmaking.why_none(machine.server, now_)) machine.error = why->error;
            if (machine.error.empty()) tell_server(machine, machine.matchmaking.request(machine.server, now_));
            return;
        }
        if (!machine.room) enter(machine);
        if (machine.room->plan && !machine.room->plan->me)
            for (const Outgoing& start : missed_starts(*machine.room->plan, packets))
                network_.send(machine.number, start, now_);
        if (machine.room->is_over()) return;
        machine.room->server = machine.server.member();
        for (std::vector<u8>& packet : machine.server.due(now_, true)) tell_server(machine, std::move(packet));
        if (std::string error = machine.server.take_error(); !error.empty()) machine.room->fail(machine.error = error);
        for (const Outgoing& packet : machine.room->step(now_, packets, machine.wishes)) {
            if (packet.to.port) network_.send(machine.number, packet, now_);
            else tell_server(machine, machine.server.wrap(relay_member(packet.to), packet.bytes));
        }
        if (!machine.room->is_over()) return;
        if (machine.room->plan) machine.server.announce_start(now_);
        for (std::vector<u8>& packet : machine.server.due(now_, false)) tell_server(machine, std::move(packet));
        if (!machine.room->plan) tell_server(machine, machine.server.leave());
    }
    void enter(Machine& machine) {
        RoomSelf self;
        self.ids = machine.ids;
        self.id = u32(machine.number) * 2 + 1;
        self.name = "Player " + std::to_string(machine.number);
        self.local = VirtualNetwork::address(machine.number);
        self.cards = {std::vector<u8>(kCardSize, 1), std::vector<u8>(kCardSize, 2)};
        if (machine.server.member()->index) machine.room = std::make_unique<GuestRoom>(std::move(self), std::nullopt);
        else machine.room = std::make_unique<HostRoom>(std::move(self));
    }
};

TEST_F(MatchServerTest, PlayersMeetByCodeAndOneOfThemThroughTheServer) {
    network_.cut(0, 2);
    const std::string code = code_of_new_room(0);
    for (const int guest : {1, 2}) add(guest, wish(OnlineOptions::room_code, code));
    ASSERT_TRUE(start(3));
    const int member = machines_.at(2).server.member()->index;
    EXPECT_EQ(plan(0).peers[plan(2).me].address, relay_address(member));
    EXPECT_EQ(plan(2).peers[0].address, relay_address(0));
    EXPECT_EQ(plan(0).peers[plan(1).me].address, VirtualNetwork::address(1));
    EXPECT_EQ(plan(1).peers[plan(2).me].address, VirtualNetwork::address(2));
    EXPECT_EQ(why_refused(wish(OnlineOptions::room_code, code)), "The game in that room has already started.");
}

TEST_F(MatchServerTest, QuickMatchBringsThoseTogetherWhoCanPlay) {
    for (int i = 0; i < 6; i++) add(i, wish(OnlineOptions::quick_match));
    ASSERT_TRUE(start(6));
    add(6, wish(OnlineOptions::quick_match));
    add(7, wish(OnlineOptions::quick_match), {1, 3});
    ASSERT_TRUE(run_until([&] { return machines_.at(6).room && machines_.at(7).room; }));
    EXPECT_EQ(machines_.at(6).server.member()->index, 0);
    EXPECT_EQ(machines_.at(7).server.member()->index, 0) << "with another disc";
}

TEST_F(MatchServerTest, TellsWhyThereIsNoRoom) {
    const std::string code = code_of_new_room(0);
    EXPECT_EQ(why_refused(wish(OnlineOptions::room_code, "AAAAA")),
              "There is no room with that code (wrong, or it expired).");
    EXPECT_EQ(why_refused(wish(OnlineOptions::room_code, code), {1, 3}),
              "That room plays another version of the game or another disc image.");
    for (int guest = 1; guest < 6; guest++) add(guest, wish(OnlineOptions::room_code, code));
    ASSERT_TRUE(run_until([&] { return machines_.at(0).room->status.count == 6; }));
    EXPECT_EQ(why_refused(wish(OnlineOptions::room_code, code)), "That room is full.");

    network_.cut(50, kServer);
    EXPECT_TRUE(why_refused(wish(OnlineOptions::quick_match)).starts_with("The matchmaking server does not answer."));
}

TEST_F(MatchServerTest, GuestsHearThatTheirHostIsGone) {
    const std::string code = code_of_new_room(0);
    Machine& guest = add(1, wish(OnlineOptions::room_code, code));
    network_.cut(0, 1);
    ASSERT_TRUE(run_until([&] { return guest.room != nullptr; }));
    machines_.at(0).wishes.leave = true;
    ASSERT_TRUE(run_until([&] { return guest.room->is_over(); }));
    EXPECT_EQ(guest.room->status.error, "The room was closed (the host left).");
}

TEST_F(MatchServerTest, ListsTheRoomsThatCanBeJoined) {
    const std::string code = code_of_new_room(0, true);
    code_of_new_room(1);
    add(2, wish(OnlineOptions::quick_match), {1, 3});
    ASSERT_TRUE(run_until([&] { return machines_.at(2).room != nullptr; }));
    RoomListTalk talk({1, 2}, 99, u32(now_));
    RoomList list;
    for (int i = 0; i < 2; i++)
        for (const Outgoing& answer : server_.take(VirtualNetwork::address(50), talk.request(u32(now_)), now_))
            talk.take(answer.bytes, list);
    EXPECT_EQ(list.rooms, (std::vector<RoomEntry>{{code, 1}}));
    EXPECT_EQ(std::tuple(list.total, list.other_build, list.other_disc), std::tuple(1, 0, 1));
}

}  // namespace
