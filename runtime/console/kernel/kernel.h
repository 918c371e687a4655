// The console's kernel, in place of its BIOS.
#pragma once
#include "console/cpu.h"

#include <span>

void kernel_reset();

const char* kernel_executable_fault(std::span<const u8> executable);  // why it is no PS-X EXE; null: it is one
void kernel_boot(CpuState&, std::span<const u8> executable);          // into RAM; the CPU ready at its entry

void kernel_bios_call(CpuState&, u32 vector);  // 0xA0, 0xB0 or 0xC0; the function's number is in t1
void kernel_syscall(CpuState&);
void kernel_exception(CpuState&);  // an interrupt is pending: runs its handlers and returns

// For the status report and the watchdog. A call's id is its table and number: 0xB17 for B0:17.
inline u64 kernel_exception_count, kernel_call_count;
inline u32 kernel_last_call;
