// Waiting rooms with their threads and sockets.
#include "online/room/waiting_room.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

bool wait_until(const std::function<bool()>& condition) {
    constexpr int kOnlyAHangTakesLonger = 60000;
    for (int waited = 0; !condition(); waited++) {
        if (waited == kOnlyAHangTakesLonger) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

const std::array<std::vector<u8>, 2> cards = {std::vector<u8>(kCardSize, 1), std::vector<u8>(kCardSize, 2)};

WaitingRoom host(GameIds ids = {}) {
    OnlineOptions options;
    options.mode = OnlineOptions::host;
    options.port = 0;
    return {options, ids, cards};
}

WaitingRoom join(const std::string& target, GameIds ids = {}) {
    OnlineOptions options;
    options.mode = OnlineOptions::join;
    options.target = target;
    return {options, ids, {}};
}

std::string address_of(const WaitingRoom& host) {
    wait_until([&] { return host.port() != 0; });
    return "127.0.0.1:" + std::to_string(host.port());
}

TEST(WaitingRoom, LeadsTwoMachinesIntoAGame) {
    WaitingRoom one = host();
    WaitingRoom other = join(address_of(one));
    one.offer({true, 1, 5, 2, 3}, {2, true, false});
    ASSERT_TRUE(wait_until([&] { return one.status().can_start; }));
    other.say("ready");
    std::vector<ChatLine> heard;
    ASSERT_TRUE(wait_until([&] { return !(heard = one.take_heard()).empty(); }));
    EXPECT_EQ(heard[0].text, "ready");

    one.start();
    ASSERT_TRUE(wait_until([&] { return one.is_over() && other.is_over(); }));
    const std::optional<SessionPlan> plan = one.take_plan(), same = other.take_plan();
    ASSERT_TRUE(plan && same);
    EXPECT_EQ(same->me, 1);
    EXPECT_TRUE(same->cards == cards);
    EXPECT_EQ(same->battle, (BattleChoice{true, 1, 5, 2, 3}));
    EXPECT_EQ(same->rules, (MatchRules{2, true, false}));
    EXPECT_EQ(plan->peers[1].address.port, same->transport->port());
}

TEST(WaitingRoom, TellsWhereToWhileItLooksForTheWay) {
    UdpSocket silent;
    silent.open({kLoopback, 0});
    OnlineOptions options;
    options.mode = OnlineOptions::room_code;
    options.target = "AB3DE";
    options.server = "127.0.0.1:" + std::to_string(silent.port());
    EXPECT_EQ(room_title(WaitingRoom(options, {}, cards).status(), ""),
              "Vorn Gommels - AB3DE: asking the matchmaking server...");
    EXPECT_EQ(room_title(join("localhost:7845").status(), ""), "Vorn Gommels - Connecting to localhost:7845...");
}

TEST(WaitingRoom, TellsWhyItIsOver) {
    WaitingRoom one = host({1, 1});
    const auto error_of = [](const WaitingRoom& room) {
        EXPECT_TRUE(wait_until([&] { return room.is_over(); }));
        EXPECT_EQ(room.status().stage, RoomStage::gone);
        return room.status().error;
    };
    EXPECT_EQ(error_of(join(address_of(one), {1, 2})), "The host refused: different disc image.");
    EXPECT_EQ(error_of(join("127.0.0.1:0")), "Cannot find host \"127.0.0.1:0\".");

    WaitingRoom guest = join(address_of(one), {1, 1});
    ASSERT_TRUE(wait_until([&] { return one.status().count == 2; }));
    one.leave();
    EXPECT_EQ(error_of(guest), "The host closed the game.");
    EXPECT_TRUE(wait_until([&] { return one.is_over(); }));
    EXPECT_EQ(one.status().stage, RoomStage::none);
}

TEST(WaitingRoom, ANewRoomNeedsNoServer) {
    const auto open = [](OnlineOptions::Mode mode) {
        OnlineOptions options;
        options.mode = mode;
        options.port = 0;
        return WaitingRoom(options, {}, cards);
    };
    const WaitingRoom quick = open(OnlineOptions::quick_match);
    ASSERT_TRUE(wait_until([&] { return quick.is_over(); }));
    EXPECT_TRUE(quick.status().error.starts_with("Quick Match and room codes need a matchmaking server"));

    const WaitingRoom room = open(OnlineOptions::room);
    ASSERT_TRUE(wait_until([&] { return room.status().stage == RoomStage::waiting; }));
    EXPECT_EQ(room_title(room.status(), ""), "Vorn Gommels - Hosting on " + room.status().address +
                                                 " (router: checking) - no room code: no matchmaking server is set. "
                                                 "Waiting for players (1/6)...");
}

}  // namespace
