// The picture's size, and video memory as a whole.
#pragma once
#include "sys/frames.h"

// A width, and whether there are 480 lines in place of 240. With 240 the frames lie below each other in video memory;
// with 480 they share one place, and the display shows every other line of it.
enum DisplayMode : u8 { kWidth256, kWidth320, kWidth384, kWidth512, kWidth640, kInterlaced = 0x40 };

void sys_gpu_init(CpuState&);
void sys_display_setup(CpuState&, u8 mode);
void sys_clear_screen(CpuState&, bool shown_after);  // both frames

// Until the GPU has drawn everything and the next vertical blank has come. The next frame's blanks count from there.
void wait_for_blank(CpuState&);
