// Waiting for a device, which answers within a moment when it is well. The CPU's time measures it: vertical blanks are
// not counted while interrupts are off.
#pragma once
#include "console/cpu.h"
#include "console/scheduler.h"

// Lets the console run until the device has answered. False: it has not in that time, and never will.
// Who waits for less than a scan line takes cpu_turn for a turn.
template <class Answered>
bool device_answers(CpuState& cpu, Answered answered, f64 seconds = 0.5, void (*turn)(CpuState&) = cpu_wait) {
    const u64 last = cpu_instructions + sched_instructions(u64(seconds * kCpuClock));
    while (!answered()) {
        if (cpu_instructions > last) return false;
        turn(cpu);
    }
    return true;
}
