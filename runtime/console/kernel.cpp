#include "console/kernel.h"

void kernel_reset() {}
void kernel_boot(CpuState&, std::span<const u8>) {}
void kernel_bios_call(CpuState&, u32) {}
void kernel_syscall(CpuState&) {}
void kernel_exception(CpuState&) {}
