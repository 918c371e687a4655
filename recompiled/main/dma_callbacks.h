// A callback for each DMA channel, run when its transfer has ended. The game sets one with sdk_set_dma_callback.
#pragma once
#include "console/calls.h"

enum DmaChannel : u32 { kDmaMdecIn, kDmaMdecOut, kDmaGpu, kDmaCd, kDmaSound, kDmaExtension, kDmaClear, kDmaChannels };

u32 sdk_dma_irq_init(CpuState&);  // called by sdk_callbacks_start; gives the address of the routine that sets a callback
