// How the game calls the console's kernel. C++ code uses console/kernel_calls.h; the stubs that the game's own code
// calls are registered here.
#pragma once
#include "console/calls.h"

bool sdk_enter_critical_section(CpuState&);  // interrupts off; true when they were on
void sdk_exit_critical_section(CpuState&);

// To the console's text output, which is the log. The format lies in the game's data.
template <class... Args>
void sdk_printf(CpuState& cpu, Text format, Args... args) {
    call_at(cpu, 0x80020944, format, args...);
}
inline constexpr GameRoutine<u32(Text)> sdk_puts{0x800287E0};
