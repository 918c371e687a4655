// The console's CPU: its state, its time, and how code at a MIPS address is run.
#pragma once
#include "host/types.h"

struct CpuState {
    u32 r[32], hi, lo, pc, cop0[32];
    u32 pending_return;  // the return address that frames are unwinding to, see below; 0 when none

    u32& v0() { return r[2]; }
    u32& a(std::size_t i) { return r[4 + i]; }
    u32& sp() { return r[29]; }
    u32& ra() { return r[31]; }
    u32& status() { return cop0[12]; }
    u32& cause() { return cop0[13]; }
};
static_assert(sizeof(CpuState) == 272);

inline CpuState cpu_state;
void cpu_reset();

using HostFunction = void (*)(CpuState&);

struct SoftReset {};  // thrown by the poll point, caught by the main loop: the game starts again
void cpu_request_soft_reset();
bool cpu_soft_reset_requested();

// --- Time ------------------------------------------------------------------------------------
// The instruction counter is the console's only clock, and online play needs every machine to
// count alike: so time passes at these places and nowhere else.
//
// A function of the game that works with the CPU charges for itself. One that takes it only to hand it on, as a
// destructor does to that of its base, and the helpers of a file charge nothing: those they call do.

inline u64 cpu_instructions, cpu_next_event;

void cpu_poll(CpuState&);  // devices and interrupts take their turn

inline void cpu_spend(CpuState& cpu, u32 instructions) {
    cpu_instructions += instructions;
    if (cpu_instructions >= cpu_next_event) [[unlikely]]
        cpu_poll(cpu);
}
inline void cpu_enter(CpuState& cpu) { cpu_spend(cpu, 16); }  // first thing in a function that takes the CPU
inline void cpu_turn(CpuState& cpu) { cpu_spend(cpu, 12); }   // in every turn of a loop that can be long

// For every byte, word or letter that a routine goes through. The devices' turn comes at the next poll point: so such
// a routine needs no CpuState, and what its caller has read from RAM stays true.
inline void cpu_block(u32 elements) { cpu_instructions += u64(elements) * 6; }

void cpu_wait(CpuState&);  // a turn of a loop that only waits: on to the next event, at most one scan line

// --- Running code ----------------------------------------------------------------------------

void cpu_call(CpuState&, u32 address);  // as a JAL whose ra is set: translated, interpreted, or the kernel
void cpu_jump(CpuState&, u32 target, u32 return_address);  // out of a function, by a register
void cpu_run_game(CpuState&);                              // the game's main function, to its end

// A non-local return. Code that goes back to another address than its own return address leaves that address in
// pending_return and returns; the frames above it do the same, up to the one that was called with it. C++ functions of
// the game do not look at pending_return: whoever called MIPS code for them (call_at) ends them by cpu_unwind.
[[noreturn]] void cpu_unwind(CpuState&);

u32 cpu_mfc0(CpuState&, u32 reg);
void cpu_mtc0(CpuState&, u32 reg, u32 value);
void cpu_rfe(CpuState&);
void cpu_report_break(u32 address);
void cpu_report_invalid(u32 address);

// --- The interpreter, for code that has no C++ -----------------------------------------------

void cpu_interpret(CpuState&, u32 address);          // as a call
void cpu_execute(CpuState&, u32 address, u32 word);  // one instruction that is no branch
constexpr bool cpu_is_branch(u32 word) {             // nor jump, nor call
    const u32 opcode = word >> 26;
    return opcode == 0 ? (word & 0x3E) == 8 : opcode < 8;
}
