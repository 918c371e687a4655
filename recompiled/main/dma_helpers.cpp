// Two small helpers of the DMA callbacks. The libraries do the same in place, so nothing but the game's tables can ask
// for them.
#include "main/callbacks.h"
#include "main/dma_callbacks.h"

namespace {

u32 sdk_spu_set_dma_callback(CpuState& cpu, u32 callback) { return sdk_set_dma_callback(cpu, kDmaSound, callback); }

s32 sdk_dma_clear_words(Ptr<Ram<u32>> words, u32 count) {
    for (u32 i = 0; i < count; ++i) words[i] = 0;
    return -1;
}

}  // namespace

static const TranslatedFunctions functions(kMain, {
    {0x8002B4B8, translated<sdk_dma_clear_words>},
    {0x8002FF50, translated<sdk_spu_set_dma_callback>},
});
