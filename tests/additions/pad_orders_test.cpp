#include "additions/hud/pad_orders.h"
#include "host/hooks.h"
#include "tests/recompiled/match/match_game.h"

namespace {

constexpr PadPortState pad_with(u16 buttons) { return {true, buttons, 128, 128, 128, 128, 0, 0}; }

struct PadOrdersTest : MatchGame {
    // What the pads of a poll order in the middle of a battle.
    std::array<BuildOrder, 8> taken(std::initializer_list<PadPortState> pads) {
        std::array<BuildOrder, 8> orders{};
        play_match([&](u32 frame) {
            if (frame < 10) return true;
            std::ranges::copy(pads, pad_ports);
            pad_orders_take();
            orders = pad_orders.building;
            return false;
        });
        return orders;
    }
};

TEST_F(PadOrdersTest, TravelWithTheOtherButtons) {
    PadPortState first = pad_with(kPadL1 | kPadCross | kPadUp), second = pad_with(kPadStart);
    pad_order(first, BuildOrder::last_toy);
    pad_order(second, BuildOrder::not_freely);
    const auto orders = taken({first, second, pad_with(0xF0F0), pad_with(0x10E0)});
    EXPECT_EQ(orders, (std::array{BuildOrder::last_toy, BuildOrder::not_freely, BuildOrder{}, BuildOrder{},
                                  BuildOrder{}, BuildOrder{}, BuildOrder{}, BuildOrder{}}));
    EXPECT_EQ(pad_ports[0].buttons, kPadL1);
    EXPECT_EQ(pad_ports[1].buttons, kPadStart);
    EXPECT_EQ(pad_ports[2].buttons, 0) << "no order has this number";
    EXPECT_EQ(pad_ports[3].buttons, 0x10E0);
}

TEST(PadOrders, AreNotGivenByChance) {
    PadPortState pad{true, 0x40F1, 1, 2, 0x5A, 0xA5, 0, 0};
    pad_order_nothing(pad);
    EXPECT_EQ(pad.buttons, 0x4001);
    EXPECT_NE(pad.right_x, 0x5A);
}

TEST(PadOrders, AreForgottenWithoutABattle) {
    pad_orders.building[2] = BuildOrder::freely;
    pad_orders_take();
    EXPECT_EQ(pad_orders.building[2], BuildOrder::none);
}

}  // namespace
