// Packets by depth. What a frame draws is sorted in here, and then linked into the frame's list: the last slot is drawn
// first.
#pragma once
#include "sdk/drawing/gpu_lists.h"

struct OrderingSlot {
    Ram<Packet> last, first;  // `last` means something only while there is a first
};
struct SysOrderingTable {
    OrderingSlot slots[2048];
};
static_assert(sizeof(SysOrderingTable) == 0x4000);
inline constexpr Ptr<SysOrderingTable> ordering_table{0x8004B420};

void sys_ot_clear();
void ordering_add(OrderingSlot&, Packet);  // drawn before the slot's others
void sys_ot_link(Packet after);            // behind this packet
// Takes room in the frame for these commands and adds them. False: the frame is full, or there is no such slot.
bool ordering_draw(u32 slot, std::initializer_list<u32> commands);
