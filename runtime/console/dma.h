// The DMA controller. A transfer runs to its end when it is started.
#pragma once
#include "host/types.h"

void dma_reset();
u32 dma_read_reg(u32 offset);
void dma_write_reg(u32 offset, u32 value);
void dma_retry_mdec_out();  // the movie decoder has output now
