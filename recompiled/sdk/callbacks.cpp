/*
 * Receives the console's interrupts and passes them to the handlers installed for their sources.
 * sdk_callbacks_start saves a place to go on from and gives it to the kernel, which enters
 * sdk_callbacks_resume on an interrupt; the dispatcher then runs the handlers and returns from the
 * exception. The public setters go through a table of routines, while the record at state holds
 * the handlers, the bits of the sources that have one, and the saved place. Interrupt handlers can
 * be changed only while the record is marked as started.
 */
#include "sdk/callbacks.h"

#include "console/interrupts.h"
#include "console/io.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/dma_callbacks.h"
#include "sdk/kernel.h"
#include "sdk/memory.h"
#include "sdk/print.h"
#include "sdk/vblank.h"

namespace {

// Who installs callbacks. The start puts in the routines of the vertical blank and of DMA; the others are data.
struct CallbackTable {
    Ram<u32> unused, set_dma, set_interrupt, reset, unused2, set_vsync;
};

struct CallbackHardware {
    Ram<Ptr<CallbackTable>> table;
    Ram<IoPtr<u16>> status, mask;
    Ram<IoPtr<u32>> dma_control;
    Ram<u32> unclaimed;  // entries in a row that found only interrupts without a handler
};
constexpr Ptr<CallbackHardware> hardware{0x80033E78};

// A place in the program that can be gone on from.
struct MipsJmpBuf {
    Ram<u32> ra, sp, fp, s[8], gp;
};

struct CallbackState {
    Ram<u16> started, in_interrupt;
    Ram<u32> handler[kInterruptSources];  // 0: none
    Ram<u16> enabled;                     // a bit for each source that has one
    Ram<u16> stopped_mask;
    Ram<u32> stopped_dma_control;
    MipsJmpBuf context;  // where the kernel goes on when an interrupt comes
};
static_assert(sizeof(CallbackState) == 104);
constexpr Ptr<CallbackState> state{0x80032DF0};
constexpr Ptr<MipsJmpBuf> context = FIELD(state, context);
// 1050 words reach from 0x80032DF0 to 0x80033E58: the record of 104 bytes, then the stack with
// 4016 bytes below its top. The hardware pointers at 0x80033E78 lie behind that and survive the
// clearing.
constexpr u32 kStateWords = 1050;          // with the handlers' stack behind the record
constexpr u32 kHandlerStack = 0x80033E08;  // grows down from here

constexpr Text kNotStartedText{0x8001968C}, kUnclaimedText{0x800196A8};
constexpr u32 kMostUnclaimed = 2048;

// A source counts only if it has a handler, has been raised and is let through by the mask.
u32 pending() { return state->enabled & *hardware->status & *hardware->mask; }

void run_handlers(CpuState& cpu) {
    // Asks again after each pass, so interrupts that came during the handlers are served before
    // the return. A 0 bit written to status acknowledges and a 1 bit changes nothing: source 3
    // writes 0xFFF7.
    while (const u32 sources = pending())
        for (u32 source = 0; source < kInterruptSources; ++source) {
            if (!(sources >> source & 1)) continue;
            *hardware->status = u16(~(1 << source));  // acknowledged first: the handler may see it come again
            // The sources were read before the pass, so an earlier handler may have removed this
            // one by now.
            if (const u32 handler = state->handler[source]) call_at(cpu, handler);
        }
}

void drop_unclaimed(CpuState& cpu) {
    // What is still raised and unmasked after run_handlers is taken to have no handler. It stays
    // pending until the 2050th such entry in a row, which prints a message and clears all sources.
    const u16 status = *hardware->status, mask = *hardware->mask;
    if (!(status & mask)) {
        hardware->unclaimed = 0;
    } else if (++hardware->unclaimed > kMostUnclaimed + 1) {
        sdk_printf(cpu, kUnclaimedText, status, mask);
        hardware->unclaimed = 0;
        *hardware->status = 0;
    }
}

void sdk_interrupt_dispatch(CpuState& cpu) {
    cpu_enter(cpu);
    if (!state->started) {
        sdk_printf(cpu, kNotStartedText, u16(*hardware->status));
        return bios_return_from_exception(cpu);
    }
    state->in_interrupt = 1;
    run_handlers(cpu);
    drop_unclaimed(cpu);
    state->in_interrupt = 0;
    bios_return_from_exception(cpu);
}

u32 finish_start(CpuState& cpu) {
    // The kernel loads this stack pointer with the rest of the place, so handlers run on a stack
    // of their own and not on that of the interrupted code.
    context->sp = kHandlerStack;
    bios_set_custom_exit(cpu, context.address);
    // sdk_set_interrupt_handler changes nothing while this is 0, so it is set before the
    // installers run.
    state->started = 1;
    hardware->table->set_vsync = sdk_install_vblank_handler(cpu);
    hardware->table->set_dma = sdk_dma_irq_init(cpu);
    bios_leave_cd_library(cpu);
    sdk_exit_critical_section(cpu);
    return state.address;
}

// The kernel goes on here with 1 in v0 when an interrupt came.
void sdk_callbacks_resume(CpuState& cpu) {
    cpu_enter(cpu);
    if (cpu.v0()) sdk_interrupt_dispatch(cpu);
    else cpu.v0() = finish_start(cpu);
}

// Saves the registers that a called function must preserve, with the stack pointer and return
// address. This call gives 0; the kernel's later entry at the place brings 1.
u32 sdk_setjmp(CpuState& cpu, Ptr<MipsJmpBuf> place) {
    cpu_enter(cpu);
    place->ra = cpu.ra();
    place->sp = cpu.sp();
    place->fp = cpu.r[30];
    for (u32 i = 0; i < 8; ++i) place->s[i] = cpu.r[16 + i];
    place->gp = cpu.r[28];
    return 0;
}

// While the game has a handler for them, the kernel leaves these interrupts for it to acknowledge.
void set_kernel_acknowledge(CpuState& cpu, u32 source, bool on) {
    switch (source) {
        case kVblankInterrupt:
            bios_set_pad_acknowledge(cpu, on);
            bios_set_counter_acknowledge(cpu, 3, on);
            break;
        case kTimerInterrupts:
        case kTimerInterrupts + 1:
        case kTimerInterrupts + 2: bios_set_counter_acknowledge(cpu, source - kTimerInterrupts, on); break;
    }
}

u32 sdk_set_interrupt_handler(CpuState& cpu, u32 source, u32 handler) {
    cpu_enter(cpu);
    if (source >= kInterruptSources) return 0;
    const u32 old = state->handler[source];
    if (handler == old || !state->started) return old;

    // The mask is 0 during the change, so no interrupt meets a handler without its enabled bit.
    // Installing source 4 on a mask of 0x0009 leaves 0x0019; removing it gives 0x0009 again.
    const u16 bit = u16(1 << source), mask = sdk_swap_interrupt_mask(0);
    state->handler[source] = handler;
    state->enabled = u16(handler ? state->enabled | bit : state->enabled & ~bit);
    set_kernel_acknowledge(cpu, source, handler == 0);
    sdk_swap_interrupt_mask(u16(handler ? mask | bit : mask & ~bit));
    return old;
}

}  // namespace

