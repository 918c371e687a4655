#include "sys/ordering_table.h"

#include "console/calls.h"
#include "sys/frames.h"

#include <ranges>

static void set_next(Packet packet, u32 next) { packet[0] = (packet[0] & ~kEndOfList) | (next & kEndOfList); }

void sys_ot_clear() {
    for (OrderingSlot& slot : ordering_table->slots) slot.first = {};
}

void ordering_add(OrderingSlot& slot, Packet packet) {
    if (!slot.first) slot.last = packet;
    set_next(packet, slot.first.get().address);
    slot.first = packet;
}

bool ordering_draw(u32 slot, std::initializer_list<u32> commands) {
    if (slot >= std::size(ordering_table->slots)) return false;
    const Packet packet = frame_packet(commands);
    if (!packet) return false;
    current_frame().packets += 1;
    ordering_add(ordering_table->slots[slot], packet);
    return true;
}

void sys_ot_link(Packet after) {
    const u32 rest = after[0];
    for (OrderingSlot& slot : ordering_table->slots | std::views::reverse) {
        if (!slot.first) continue;
        set_next(after, slot.first.get().address);
        after = slot.last;
    }
    set_next(after, rest);
}

static const TranslatedFunctions functions(kSys, {
    {0x80042DB4, translated<sys_ot_clear>},
    {0x80042DE4, translated<sys_ot_link>},
});
