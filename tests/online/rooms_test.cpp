// Waiting rooms in the virtual network, where nobody has a socket or a clock.
#include "levels/package.h"
#include "online/room/guest_room.h"
#include "online/room/host_room.h"
#include "tests/online/virtual_network.h"

#include <gtest/gtest.h>

namespace {

std::vector<u8> random_bytes(std::size_t size, u32 seed) {
    std::mt19937 random(seed);
    std::vector<u8> bytes(size);
    std::ranges::generate(bytes, random);
    return bytes;
}

class Rooms : public testing::Test {
protected:
    struct Machine {
        std::unique_ptr<Room> room;
        RoomWishes wishes;
    };

    RoomSelf self(int machine) {
        RoomSelf self;
        self.ids = {1, 2};
        self.id = u32(machine) * 2 + 101;
        self.name = std::string("Player ") + char('A' + machine);
        self.local = VirtualNetwork::address(machine);
        self.console.cycles_per_instruction = 1.5;
        self.cards = {random_bytes(kCardSize, 1), random_bytes(kCardSize, 2)};
        self.first_custom_map = 48;
        self.read_package = [this, machine](u64 level) {
            return level == package_hash_bytes(level_) && owners_.contains(machine) ? level_ : std::vector<u8>();
        };
        self.why_unusable = [this](std::span<const u8>) { return unusable_; };
        return self;
    }

    void host(int guests) {
        machines_[0] = {std::make_unique<HostRoom>(self(0)), {}};
        for (int i = 1; i <= guests; i++) join(i);
    }
    void join(int machine) {
        machines_[machine] = {std::make_unique<GuestRoom>(self(machine), VirtualNetwork::address(0)), {}};
    }
    void offer_level(std::size_t size) {
        level_ = random_bytes(size, 3);
        machines_[0].wishes.battle = {true, 1, 50, 2, 3};
        machines_[0].wishes.level = package_hash_bytes(level_);
    }

    void step(int i, Machine& machine) {
        const std::vector<Incoming> packets = network_.receive(i, now_);
        for (const Incoming& packet : packets)  // a host that plays already starts those that missed it
            if (machine.room->plan && i == 0 && std::holds_alternative<GuestStatus>(packet.packet))
                for (int player = 1; player < machine.room->plan->players; player++)
                    if (machine.room->plan->peers[player].address == packet.from)
                        network_.send(0, {packet.from, peer_write(machine.room->plan->starts[player])}, now_);
        if (machine.room->is_over()) return;
        for (const Outgoing& packet : machine.room->step(now_, packets, machine.wishes)) network_.send(i, packet, now_);
    }
    // Until the condition holds; false: it does not within so many milliseconds.
    bool run(s64 time, const std::function<bool()>& until) {
        for (const s64 end = now_ + time; now_ < end; now_ += 5) {
            for (auto& [i, machine] : machines_) step(i, machine);
            if (until()) return true;
        }
        return false;
    }
    void run(s64 time) {
        run(time, [] { return false; });
    }
    bool run_until_ready(int players) {
        return run(60000, [&] { return status(0).can_start && status(0).count == players; });
    }
    bool run_until_planned() {
        return run(60000, [&] {
            return std::ranges::all_of(machines_,
                                       [](const auto& entry) { return entry.second.room->plan.has_value(); });
        });
    }
    RoomStatus& status(int machine) { return machines_.at(machine).room->status; }
    SessionPlan& plan(int machine) { return *machines_.at(machine).room->plan; }

    s64 now_ = 1000;
    VirtualNetwork network_;
    std::map<int, Machine> machines_;
    std::vector<u8> level_;
    std::set<int> owners_{0};
    std::string unusable_;
};

TEST_F(Rooms, EveryoneGetsTheSamePlanThroughABadNetwork) {
    network_ = VirtualNetwork({.loss = 0.2, .delay = 40, .spread = 40, .duplicates = 0.02, .seed = 7});
    now_ = (s64(1) << 32) - 2000;  // clocks on the wire begin anew
    owners_.insert(2);
    host(5);
    offer_level(3 * 1024 * 1024 + 100);
    ASSERT_TRUE(run_until_ready(6));
    machines_[0].wishes.start = true;
    ASSERT_TRUE(run_until_planned());

    const SessionPlan& host = plan(0);
    EXPECT_EQ(host.battle, (BattleChoice{true, 1, 48, 2, 3}));
    EXPECT_EQ(host.host_id, 101u);
    std::set<std::string> names;
    for (int i = 0; i < 6; i++) {
        const SessionPlan& own = plan(i);
        EXPECT_EQ(own.players, 6);
        EXPECT_EQ(own.delay, host.delay);
        EXPECT_EQ(own.host_id, host.host_id);
        EXPECT_EQ(own.relays, host.relays);
        EXPECT_EQ(own.battle, host.battle);
        EXPECT_EQ(own.rules, host.rules);
        EXPECT_EQ(own.console, host.console);
        EXPECT_TRUE(own.cards == host.cards);
        EXPECT_EQ(own.level, host.level);
        EXPECT_TRUE(own.package == (i == 2 ? std::vector<u8>() : level_));
        for (int other = 0; other < 6; other++) {
            EXPECT_EQ(own.peers[other].name, host.peers[other].name);
            if (other == own.me) continue;
            EXPECT_EQ(own.peers[other].present, !has(own.relays[own.me], other)) << i << " to " << other;
        }
        names.insert(own.peers[own.me].name);
    }
    EXPECT_EQ(names.size(), 6u) << "each is somebody else";
}

}  // namespace
