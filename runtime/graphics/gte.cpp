#include "graphics/gte.h"

void gte_reset() {}
void gte_execute(u32) {}
u32 gte_read_data(u32) { return 0; }
u32 gte_read_control(u32) { return 0; }
void gte_write_data(u32, u32) {}
void gte_write_control(u32, u32) {}
