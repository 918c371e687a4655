#include "additions/hud/pad_orders.h"

#include "additions/battle.h"
#include "host/hooks.h"
#include "host/input_scripts.h"
#include "online/launcher_link.h"

#include <iterator>

namespace {

constexpr u16 kArrows = kPadUp | kPadRight | kPadDown | kPadLeft, kUnusedByOrders = 0x0F0F;

bool has_building_order(const PadPortState& pad) { return (pad.buttons & kArrows) == kArrows; }

BuildOrder take_building_order(PadPortState& pad) {
    if (!has_building_order(pad)) return BuildOrder::none;
    const BuildOrder order{u8(pad.buttons >> 12)};
    pad.buttons &= kUnusedByOrders;
    return order <= BuildOrder::not_freely ? order : BuildOrder::none;
}

BattleChoice take_next_battle(PadPortState& pad) {
    const BattleChoice battle{true, pad.left_x >> 6, pad.left_x & 0x3F, pad.left_y >> 5, pad.left_y & 0x1F};
    pad_hold(pad, kIdlePad);
    return battle;
}

}  // namespace

void pad_order_nothing(PadPortState& pad) {
    if (has_building_order(pad)) pad.buttons &= u16(~kArrows);
    if (has_next_battle(pad)) --pad.right_x;
}

void pad_order(PadPortState& pad, BuildOrder order) {
    pad.buttons = u16(u32(order) << 12 | kArrows | (pad.buttons & kUnusedByOrders));
}

void pad_orders_take() {
    const bool in_battle = battle_runs();
    for (u32 i = 0; i < std::size(pad_ports); ++i) {
        const BuildOrder order = take_building_order(pad_ports[i]);
        if (order != BuildOrder::none || !in_battle) pad_orders.building[i] = in_battle ? order : BuildOrder::none;
    }
    if (net_is_online() && has_next_battle(pad_ports[0])) pad_orders.next_battle = take_next_battle(pad_ports[0]);
}
