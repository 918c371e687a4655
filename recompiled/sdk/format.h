// Formatted text in memory.
#pragma once
#include "console/calls.h"

// Returns the number of characters, which a 0 follows. The values lie on the game's stack: so this is called as its own
// code calls it.
template <class... Args>
u32 sdk_sprintf(CpuState& cpu, Text out, Text format, const Args&... args) {
    return call_at<u32>(cpu, 0x80022294, out, format, args...);
}
