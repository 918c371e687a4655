#include "console/sound.h"

void spu_reset() {}
void spu_tick(u32) {}
u16 spu_read_reg(u32) { return 0; }
void spu_write_reg(u32, u16) {}
void spu_dma_write(const u8*, u32) {}
void spu_dma_read(u8*, u32) {}
