// The questions to a pad that has entered its configuration: which modes and motors it has.
#pragma once
#include "sdk/pads/pad_library.h"

// Commands go out with the next frame.
void sdk_pad_set_command(Ptr<PadRecord>, u8 command, Ptr<Ram<u8>> parameters, u8 count);
void sdk_pad_ask_configure(Ptr<PadRecord>, u8 enter);

void sdk_pad_caps_query_default(Ptr<PadRecord>);
bool sdk_pad_caps_reply_default(Ptr<PadRecord>);  // true: on to the next question
