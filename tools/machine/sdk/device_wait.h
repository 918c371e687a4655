// recompiled/sdk/device_wait.h for code that runs on the console itself. Nothing tells it how much time has passed: it
// counts its turns.
#pragma once
#include "console/cpu.h"
#include "console/scheduler.h"

template <class Answered, class Seconds = f64>
[[gnu::always_inline]] inline bool device_answers(CpuState&, Answered answered, Seconds seconds = 0.5,
                                                  void (* /*turn*/)(CpuState&) = cpu_wait) {
    constexpr u32 kTurns = 2'000'000;  // a second has no more
    const u32 most = u32(seconds * kTurns);
    for (u32 i = 0; !answered(); ++i) {
        if (i > most) return false;
        cpu_barrier();
    }
    return true;
}
