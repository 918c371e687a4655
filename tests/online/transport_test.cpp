#include "online/transport.h"

#include <gtest/gtest.h>

static PeerPacket emote(int number) { return Emote{.player = 1, .number = number}; }

TEST(Transport, CarriesPacketsAndDropsTheRest) {
    Transport here, there;
    ASSERT_TRUE(here.open(0) && there.open(0));
    const UdpAddress to{kLoopback, there.port()};
    here.send({to, {1, 2, 3}}, 0);
    here.send({to, std::vector<u8>(3000)}, 0);
    here.send({to, peer_write(emote(3))}, 0);
    ASSERT_TRUE(there.wait(5000));
    const auto arrived = there.receive(0);
    ASSERT_TRUE(arrived);
    EXPECT_EQ(arrived->from, (UdpAddress{kLoopback, here.port()}));
    EXPECT_EQ(std::get<Emote>(arrived->packet).number, 3);
    EXPECT_FALSE(there.receive(0));
}

TEST(Transport, AFloodHasItsShare) {
    Transport here, there;
    ASSERT_TRUE(here.open(0) && there.open(0));
    const auto flood = [&] {
        for (int i = 0; i < 50; i++) here.send({{kLoopback, there.port()}, peer_write(emote(1))}, 0);
        ASSERT_TRUE(there.wait(5000));
    };
    flood();
    int taken = 0;
    for (; taken < 5000 && there.receive(0); ++taken)
        if (taken % 25 == 0) flood();  // more than is taken
    EXPECT_EQ(taken, 512);
    EXPECT_TRUE(there.receive(0)) << "the next call has a share of its own";
}

TEST(TestNetwork, LosesDelaysAndCuts) {
    const Outgoing packet{{kLoopback, 1}, {7}};
    const auto sent = [&](TestNetwork& network, s64 now) { return network.pass(packet, 0, 1, 0, now).size(); };
    TestNetwork good{BadNetwork()}, lossy({.loss = 30}), slow({.lag = 80});
    EXPECT_EQ(sent(good, 0), 1u);

    std::size_t passed = 0;
    for (int i = 0; i < 1000; i++) passed += sent(lossy, 0);
    EXPECT_NEAR(double(passed), 700, 60);

    EXPECT_EQ(sent(slow, 1000), 0u);
    EXPECT_EQ(sent(slow, 1079), 0u);
    EXPECT_EQ(slow.due(1080).size(), 1u);
    EXPECT_EQ(sent(slow, 1159), 1u) << "what is due goes first";

    TestNetwork cut({.cuts = "1-2@600,3>1@0,nonsense"});
    const auto passes = [&](int from, int to, u32 frame) { return !cut.pass(packet, from, to, frame, 0).empty(); };
    EXPECT_TRUE(passes(0, 1, 599));
    EXPECT_FALSE(passes(0, 1, 600));
    EXPECT_FALSE(passes(1, 0, 601));
    EXPECT_FALSE(passes(2, 0, 0));
    EXPECT_TRUE(passes(0, 2, 0));
}
