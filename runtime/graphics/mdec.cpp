#include "graphics/mdec.h"

void mdec_reset() {}
u32 mdec_read_reg(u32) { return 0; }
void mdec_write_reg(u32, u32) {}
void mdec_write_data(const u32*, u32) {}
bool mdec_out_ready() { return false; }
void mdec_read_data(u32*, u32) {}
