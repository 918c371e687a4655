// Waiting for a device, which answers within a moment when it is well.
#pragma once
#include "console/cpu.h"
#include "console/scheduler.h"

// Lets the console run until the device has answered. False: it has not in that time, and never will.
template <class Answered>
bool device_answers(CpuState& cpu, Answered answered, double seconds = 0.5) {
    const u64 last = cpu_instructions + sched_instructions(u64(seconds * kCpuClock));
    while (!answered()) {
        if (cpu_instructions > last) return false;
        cpu_wait(cpu);
    }
    return true;
}
