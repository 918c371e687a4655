// The GPU driver's queue. While the GPU is busy, or a draw-sync callback wants to hear of the end, operations wait
// here; the end of a transfer starts the next one.
#pragma once
#include "console/calls.h"
#include "sdk/device_wait.h"

u32 sdk_gpu_drv_reset(u32 mode);

// Every wait for the GPU ends after four seconds. It is then reset, and what was waiting is given up.
constexpr s32 kGpuPatience = 4;
void gpu_give_up(CpuState&);

template <class Condition>
bool gpu_wait_until(CpuState& cpu, Condition condition) {
    if (device_answers(cpu, condition, kGpuPatience)) return true;
    gpu_give_up(cpu);
    return false;
}
