// A callback for each DMA channel, run when its transfer has ended. The game sets one with sdk_set_dma_callback.
#pragma once
#include "console/calls.h"

enum DmaChannel : u32 { kDmaMdecIn, kDmaMdecOut, kDmaGpu, kDmaCd, kDmaSound, kDmaExtension, kDmaClear, kDmaChannels };

constexpr u32 kDmaRunning = 1 << 24;                                    // in a channel's control word
constexpr u32 dma_channel_on(u32 channel) { return 8 << 4 * channel; }  // in the word that switches them all

// Called by sdk_callbacks_start. Gives the address of the routine that sets a callback.
u32 sdk_dma_irq_init(CpuState&);
