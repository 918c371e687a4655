// The serial port of pads and multitaps, byte by byte as the game's pad code drives it.
#pragma once
#include "host/types.h"

void sio_reset();
u32 sio_read_reg(u32 offset);
void sio_write_reg(u32 offset, u32 value);
