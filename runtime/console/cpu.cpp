#include "console/cpu.h"

#include "console/images.h"
#include "console/interrupts.h"
#include "console/kernel/kernel.h"
#include "console/ram.h"
#include "console/scheduler.h"
#include "graphics/gpu.h"
#include "host/log.h"

#include <algorithm>
#include <cstdio>

namespace {

enum Cop0 { kStatus = 12, kCause = 13, kProcessorId = 15 };

bool soft_reset_requested;

struct NonLocalReturn {
    u32 sp;  // what the code that returns has set; locals on the emulated stack change it while frames end
};

// Damaged code may call itself without end.
struct CallDepth {
    static constexpr u32 kMost = 2000;
    static inline u32 depth;
    CallDepth() { ++depth; }
    ~CallDepth() { --depth; }
};

// The kernel's three entries, and the addresses that its tables in low RAM hold for every single function.
void call_kernel(CpuState& cpu, u32 address) {
    const auto table_call = [&](u32 vector, u32 table) {
        cpu.r[9] = (address - table) / 4;
        kernel_bios_call(cpu, vector);
    };
    if (address == 0xA0 || address == 0xB0 || address == 0xC0) return kernel_bios_call(cpu, address);
    if (address >= 0x1000 && address < 0x1400) return table_call(0xA0, 0x1000);
    if (address >= 0x1400 && address < 0x1800) return table_call(0xB0, 0x1400);
    if (address >= 0x1800 && address < 0x1C00) return table_call(0xC0, 0x1800);

    char key[16];
    std::snprintf(key, sizeof key, "kcall%X", address);
    const Ptr<Ram<u32>> table{0x800198D8};  // the game's own table of callbacks, where such an address comes from
    log_once(key,
             "call into kernel memory %08X ignored (ra=%08X a0=%08X v0=%08X v1=%08X tbl=%08X %08X %08X %08X %08X)\n",
             address, cpu.ra(), cpu.a(0), cpu.v0(), cpu.r[3], table[0].get(), table[1].get(), table[2].get(),
             table[3].get(), table[4].get());
}

}  // namespace

void cpu_reset() {
    cpu_state = {};
    cpu_state.status() = 0x40000000;
    cpu_state.cop0[kProcessorId] = 2;
    cpu_instructions = cpu_next_event = 0;
}

void cpu_request_soft_reset() {
    soft_reset_requested = true;
    cpu_next_event = 0;
}
bool cpu_soft_reset_requested() { return soft_reset_requested; }

void cpu_poll(CpuState& cpu) {
    sched_run_due();
    if (soft_reset_requested) {
        soft_reset_requested = false;
        throw SoftReset{};
    }
    if (irq_pending(cpu)) kernel_exception(cpu);
    if (cpu.pending_return) cpu_unwind(cpu);  // an event's handler has returned from the exception that runs
}

void cpu_wait(CpuState& cpu) {
    const u64 line = sched_instructions(gpu_cycles_per_line());
    cpu_spend(cpu, u32(std::clamp(cpu_next_event, cpu_instructions + 1, cpu_instructions + line) - cpu_instructions));
}

void cpu_call(CpuState& cpu, u32 address) {
    const u32 return_address = cpu.ra();
    const CallDepth call;
    if (call.depth > call.kMost) return log_once("depth", "cpu: calls without end, %08X ignored\n", address);

    try {
        if (const u32 physical = address & 0x1FFFFFFF; physical < 0x10000) call_kernel(cpu, physical);
        else if (const HostFunction function = cpu_lookup(address)) function(cpu);
        else cpu_interpret(cpu, address);
    } catch (const NonLocalReturn& unwound) {
        cpu.sp() = unwound.sp;
    }

    if (cpu.pending_return == return_address) cpu.pending_return = 0;  // frames have unwound to here
}

void cpu_jump(CpuState& cpu, u32 target, u32 return_address) {
    if (target != return_address) cpu_call(cpu, target);
}

void cpu_unwind(CpuState& cpu) { throw NonLocalReturn{cpu.sp()}; }

void cpu_run_game(CpuState& cpu) {
    cpu_call(cpu, cpu.pc);
    log_printf("game main returned\n");
}

u32 cpu_mfc0(CpuState& cpu, u32 reg) {
    reg %= 32;
    if (reg == kCause) return (cpu.cause() & ~0x400u) | (irq_status & irq_mask ? 0x400 : 0);
    if (reg == kProcessorId) return 2;
    return cpu.cop0[reg];
}

void cpu_mtc0(CpuState& cpu, u32 reg, u32 value) {
    reg %= 32;
    constexpr u32 kSoftwareInterrupts = 0x300;  // all of Cause that can be written
    if (reg == kCause) cpu.cause() = (cpu.cause() & ~kSoftwareInterrupts) | (value & kSoftwareInterrupts);
    else cpu.cop0[reg] = value;
    if (reg == kStatus) irq_update();
}

void cpu_rfe(CpuState& cpu) {
    cpu.status() = (cpu.status() & ~0xFu) | ((cpu.status() >> 2) & 0xF);
    irq_update();
}

void cpu_report_break(u32 address) { log_once("break", "break instruction at %08X (division by zero?)\n", address); }
void cpu_report_invalid(u32 address) { log_once("inv", "invalid instruction executed at %08X\n", address); }
