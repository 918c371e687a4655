// The interrupt controller, and the vertical blank that beats the frame.
#pragma once
#include "console/cpu.h"

enum Interrupt : u32 {
    kVblankInterrupt = 0,
    kCdInterrupt = 2,
    kDmaInterrupt = 3,
    kTimerInterrupts = 4,  // and 5 and 6
    kControllerInterrupt = 7,
    kSoundInterrupt = 9
};

inline u32 irq_status, irq_mask;  // I_STAT and I_MASK

void irq_raise(u32 line);
void irq_update();  // after a write of either register or of the CPU's status
bool irq_pending(CpuState&);

inline u64 vblank_count;  // since the reset
void sched_start_vblank();
