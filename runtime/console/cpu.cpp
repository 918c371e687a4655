#include "console/cpu.h"

void cpu_reset() {}
void cpu_request_soft_reset() {}
bool cpu_soft_reset_requested() { return false; }
void cpu_poll(CpuState&) {}
void cpu_wait(CpuState&) {}
void cpu_call(CpuState&, u32) {}
void cpu_jump(CpuState&, u32, u32) {}
void cpu_interpret(CpuState&, u32) {}
void cpu_run_game(CpuState&) {}
u32 cpu_mfc0(CpuState&, u32) { return 0; }
void cpu_mtc0(CpuState&, u32, u32) {}
void cpu_rfe(CpuState&) {}
