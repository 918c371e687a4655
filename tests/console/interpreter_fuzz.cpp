// Any bytes are code. Whatever it does to the console's devices, the program stays whole.
#include "fresh_console.h"

#include <algorithm>

extern "C" int LLVMFuzzerTestOneInput(const u8* bytes, std::size_t size) {
    constexpr u32 kCode = 0x80FF0000, kRegisters = 0x1F801000;
    run_on_fresh_console([&] {
        std::fill(memory.ram + 0xFF0000, memory.ram + EmulatedRam::kRamSize, 0);
        std::copy_n(bytes, std::min<std::size_t>(size, 0xF000), memory.ram + 0xFF0000);
        cpu_state.sp() = 0x80FFFFF0;
        cpu_state.ra() = 0xB0000000;
        cpu_state.r[16] = kRegisters;
        cpu_state.r[17] = kCode;
        cpu_call(cpu_state, kCode);
    });
    return 0;
}
