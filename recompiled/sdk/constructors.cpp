#include "sdk/constructors.h"

void sdk_run_ctor_table(CpuState& cpu, Ptr<Ram<u32>> functions, Ptr<Ram<u32>> end) {
    cpu_enter(cpu);
    for (; s32(functions.address) < s32(end.address); functions = functions + 1)
        if (const u32 function = *functions) call_at(cpu, function);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001B6E8, translated<sdk_run_ctor_table>},
});
