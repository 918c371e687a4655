// The kernel's interrupt entry, and what the game hangs into it: four chains of handlers, and a way out of its own.
#include "console/interrupts.h"
#include "console/kernel/kernel.h"
#include "console/kernel/kernel_calls.h"
#include "console/kernel/kernel_parts.h"

#include <utility>

namespace {

// The game owns the entries and links them.
struct IrqChainEntry {
    Ram<Ptr<IrqChainEntry>> next;
    Ram<u32> handler;  // runs when the check's answer is not 0, and is given it
    Ram<u32> check;
};
static_assert(sizeof(IrqChainEntry) == 12);

struct MipsJmpBuf {
    Ram<u32> ra, sp, fp, s[8], gp;
};
static_assert(sizeof(MipsJmpBuf) == 48);

constexpr u32 kStack = 0x8000FF00;
constexpr u32 kCounterLines[] = {4, 5, 6, kVblankInterrupt};

struct {
    int depth;  // exceptions under way
    bool over;  // a handler has returned from the innermost
    Ptr<IrqChainEntry> chains[4];
    Ptr<MipsJmpBuf> custom_exit;
    bool acknowledges[4] = {true, true, true, true};  // the root counters' interrupts
} exceptions;

void push_status(CpuState& cpu) {
    cpu.status() = (cpu.status() & ~0x3Fu) | (cpu.status() << 2 & 0x3C);  // interrupts are off now
    cpu.cause() &= ~0x7Cu;                                                // an interrupt it is
}

void serve_counters(CpuState& cpu) {
    for (u32 counter = 0; counter < 4; ++counter) {
        const u32 line = 1 << kCounterLines[counter];
        if (!(irq_status & irq_mask & line)) continue;
        kernel_deliver_event(cpu, 0xF2000000 + counter, 2);
        if (exceptions.over) return;
        if (exceptions.acknowledges[counter]) irq_status &= ~line;
    }
}

void serve_chain(CpuState& cpu, Ptr<IrqChainEntry> entry) {
    constexpr int kLongest = 32;
    for (int i = 0; entry && i < kLongest && !exceptions.over; ++i) {
        const Ptr<IrqChainEntry> next = entry->next;  // read before the game's code runs, which may unlink the entry
        const u32 handler = entry->handler, check = entry->check;
        if (check && kernel_run_handler(cpu, check) && cpu.v0() && handler) {
            cpu.a(0) = cpu.v0();
            kernel_run_handler(cpu, handler);
        }
        entry = next;
    }
}

// The game goes on as if the call that filled the jump buffer had returned 1.
void leave_through(CpuState& cpu, const MipsJmpBuf& buffer) {
    cpu.ra() = buffer.ra;
    cpu.sp() = buffer.sp;
    cpu.r[30] = buffer.fp;
    for (u32 i = 0; i < 8; ++i) cpu.r[16 + i] = buffer.s[i];
    cpu.r[28] = buffer.gp;
    cpu.v0() = 1;
    cpu_call(cpu, cpu.ra());
}

void serve_interrupts(CpuState& cpu) {
    if (irq_status & irq_mask & 1 << kVblankInterrupt) kernel_pads_vblank();
    serve_counters(cpu);
    for (const Ptr<IrqChainEntry>& chain : exceptions.chains) serve_chain(cpu, chain);
    if (exceptions.over) return;
    if (exceptions.custom_exit) leave_through(cpu, *exceptions.custom_exit);
    else irq_status &= ~irq_mask;
}

// --- The game's calls ----------------------------------------------------------------------------

u32 add_to_chain(u32 priority, Ptr<IrqChainEntry> entry) {
    Ptr<IrqChainEntry>& head = exceptions.chains[priority % 4];
    entry->next = head;
    head = entry;
    return 0;
}

u32 remove_from_chain(u32 priority, Ptr<IrqChainEntry> entry) {
    constexpr int kLongest = 64;
    Ptr<IrqChainEntry>& head = exceptions.chains[priority % 4];
    if (head == entry) {
        head = entry->next;
        return 0;
    }
    Ptr<IrqChainEntry> link = head;
    for (int i = 0; link && i < kLongest; ++i, link = link->next) {
        if (link->next.get() != entry) continue;
        link->next = entry->next;
        break;
    }
    return 0;
}

bool set_counter_acknowledge(u32 counter, bool on) { return std::exchange(exceptions.acknowledges[counter % 4], on); }

// All frames between here and the exception end as they do for any non-local return.
constexpr u32 kNowhere = 0xFFFFFFFF;  // no frame was called with it
void return_from_exception(CpuState& cpu) {
    if (!exceptions.depth) return;
    exceptions.over = true;
    cpu.pending_return = kNowhere;
}

void set_default_exit() { exceptions.custom_exit = {}; }
void set_custom_exit(Ptr<MipsJmpBuf> buffer) { exceptions.custom_exit = buffer; }

const KernelFunctions calls({
    {0xB17, translated<return_from_exception>},
    {0xB18, translated<set_default_exit>},
    {0xB19, translated<set_custom_exit>},
    {0xC02, translated<add_to_chain>},
    {0xC03, translated<remove_from_chain>},
    {0xC0A, translated<set_counter_acknowledge>},
});

}  // namespace

bool kernel_run_handler(CpuState& cpu, u32 address) {
    constexpr u32 kArguments = 16;  // a function may keep its first four in its caller's frame
    const u32 sp = cpu.sp();
    cpu.sp() -= kArguments;
    cpu.ra() = 0;
    cpu_call(cpu, address);
    cpu.pending_return = exceptions.over ? kNowhere : 0;  // who leaves a handler by a jump gets no further than here
    cpu.sp() = sp;
    return !exceptions.over;
}

void bios_return_from_exception(CpuState& cpu) {
    cpu.r[9] = 0x17;
    kernel_bios_call(cpu, 0xB0);
    cpu.pending_return = 0;
}

void kernel_exception(CpuState& cpu) {
    ++kernel_exception_count;
    const CpuState interrupted = cpu;
    push_status(cpu);
    cpu.sp() = kStack;
    ++exceptions.depth;
    serve_interrupts(cpu);
    --exceptions.depth;
    exceptions.over = false;
    cpu = interrupted;
    if (irq_pending(cpu)) cpu_next_event = 0;
}

void kernel_exceptions_reset() { exceptions = {}; }
