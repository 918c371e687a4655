// One exchange of bytes with each controller port at every vertical blank.
#pragma once
#include "sdk/pads/pad_library.h"

Ptr<PadRecord> sdk_pad_port_record(u32 pad);  // by the number that pads.h describes

// Routines that the engine calls by address.
void sdk_pad_port_finish(CpuState&, s32 result);
u32 sdk_pad_shift_commands(Ptr<PadRecord> port);
u8 sdk_pad_next_send_byte(Ptr<PadRecord>, bool slots_answer);
