#include "sdk/vblank.h"

#include "console/interrupts.h"
#include "console/io.h"
#include "console/kernel/kernel_calls.h"
#include "sdk/callbacks.h"
#include "sdk/device_wait.h"
#include "sdk/memory.h"
#include "sdk/print.h"

namespace {

struct VsyncState {
    Ram<IoPtr<u32>> gpu_status, line_counter;
    Ram<u32> last_line, last_blank;  // at the end of the last wait
};
constexpr Ptr<VsyncState> state{0x800323A0};

constexpr Text kTimeOutText{0x80019368};
constexpr u32 kInterlaced = 1 << 22, kField = 1u << 31;

// The counter runs on its own: only a value that is read twice is whole.
u32 read_line_counter() {
    for (;;)
        if (const u32 line = *state->line_counter; line == *state->line_counter) return line;
}

// A blank that does not come in time is taken for lost, and the kernel stops acknowledging it.
void sdk_vsync_wait(CpuState& cpu, u32 target, u32 patience) {
    cpu_enter(cpu);
    const auto has_come = [=] { return s32(*vertical_blanks) >= s32(target); };
    if (device_answers(cpu, has_come, patience)) return;
    sdk_puts(cpu, kTimeOutText);
    bios_set_pad_acknowledge(cpu, false);
    bios_set_counter_acknowledge(cpu, 3, false);
}

// --- What runs at a blank ------------------------------------------------------------------------

constexpr u32 kSlots = 8;
constexpr Ptr<Ram<u32>> slots{0x80034278};  // callbacks, 0: empty
constexpr Ptr<Ram<IoPtr<u32>>> line_counter_mode{0x8003429C};
constexpr u32 kCountScanLines = 0x100;

void sdk_vblank_handler(CpuState& cpu) {
    cpu_enter(cpu);
    *vertical_blanks += 1;
    for (u32 i = 0; i < kSlots; ++i)
        if (const u32 callback = slots[i]) call_at(cpu, callback);
}

u32 sdk_set_vblank_slot(u32 slot, u32 callback) {
    const u32 old = slots[slot];
    if (callback != old) slots[slot] = callback;
    return old;
}

}  // namespace

u32 sdk_install_vblank_handler(CpuState& cpu) {
    cpu_enter(cpu);
    **line_counter_mode = kCountScanLines;
    *vertical_blanks = 0;
    sdk_clear_words(slots, kSlots);
    sdk_set_interrupt_callback(cpu, kVblankInterrupt, address_of<sdk_vblank_handler>());
    return address_of<sdk_set_vblank_slot>();
}

u32 sdk_vsync(CpuState& cpu, s32 mode) {
    cpu_enter(cpu);
    const u32 elapsed = (read_line_counter() - state->last_line) & 0xFFFF;
    if (mode < 0) return *vertical_blanks;
    if (mode == 1) return elapsed;

    const u32 more = mode > 0 ? u32(mode) - 1 : 0;
    sdk_vsync_wait(cpu, state->last_blank + more, more);
    const u32 status = *state->gpu_status;
    sdk_vsync_wait(cpu, *vertical_blanks + 1, 1);
    if (status & kInterlaced) device_answers(cpu, [=] { return ((*state->gpu_status ^ status) & kField) != 0; });

    state->last_blank = *vertical_blanks;
    state->last_line = read_line_counter();
    return elapsed;
}

static const TranslatedFunctions functions(kMain, {
    {0x80020554, translated<sdk_vsync>},
    {0x800206CC, translated<sdk_vsync_wait>},
    {0x800286C0, translated<sdk_install_vblank_handler>},
    {0x80028718, translated<sdk_vblank_handler>},
    {0x80028784, translated<sdk_set_vblank_slot>},
});
