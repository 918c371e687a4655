#include "console/scheduler.h"

void sched_reset() {}
u64 sched_cpu_cycles() { return 0; }
void sched_arm(u32, u64, EventCallback) {}
void sched_rearm_periodic(u32, u64, EventCallback) {}
void sched_cancel(u32) {}
bool sched_is_armed(u32) { return false; }
u64 sched_cycles_left(u32) { return 0; }
void sched_update_next() {}
void sched_run_due() {}
void timer_reset() {}
u32 timer_read_reg(u32) { return 0; }
void timer_write_reg(u32, u32) {}
void timer_vblank() {}
