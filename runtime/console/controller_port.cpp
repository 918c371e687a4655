#include "console/controller_port.h"

void sio_reset() {}
u32 sio_read_reg(u32) { return 0; }
void sio_write_reg(u32, u32) {}
