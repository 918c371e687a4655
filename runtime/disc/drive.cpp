#include "disc/drive.h"

void cd_reset() {}
u8 cd_read_reg(u32) { return 0; }
void cd_write_reg(u32, u8) {}
u32 cd_fifo_available() { return 0; }
u32 cd_fifo_read32() { return 0; }
void cd_mix_audio(s16* left, s16* right) { *left = *right = 0; }
