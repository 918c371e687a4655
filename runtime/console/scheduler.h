// Who acts when: devices arm a slot for a moment of the instruction counter, the poll point runs what is due.
#pragma once
#include "host/types.h"

constexpr double kCpuClock = 33868800;  // Hz

enum EventSlot : u32 {
    kVblankEvent = 0,
    kTimerEvents = 1,  // and 2 and 3: the three root counters
    kCdAnswerEvent = 4,
    kCdSectorEvent = 5,
    kSoundEvent = 7,
    kKernelEvent = 9,
    kControllerEvent = 11,
    kEventSlots = 12
};
using EventCallback = void (*)(u32 slot);

void sched_reset();
u64 sched_cpu_cycles();                                          // CPU cycles since the reset
u64 sched_instructions(u64 cycles);                              // how many the CPU runs in that time, at least 1
void sched_arm(u32 slot, u64 cycles, EventCallback);             // once, `cycles` CPU cycles from now
void sched_rearm_periodic(u32 slot, u64 cycles, EventCallback);  // one period after the slot's last moment
void sched_cancel(u32 slot);
bool sched_is_armed(u32 slot);
void sched_update_next();
void sched_run_due();

// The root counters, computed from the clock when somebody looks.
void timer_reset();
u32 timer_read_reg(u32 offset);
void timer_write_reg(u32 offset, u32 value);
void timer_vblank();
