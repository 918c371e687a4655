// What the game reports, to the console's text output: that is the log.
#pragma once
#include "console/calls.h"

// The format lies in the game's data, and the values on its stack: so this is called as the game's own code calls it.
template <class... Args>
void sdk_printf(CpuState& cpu, Text format, const Args&... args) {
    call_at(cpu, 0x80020944, format, args...);
}
void sdk_puts(CpuState&, Text);
