// The game's music: a file on the disc with eight channels, of which the drive plays one and passes over the others.
#pragma once
#include "console/calls.h"

constexpr s16 kLengthOfChannel = -1;  // sounds->music_length: as the file's own table says

void sys_xa_open(CpuState&, Text file, u32 lengths);  // which table of lengths goes with the file
void sys_xa_play(CpuState&, u8 channel, bool again_and_again);
void sys_xa_stop(CpuState&);
void sys_xa_resume(CpuState&);  // goes on where it was
void sys_xa_fade_out(CpuState&);

void sys_xa_mix_full(CpuState&);
void sys_xa_monitor(CpuState&);  // once a frame: looks for the end
