// How the game calls the console's kernel. C++ code uses console/kernel/kernel_calls.h; the stubs that the game's own
// code calls are registered here.
#pragma once
#include "console/calls.h"
#include "sdk/print.h"  // who calls the kernel reports as well

bool sdk_enter_critical_section(CpuState&);  // interrupts off; true when they were on
void sdk_exit_critical_section(CpuState&);

// Interrupts are off while it lives, and then as they were before.
class CriticalSection {
    CpuState& cpu_;
    const bool were_on_;

public:
    explicit CriticalSection(CpuState& cpu) : cpu_(cpu), were_on_(sdk_enter_critical_section(cpu)) {}
    ~CriticalSection() {
        if (were_on_) sdk_exit_critical_section(cpu_);
    }
    CriticalSection(const CriticalSection&) = delete;
};
