#include "console/interrupts.h"

void irq_raise(u32) {}
void irq_update() {}
bool irq_pending(CpuState&) { return false; }
void sched_start_vblank() {}
u64 ram_hash() { return 0; }
