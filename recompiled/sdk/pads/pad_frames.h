// What a frame says: the game's buffers, how far the library is with each pad, and what to ask it next.
#pragma once
#include "sdk/pads/pad_library.h"

void sdk_pad_exchange_failed(Ptr<PadRecord>);
void sdk_pad_reset_caps(Ptr<PadRecord>);  // the pad counts as new
bool sdk_pad_caps_busy(Ptr<PadRecord>);

// Routines that the engine calls by address.
void sdk_pad_decode_frame(CpuState&, Ptr<PadRecord>);
bool sdk_pad_choose_command(CpuState&, Ptr<PadRecord>);  // true: a multitap's slots choose theirs
void sdk_pad_actuator_enable(Ptr<PadRecord>);
