// The three root counters. Nothing ticks: a counter is the time since it stood at 0, divided by its rate.
#include "console/interrupts.h"
#include "console/scheduler.h"
#include "graphics/gpu.h"

#include <algorithm>

namespace {

// A write sets the low ten bits; the three above them are the counter's own state.
enum Mode : u32 {
    kSync = 1 << 0,
    kSyncMode = 3 << 1,
    kResetAtTarget = 1 << 3,
    kInterruptAtTarget = 1 << 4,
    kInterruptAtEnd = 1 << 5,
    kRepeat = 1 << 6,
    kToggle = 1 << 7,
    kOtherClock = 1 << 8,  // counter 0: dots, counter 1: scan lines
    kEighth = 1 << 9,      // counter 2
    kLineIdle = 1 << 10,   // the interrupt line, low while it asks
    kReachedTarget = 1 << 11,
    kReachedEnd = 1 << 12
};

// The value is worked out from `base` when asked for, so setting a counter means moving its base.
// `fired` holds a counter without kRepeat to one interrupt until its mode is written again.
struct RootCounter {
    u32 mode = kLineIdle, target = 0;
    double base = 0;  // the CPU cycle at which it stood at 0
    bool fired = false, stopped = false;
    u32 held = 0;  // its value while it is stopped
};
RootCounter counters[3];

constexpr double kDotClocks = 0.6307840800995658;  // CPU cycles in a cycle of the video clock

double dot_cycles() {
    const s32 width = gpu_display_mode().width;
    // At a width of 320 a dot takes 8 video clocks, about 5.05 CPU cycles.
    const int clocks = width >= 640 ? 4 : width >= 512 ? 5 : width >= 368 ? 7 : width >= 320 ? 8 : 10;
    return clocks * kDotClocks;
}

double timer_cycles_per_tick(u32 n) {
    const u32 mode = counters[n].mode;
    if (n == 0 && mode & kOtherClock) return dot_cycles();
    if (n == 1 && mode & kOtherClock) return std::max(1u, gpu_cycles_per_line());
    if (n == 2 && mode & kEighth) return 8;
    return 1;
}

// How many values the counter runs through before it is 0 again: a target of 99 gives 100, and a
// target of 0 the full 65536.
u32 wrap(const RootCounter& c) { return c.mode & kResetAtTarget && c.target ? c.target + 1 : 0x10000; }

u32 timer_value(u32 n) {
    const RootCounter& c = counters[n];
    if (c.stopped) return c.held;
    const double ticks = (double(sched_cpu_cycles()) - c.base) / timer_cycles_per_tick(n);
    // A negative double must not be converted to u64, hence the floor at 0.
    return u32(u64(std::max(0.0, ticks)) % wrap(c));
}

void sched_root_counter(u32 slot);

// Arms the counter's event for the moment at which it asks for an interrupt.
void timer_schedule(u32 n) {
    const RootCounter& c = counters[n];
    // Cancelling first leaves one event at most for a counter, however often its registers are
    // written.
    sched_cancel(kTimerEvents + n);
    if (c.stopped || !(c.mode & (kInterruptAtTarget | kInterruptAtEnd))) return;

    const u32 now = timer_value(n);
    const bool past_target = c.mode & kInterruptAtEnd && now >= c.target;
    // With both interrupts wanted and a target of 1000, a value of 400 aims at 1000 and a value of
    // 1200 at 0xFFFF. A counter that resets at its target cannot get past wrap - 1.
    const u32 goal = std::min(c.mode & kInterruptAtTarget && !past_target ? c.target : 0xFFFF, wrap(c) - 1);
    // Standing exactly on the goal counts as a full round, so a repeating counter does not ask
    // again at the same moment.
    const u32 distance = now < goal ? goal - now : goal + wrap(c) - now;
    // The added cycle covers the fraction that the conversion cuts off: three dots of 5.05 cycles
    // make 15.14, and the event comes after 16, when the goal has been reached.
    sched_arm(kTimerEvents + n, u64(distance * timer_cycles_per_tick(n)) + 1, sched_root_counter);
}

void sched_root_counter(u32 slot) {
    const u32 n = slot - kTimerEvents;
    RootCounter& c = counters[n];
    if (c.fired && !(c.mode & kRepeat)) return;

    // The poll point comes a little after the moment itself.
    if (c.mode & kInterruptAtTarget && (c.mode & kResetAtTarget || timer_value(n) >= c.target))
        c.mode |= kReachedTarget;
    if (c.mode & kInterruptAtEnd && !(c.mode & kResetAtTarget)) c.mode |= kReachedEnd;

    if (c.mode & kToggle) c.mode ^= kLineIdle;
    irq_raise(kTimerInterrupts + n);
    c.fired = true;
    if (c.mode & kRepeat) timer_schedule(n);
}

void restart(RootCounter& c) { c.base = double(sched_cpu_cycles()); }

void write_mode(u32 n, u32 mode) {
    RootCounter& c = counters[n];
    // Also clears both reached flags and puts the interrupt line back to idle.
    c.mode = (mode & 0x3FF) | kLineIdle;
    c.fired = false;
    c.held = 0;
    const u32 sync = (mode & kSyncMode) >> 1;
    // Counter 2 stands still in sync modes 0 and 3, and then answers with `held`, which starts at
    // 0.
    c.stopped = n == 2 && mode & kSync && (sync == 0 || sync == 3);
    restart(c);
}

void write_value(u32 n, u32 new_value) {
    RootCounter& c = counters[n];
    restart(c);
    // Moves the base into the past: writing 100 at 8 cycles a tick puts it 800 cycles back, from
    // where timer_value gets 100 again.
    c.base -= timer_cycles_per_tick(n) * (new_value & 0xFFFF);
    if (c.stopped) c.held = new_value & 0xFFFF;
}

}  // namespace

void timer_reset() { std::ranges::fill(counters, RootCounter{}); }

u32 timer_read_reg(u32 offset) {
    const u32 n = offset / 16;
    if (n > 2) return 0;
    RootCounter& c = counters[n];
    switch (offset % 16) {
        case 0: return timer_value(n);
        case 4: {
            const u32 mode = c.mode;
            // Reading the mode clears the reached flags, but the caller still gets them as they
            // were.
            c.mode &= ~(kReachedTarget | kReachedEnd);
            return mode;
        }
        case 8: return c.target;
        default: return 0;
    }
}

void timer_write_reg(u32 offset, u32 new_value) {
    const u32 n = offset / 16;
    if (n > 2) return;
    switch (offset % 16) {
        case 0: write_value(n, new_value); break;
        case 4: write_mode(n, new_value); break;
        case 8: counters[n].target = new_value & 0xFFFF; break;
        default: return;
    }
    // A new value, mode or target moves the moment of the interrupt, so the event is armed afresh.
    timer_schedule(n);
}

void timer_vblank() {
    RootCounter& c = counters[1];
    const u32 sync = (c.mode & kSyncMode) >> 1;
    // Of the sync modes, 1 and 2 start counter 1 again at each vertical blank; its event has to
    // follow the new base.
    if (!(c.mode & kSync) || (sync != 1 && sync != 2)) return;
    restart(c);
    timer_schedule(1);
}
