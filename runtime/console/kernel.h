// The console's kernel, in place of its BIOS.
#pragma once
#include "console/cpu.h"

#include <span>

void kernel_reset();
void kernel_boot(CpuState&, std::span<const u8> executable);  // a PS-X EXE into RAM; the CPU ready at its entry
void kernel_bios_call(CpuState&, u32 vector);  // 0xA0, 0xB0 or 0xC0; the function's number is in t1
void kernel_syscall(CpuState&);
void kernel_exception(CpuState&);  // an interrupt is pending: runs its handlers and returns
