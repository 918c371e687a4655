// What an executable or an overlay wants to have run before its other functions.
#pragma once
#include "console/calls.h"

void sdk_run_ctor_table(CpuState&, Ptr<Ram<u32>> functions, Ptr<Ram<u32>> end);  // zeros are skipped

// The static objects of a part of an image: one function makes or destroys them all, and two without parameters stand
// in the image's tables.
//     {0x800CC8E8, construct_statics<game_task_pool_statics>}, {0x800CC90C, destroy_statics<game_task_pool_statics>},
constexpr u32 kStaticsPriority = 0xFFFF;  // with any other they do nothing
template <void (*Statics)(CpuState&, bool constructs, u32 priority)>
void construct_statics(CpuState& cpu) {
    Statics(cpu, true, kStaticsPriority);
}
template <void (*Statics)(CpuState&, bool constructs, u32 priority)>
void destroy_statics(CpuState& cpu) {
    Statics(cpu, false, kStaticsPriority);
}
