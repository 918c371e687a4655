#include "sdk/dma_callbacks.h"

#include "console/interrupts.h"
#include "console/io.h"
#include "sdk/callbacks.h"
#include "sdk/print.h"

namespace {

struct DmaCallbacks {
    Ram<IoPtr<u32>> interrupt_register;
    Ram<u32> callback[8];  // 0: none
    Ram<IoPtr<u32>> channels;
};
static_assert(sizeof(DmaCallbacks) == 40);
constexpr Ptr<DmaCallbacks> dma{0x80034538};

// The interrupt register: settings, an enable and a flag bit for each channel, and what they sum up to. Writing 1
// clears a flag.
constexpr u32 kSettings = 0x00FFFFFF, kBusError = 1 << 15, kMasterEnable = 1 << 23, kMasterFlag = 1u << 31;
constexpr u32 enable(u32 channel) { return 1 << (16 + channel); }
constexpr u32 flags(u32 word) { return word >> 24 & 0x7F; }

constexpr Text kErrorText{0x80019C88}, kChannelText{0x80019CA4};

void report_error(CpuState& cpu, u32 word) {
    sdk_printf(cpu, kErrorText, word);
    for (u32 channel = 0; channel < kDmaChannels; ++channel)
        sdk_printf(cpu, kChannelText, channel, u32(dma->channels[channel * 4]));
}

void sdk_dma_irq_handler(CpuState& cpu) {
    cpu_enter(cpu);
    while (u32 pending = flags(*dma->interrupt_register))
        for (u32 channel = 0; channel < kDmaChannels; ++channel) {
            if (!(pending >> channel & 1)) continue;
            *dma->interrupt_register = (*dma->interrupt_register & kSettings) | 1 << (24 + channel);
            if (const u32 callback = dma->callback[channel]) call_at(cpu, callback);
        }
    const u32 word = *dma->interrupt_register;
    if ((word & kMasterFlag && !flags(word)) || word & kBusError) report_error(cpu, word);
}

u32 sdk_dma_set_channel_callback(u32 channel, u32 callback) {
    if (channel >= kDmaChannels) return 0;
    const u32 old = dma->callback[channel];
    if (callback == old) return old;
    dma->callback[channel] = callback;
    const u32 word = (*dma->interrupt_register & kSettings) | kMasterEnable;
    *dma->interrupt_register = callback ? word | enable(channel) : word & ~enable(channel);
    return old;
}

}  // namespace

u32 sdk_dma_irq_init(CpuState& cpu) {
    cpu_enter(cpu);
    for (Ram<u32>& callback : dma->callback) callback = 0;
    *dma->interrupt_register = 0;
    sdk_set_interrupt_callback(cpu, kDmaInterrupt, address_of<sdk_dma_irq_handler>());
    return address_of<sdk_dma_set_channel_callback>();
}

static const TranslatedFunctions functions(kMain, {
    {0x8002B240, translated<sdk_dma_irq_init>},
    {0x8002B28C, translated<sdk_dma_irq_handler>},
    {0x8002B40C, translated<sdk_dma_set_channel_callback>},
});
