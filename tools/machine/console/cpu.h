#pragma once  // runtime/console/cpu.h for code that runs on the console itself: time passes there without help
#include "host/types.h"
struct CpuState {
    u32 r[32], hi, lo, pc, cop0[32];
    u32& v0() { return r[2]; }
    u32& a(std::size_t i) { return r[4 + i]; }
    u32& sp() { return r[29]; }
    u32& ra() { return r[31]; }
    u32& status() { return cop0[12]; }
};
inline CpuState cpu_state;
using HostFunction = void (*)(CpuState&);
inline void cpu_barrier() { asm volatile("" ::: "memory"); }
inline void cpu_spend(CpuState&, u32) { cpu_barrier(); }
inline void cpu_enter(CpuState&) { cpu_barrier(); }
inline void cpu_turn(CpuState&) { cpu_barrier(); }
inline void cpu_block(u32) { cpu_barrier(); }
inline void cpu_wait(CpuState&) { cpu_barrier(); }
void cpu_jump(CpuState&, u32 target, u32 return_address);
void cpu_mtc0(CpuState&, u32 reg, u32 value);
void cpu_request_soft_reset();
void cpu_report_break(u32 address);
