// The geometry coprocessor.
#pragma once
#include "host/types.h"

void gte_reset();
void gte_execute(u32 command);  // the low 25 bits of the instruction
u32 gte_read_data(u32 reg);
u32 gte_read_control(u32 reg);
void gte_write_data(u32 reg, u32 value);
void gte_write_control(u32 reg, u32 value);

// A wide screen shows more at both sides: the normal of the view's left or right plane turns outwards with it.
void gte_widen_side_plane(s32& x, s32& z);
