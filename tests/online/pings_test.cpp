/*
 * Runs three Pings objects over a virtual network and a clock that the tests move by hand, to
 * check measured times, how long a silent player is shown, and which probes are believed. In each
 * step a machine sends its due probes, then takes what has arrived and sends on what take()
 * returns. The last test skips the network and hands probes straight to the host.
 */
#include "online/pings.h"

#include "tests/online/virtual_network.h"

#include <gtest/gtest.h>

namespace {

constexpr PlayerSet kAll = all_players(3);

// Three machines. Guests 1 and 2 reach each other through the host alone.
struct PingProbes : testing::Test {
    std::vector<Pings> machines{Pings(0), Pings(1), Pings(2)};
    VirtualNetwork network;
    // Four seconds before the clock passes 32 bits, while probes carry only the low 32.
    s64 now = (s64(1) << 32) - 4000;

    // What a guest sends to another guest goes to the host first; everything else goes straight to
    // its goal.
    void send(int from, const PingProbe& probe) { network.send(from, from && probe.to ? 0 : probe.to, probe, now); }
    void run_for(s64 milliseconds) {
        for (const s64 end = now + milliseconds; now < end; now += 5)
            for (int me = 0; me < 3; ++me) {
                for (const PingProbe& probe : machines[me].due(kAll, now)) send(me, probe);
                for (const Incoming& incoming : network.receive(me, now)) {
                    // The virtual addresses count up with the player's number, so the difference
                    // is the number.
                    const int sender = int(incoming.from.host - VirtualNetwork::address(0).host);
                    const auto answer = machines[me].take(sender, std::get<PingProbe>(incoming.packet), kAll, now);
                    if (answer) send(me, *answer);
                }
            }
    }
};

}  // namespace

TEST_F(PingProbes, TellHowFarAwayTheOthersAre) {
    network = VirtualNetwork({.delay = 40});
    run_for(8000);  // the clock's 32 bits begin anew meanwhile
    EXPECT_EQ(machines[0].median(1), 80);
    EXPECT_EQ(machines[1].median(0), 80);
    // From guest to guest there are four ways of 40 ms, two there and two back, since each passes
    // the host.
    EXPECT_EQ(machines[1].median(2), 160);
    EXPECT_EQ(machines[1].median(1), std::nullopt);
}

TEST_F(PingProbes, WhoNeverAnswersIsShownForFiveSeconds) {
    network.cut(0, 2);
    run_for(4000);
    EXPECT_TRUE(machines[0].is_shown(2));
    run_for(1000);
    EXPECT_FALSE(machines[0].is_shown(2));
    EXPECT_TRUE(machines[0].is_shown(1));
}

TEST_F(PingProbes, CountTheMiddleOfTheLastAnswersAndNoLie) {
    Pings& host = machines[0];
    const auto hear = [&](int sender, const PingProbe& probe) {
        return host.take(sender, probe, kAll, now).has_value();
    };
    // A probe that claims to answer one sent "way" milliseconds ago, so "way" is the whole time
    // there and back.
    const auto answer = [&](int way) { return PingProbe{.from = 1, .to = 0, .answered = wire_time(now - way)}; };
    // The median of 40, 42 and 300 is 42, where their average would be 127; the 5001 does not
    // raise it either.
    for (const int way : {40, 300, 42, 5001}) hear(1, answer(way));
    EXPECT_EQ(host.median(1), 42);
    hear(2, answer(1));
    EXPECT_EQ(host.median(1), 42) << "it was not player 2's to say";
    // The host passes on what guest 1 itself sends to guest 2. It passes on nothing that guest 2
    // sends in the name of guest 1, nothing for a player who is not there, and nothing in its own
    // name.
    EXPECT_TRUE(hear(1, {.from = 1, .to = 2, .sent = 5}));
    EXPECT_FALSE(hear(2, {.from = 1, .to = 2, .sent = 5}));
    EXPECT_FALSE(hear(1, {.from = 1, .to = 5, .sent = 5}));
    EXPECT_FALSE(hear(1, {.from = 0, .to = 2, .sent = 5}));
}
