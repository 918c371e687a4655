// The CD-ROM drive: its registers, answers, interrupts and data, and the sound that comes from the disc.
#pragma once
#include "disc/cd_audio.h"

void cd_reset();
u8 cd_read_reg(u32 port);  // 0 to 3
void cd_write_reg(u32 port, u8 value);
bool cd_reads_data();     // the game waits for a file, as far as the drive can tell
u32 cd_fifo_available();  // bytes of data that wait
u32 cd_fifo_read32();
void cd_fifo_read_bytes(u8* out, u32 size);  // zeros behind the last
StereoFrame cd_mix_audio();         // the next frame of XA or CD-DA sound at 44100 Hz; zeros when there is none
StereoFrame cd_mix_smooth_audio();  // the same for the ear

// The lid is opened and closed again: what is being read breaks off. Only tests do this to a player's disc.
void cd_open_lid();
