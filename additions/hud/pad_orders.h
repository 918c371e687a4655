// What players order without a button travels in their pads, held as no hand holds them: so all machines carry it out
// in the same frame.
#pragma once
#include "host/pads.h"
#include "online/link_lines.h"

#include <array>
#include <optional>

enum class BuildOrder : u8 { none, first_toy, last_toy = 7, freely, not_freely };

void pad_order_nothing(PadPortState&);  // whatever a hand has done to it
void pad_order(PadPortState&, BuildOrder);

struct PadOrders {
    std::array<BuildOrder, 8> building{};     // by pad, for the battle's next frame
    std::optional<BattleChoice> next_battle;  // the host's, for the set-up
};
inline PadOrders pad_orders;  // alike on all machines; who carries one out takes it away
