#include "console/dma.h"

void dma_reset() {}
u32 dma_read_reg(u32) { return 0; }
void dma_write_reg(u32, u32) {}
void dma_retry_mdec_out() {}
