// The GPU driver's queue. While the GPU is busy, or a draw-sync callback wants to hear of the end, operations wait
// here; the end of a transfer starts the next one.
#pragma once
#include "console/calls.h"
#include "sdk/device_wait.h"

// operation(argument, parameter). Of what the argument points to, the first bytes can be copied, at most 84. Gives how
// many are waiting, 0 when this one ran at once.
s32 sdk_gpu_drv_queue(CpuState&, u32 operation, Ptr<Ram<u32>> argument, s32 bytes_to_copy, u32 parameter);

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
