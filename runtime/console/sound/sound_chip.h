// The sound processor from the inside: its registers in the manual's order and names, its memory, and its parts by the
// file that plays them.
#pragma once
#include "host/types.h"

#include <algorithm>
#include <iterator>

constexpr u32 kVoices = 24;
constexpr u32 kBlockSamples = 28;

struct SoundRegisters {
    struct Volume {
        u16 left, right;
    };
    struct Voice {
        Volume volume;
        u16 pitch, start, adsr1, adsr2, level, repeat;
    } voices[kVoices];
    Volume main_volume, reverb_volume;                              // 0x180
    u32 key_on, key_off, pitch_modulation, noise, reverb_on, endx;  // 0x188, a bit a voice
    u16 unused, reverb_start, irq_address, transfer_address;        // 0x1A0
    u16 data, control, transfer_control, status;
    Volume cd_volume, external_volume, current_volume, unused2;  // 0x1B0
    struct Reverb {                                              // 0x1C0; a pair is left, right
        u16 dAPF[2];
        s16 vIIR, vCOMB[4], vWALL, vAPF[2];
        u16 mSAME[2], mCOMB1[2], mCOMB2[2], dSAME[2], mDIFF[2], mCOMB3[2], mCOMB4[2], dDIFF[2], mAPF1[2], mAPF2[2];
        s16 vIN[2];
    } reverb;
    Volume voice_outputs[kVoices];  // 0x200
    u16 unused3[208];
};
static_assert(sizeof(SoundRegisters) == 0x400);

enum SoundControl : u16 {
    kCdOn = 1 << 0,
    kCdReverb = 1 << 2,
    kSoundIrqOn = 1 << 6,
    kReverbWrites = 1 << 7,
    kAudible = 3 << 14  // enabled and not muted
};

struct SoundVoice {
    u32 address, repeat;             // of the block that plays, and of the one that a loop goes back to
    bool repeat_is_set;              // by the game, after it wrote the start address
    u8 flags;                        // the block's
    u32 position;                    // in the block, in 4096ths of a sample
    s16 samples[3 + kBlockSamples];  // the last three of the block before, then the block
    enum Phase { off, attack, decay, sustain, release } phase;
    s32 level, wait;  // the envelope, and the frames until its next step
    s16 output;       // after the envelope, before the volume
};

struct SoundChip {
    SoundRegisters registers;
    u16 ram[0x40000];
    u32 transfer_address;
    bool irq_fired;
    SoundVoice voices[kVoices];
    s32 noise_timer;
    u16 noise_level;
    u32 capture_position;
    u32 reverb_address;
    bool reverb_rests;  // it works on every other frame
    s32 reverb_output[2];
};
inline SoundChip spu;

// The voices play one after the other, a few frames each. The game cannot tell: it does not run in between.
struct SoundBatch {
    static constexpr u32 kFrames = 32;
    u32 frames = kFrames;  // that are wanted
    s16 noise[kFrames] = {};
    s16 voices[kVoices][kFrames] = {};  // after the envelope, before the volume
    s16 smooth[kVoices][kFrames] = {};  // the same for the ear: on a curve, if the player likes that
};

inline u16& spu_ram(u32 address) { return spu.ram[address / 2 % std::size(spu.ram)]; }
inline s32 spu_scale(s32 sample, s32 volume) { return s32(s64(sample) * volume >> 15); }
inline s16 spu_clamp(s32 sample) { return s16(std::clamp(sample, -0x8000, 0x7FFF)); }

// sound.cpp
void spu_check_irq(u32 address);  // whoever touches the IRQ address in sound RAM raises the interrupt

// sound_voices.cpp
void spu_key_on(u32 voice);
void spu_key_off(u32 voice);
void spu_voice_play(u32 voice, SoundBatch&);  // after the voice before it, which may bend its pitch

// sound_reverb.cpp
void spu_reverb(s32 left, s32 right);

// sound_mixer.cpp
void spu_mix(u32 frames);
s32 spu_soft_clip(s32 sample, int volume);
