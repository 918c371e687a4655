#include "additions/hud/pad_orders.h"
#include "host/hooks.h"
#include "tests/recompiled/match/match_game.h"

namespace {

constexpr PadPortState pad_with(u16 buttons) { return {true, buttons, 128, 128, 128, 128, 0, 0}; }

struct PadOrdersTest : MatchGame {
    std::array<BuildOrder, 8> orders{};
    std::array<u16, 4> buttons{};  // that are left

    // The pads of a poll, in the middle of a battle.
    void take(const std::array<PadPortState, 4>& pads) {
        play_match([&](u32 frame) {
            if (frame < 10) return true;
            std::ranges::copy(pads, pad_ports);
            pad_orders_take();
            orders = pad_orders.building;
            std::ranges::transform(pads, buttons.begin(),
                                   [&](auto& pad) { return pad_ports[&pad - &pads[0]].buttons; });
            return false;
        });
    }
};

TEST_F(PadOrdersTest, TravelWithTheOtherButtons) {
    PadPortState first = pad_with(kPadL1 | kPadCross | kPadUp), second = pad_with(kPadStart);
    pad_order(first, BuildOrder::last_toy);
    pad_order(second, BuildOrder::not_freely);
    take({first, second, pad_with(0xF0F0), pad_with(0x10E0)});
    EXPECT_EQ(orders, (std::array{BuildOrder::last_toy, BuildOrder::not_freely, BuildOrder{}, BuildOrder{},
                                  BuildOrder{}, BuildOrder{}, BuildOrder{}, BuildOrder{}}));
    EXPECT_EQ(buttons, (std::array<u16, 4>{kPadL1, kPadStart, 0 /* no order has this number */, 0x10E0}));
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
