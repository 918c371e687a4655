// Files of sounds, and the way from them into the sound chip's memory. Loaded sounds are numbered one after the other.
#pragma once
#include "sdk/memory.h"
#include "sys/sound/sound_manager.h"

struct SoundRecord {
    Ram<u32> samples, size;  // where they lie in the file
    Ram<u16> rate;           // Hz
    Ram<u16> unused;
    Ram<u32> unused2[2];
};
struct SoundBank {
    Ram<s32> count;
    SoundRecord sounds[1];  // as many as there are
};

void sys_snd_load_banks(CpuState&);  // what a match can sound like

constexpr s32 kMenuSounds = -1;  // else those of the front end's 3D screen
void sys_snd_load_menu_bank(CpuState&, s32 screen);

// Both give the number of the file's sounds. `chosen` has a byte for each of them; null: all are loaded.
u16 sys_snd_load_bank_file(CpuState&, s16 file, Bytes chosen);
s32 sys_snd_bank_upload(CpuState&, Ptr<SoundBank>, Bytes chosen);
bool sound_memory_is_full();  // it was for the last sound

void sys_snd_bank_free_all();
void forget_sounds();  // when the chip's memory is free anyway
