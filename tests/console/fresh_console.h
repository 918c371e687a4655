// Runs a fuzz target's program with CPU, clock, DMA and kernel as they are after start-up, and ends it after a while.
// Memory stays as the program before has left it: clearing all of it would take most of the time.
#pragma once
#include "console/bus.h"
#include "console/dma.h"
#include "console/images.h"
#include "console/kernel/kernel.h"
#include "console/scheduler.h"

template <class Program>
void run_on_fresh_console(Program program) {
    [[maybe_unused]] static const bool is_built = (bus_init(), cpu_build_registry(), true);
    cpu_reset();
    sched_reset();
    dma_reset();
    kernel_reset();
    sched_arm(6, 100'000, [](u32) { cpu_request_soft_reset(); });
    try {
        program();
    } catch (const SoftReset&) {
    }
}
