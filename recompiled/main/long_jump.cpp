// Where a program may come back to from anywhere. The game saves its own such place by hand, so only its tables could
// ask for this.
#include "console/calls.h"

namespace {

struct MipsJmpBuf {
    Ram<u32> ra, sp, fp, s[8], gp;
};

u32 sdk_setjmp(CpuState& cpu, Ptr<MipsJmpBuf> place) {
    place->ra = cpu.ra();
    place->sp = cpu.sp();
    place->fp = cpu.r[30];
    for (u32 i = 0; i < 8; ++i) place->s[i] = cpu.r[16 + i];
    place->gp = cpu.r[28];
    return 0;
}

}  // namespace

static const TranslatedFunctions functions(kMain, {
    {0x8002B1B0, translated<sdk_setjmp>},
});