void sdk_reset_callbacks(CpuState& cpu) { call_at(cpu, hardware->table->reset); }
u32 sdk_set_interrupt_callback(CpuState& cpu, u32 source, u32 handler) {
    cpu_enter(cpu);
    return call_at<u32>(cpu, hardware->table->set_interrupt, source, handler);
}
u32 sdk_set_dma_callback(CpuState& cpu, u32 channel, u32 handler) {
    cpu_enter(cpu);
    return call_at<u32>(cpu, hardware->table->set_dma, channel, handler);
}
u32 sdk_set_vsync_callback(CpuState& cpu, u32 handler) { return sdk_set_vsync_callback_at(cpu, 4, handler); }
u32 sdk_set_vsync_callback_at(CpuState& cpu, u32 position, u32 handler) {
    cpu_enter(cpu);
    return call_at<u32>(cpu, hardware->table->set_vsync, position, handler);
}

bool sdk_in_interrupt() { return state->in_interrupt; }

u16 sdk_swap_interrupt_mask(u16 mask) {
    const u16 old = *hardware->mask;
    *hardware->mask = mask;
    return old;
}

u32 sdk_callbacks_start(CpuState& cpu) {
    cpu_enter(cpu);
    if (state->started) return 0;
    *hardware->mask = 0;
    *hardware->status = 0;
    *hardware->dma_control = 0x33333333;
    // The saved place lies inside the record, so the clearing has to come before sdk_setjmp.
    sdk_clear_words({state.address}, kStateWords);
    sdk_setjmp(cpu, context);
    // Replaces the return address just saved, so that an interrupt enters the resume routine and
    // not the code after sdk_setjmp.
    context->ra = address_of<sdk_callbacks_resume>();
    return finish_start(cpu);
}

// Leaves the handlers in the record and remembers the mask and DMA control for
// sdk_callbacks_restart. The critical section is still entered on return; the restart leaves it.
u32 sdk_callbacks_stop(CpuState& cpu) {
    cpu_enter(cpu);
    if (!state->started) return 0;
    sdk_enter_critical_section(cpu);
    state->stopped_mask = sdk_swap_interrupt_mask(0);
    state->stopped_dma_control = *hardware->dma_control;
    *hardware->status = 0;
    *hardware->dma_control &= 0x77777777;  // every channel off
    bios_set_default_exit(cpu);
    state->started = 0;
    return state.address;
}

u32 sdk_callbacks_restart(CpuState& cpu) {
    cpu_enter(cpu);
    if (state->started) return 0;
    // The stop gave the kernel its default exit, so the saved place is handed over again. The mask
    // and DMA control are also back before interrupts are let in.
    bios_set_custom_exit(cpu, context.address);
    state->started = 1;
    *hardware->mask = state->stopped_mask;
    *hardware->dma_control = state->stopped_dma_control;
    sdk_exit_critical_section(cpu);
    return state.address;
}

static const TranslatedFunctions functions(kMain, {
    {0x80023500, translated<sdk_reset_callbacks>},
    {0x80023530, translated<sdk_set_interrupt_callback>},
    {0x80023560, translated<sdk_set_dma_callback>},
    {0x80023590, translated<sdk_set_vsync_callback>},
    {0x800235C4, translated<sdk_set_vsync_callback_at>},
    {0x80023654, translated<sdk_in_interrupt>},
    {0x8002367C, translated<sdk_swap_interrupt_mask>},
    {0x80023694, translated<sdk_callbacks_start>},
    {0x800236FC, translated<sdk_callbacks_resume>},
    {0x8002376C, translated<sdk_interrupt_dispatch>},
    {0x8002393C, translated<sdk_set_interrupt_handler>},
    {0x80023A84, translated<sdk_callbacks_stop>},
    {0x80023B24, translated<sdk_callbacks_restart>},
    {0x8002B1B0, translated<sdk_setjmp>},
});
