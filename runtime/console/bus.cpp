#include "console/bus.h"

void bus_init() {}
void bus_reset() {}
u8 bus_io_read8(u32) { return 0; }
u16 bus_io_read16(u32) { return 0; }
u32 bus_io_read32(u32) { return 0; }
void bus_io_write8(u32, u8) {}
void bus_io_write16(u32, u16) {}
void bus_io_write32(u32, u32) {}
