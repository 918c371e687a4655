// The static construction of a source's pool.
//     {0x800CC8A4, translated<pool_statics<task_pool>>},
//     {0x800CC8E8, construct_statics<pool_statics<task_pool>>},
//     {0x800CC90C, destroy_statics<pool_statics<task_pool>>},
#pragma once
#include "battle/objects/pools.h"
#include "sdk/constructors.h"

template <Ptr<IndexPool> pool>
void pool_statics(CpuState& cpu, bool constructs, u32 priority) {
    if (priority != kStaticsPriority) return;
    if (constructs) eng_pool_construct(pool);
    else eng_pool_destruct(cpu, pool, 2);
}
