// The sound processor: 24 voices, reverb and the CD's sound, mixed 32 frames at a time.
#pragma once
#include "host/types.h"

constexpr u64 kSoundPeriod = 0x6000;  // CPU cycles of 32 frames at 44100 Hz

void spu_reset();
void spu_tick(u32 slot);
u16 spu_read_reg(u32 offset);  // from 0x1F801C00
void spu_write_reg(u32 offset, u16 value);
void spu_dma_write(const u8* bytes, u32 size);  // RAM to sound RAM
void spu_dma_read(u8* bytes, u32 size);
