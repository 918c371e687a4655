// Any bytes are code. Whatever it does to the console's devices, the program stays whole.
#include "console/bus.h"
#include "console/dma.h"
#include "console/images.h"
#include "console/kernel.h"
#include "console/scheduler.h"

#include <algorithm>

extern "C" int LLVMFuzzerTestOneInput(const u8* bytes, std::size_t size) {
    constexpr u32 kCode = 0x80FF0000, kRegisters = 0x1F801000;
    static const bool started = [] {
        bus_init();
        cpu_build_registry();
        return true;
    }();
    (void)started;
    cpu_reset();
    sched_reset();
    dma_reset();
    kernel_reset();
    std::fill(memory.ram + 0xFF0000, memory.ram + EmulatedRam::kRamSize, 0);
    std::copy_n(bytes, std::min<std::size_t>(size, 0xF000), memory.ram + 0xFF0000);

    sched_arm(6, 100'000, [](u32) { cpu_request_soft_reset(); });
    cpu_state.sp() = 0x80FFFFF0;
    cpu_state.ra() = 0xB0000000;
    cpu_state.r[16] = kRegisters;
    cpu_state.r[17] = kCode;
    try {
        cpu_call(cpu_state, kCode);
    } catch (const SoftReset&) {
    }
    return 0;
}
