// The movie decoder: compressed 16 x 16 blocks in, pixels out.
#pragma once
#include "host/types.h"

void mdec_reset();
u32 mdec_read_reg(u32 port);  // 0 data, 4 status
void mdec_write_reg(u32 port, u32 value);
void mdec_write_data(const u32* words, u32 count);  // from DMA channel 0
bool mdec_out_ready();
void mdec_read_data(u32* words, u32 count);  // to DMA channel 1
