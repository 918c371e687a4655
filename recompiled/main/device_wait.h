// Waiting for a device that answers within a moment when it is well.
#pragma once
#include "console/cpu.h"

// False: it has not answered for half a second, and never will.
template <class Answered>
bool device_answers(CpuState& cpu, Answered answered) {
    constexpr int kScanLines = 8000;
    for (int turns = 0; !answered(); cpu_wait(cpu))
        if (++turns > kScanLines) return false;
    return true;
}
