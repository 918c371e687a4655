// The chip's 24 voices: what each of them plays, how high, how loud, and when.
#pragma once
#include "console/calls.h"

struct SpuVoiceSettings {
    // What `chosen` names, 0 for all of it
    enum Choice : u32 {
        kLeft = 1 << 0,
        kRight = 1 << 1,
        kLeftSweep = 1 << 2,
        kRightSweep = 1 << 3,
        kPitch = 1 << 4,
        kNote = 1 << 5,
        kSampleNote = 1 << 6,
        kStart = 1 << 7,
        kAttackMode = 1 << 8,
        kSustainMode = 1 << 9,
        kReleaseMode = 1 << 10,
        kAttack = 1 << 11,
        kDecay = 1 << 12,
        kSustain = 1 << 13,
        kRelease = 1 << 14,
        kSustainLevel = 1 << 15,
        kRepeat = 1 << 16,
        kEnvelope = 1 << 17,
        kEnvelopeEnd = 1 << 18
    };

    Ram<u32> voices, chosen;
    Ram<s16> left, right;
    Ram<u16> left_sweep, right_sweep;  // 0: none
    Ram<u32> unused;
    Ram<u16> pitch;        // 0x1000: as fast as the samples were recorded
    Ram<u16> note;         // note and fine tune, a byte each
    Ram<u16> sample_note;  // that sounds at pitch 0x1000
    Ram<u16> unused2;
    Ram<u32> start, repeat;                                   // in the chip's memory
    Ram<u32> attack_mode, sustain_mode, release_mode;         // count together with their rates alone
    Ram<u16> attack, decay, sustain, release, sustain_level;  // rates
    Ram<u16> envelope, envelope_end;                          // as the registers have them
    Ram<u16> unused3;
};
static_assert(sizeof(SpuVoiceSettings) == 64);

void sdk_spu_set_voice_attr(Ptr<SpuVoiceSettings>);
void sdk_spu_set_voice_attr_key_on(Ptr<SpuVoiceSettings>);
void sdk_spu_set_voice_volume(u32 voice, u16 left, u16 right);
void sdk_spu_set_voice_pitch(u32 voice, u16 pitch);

enum KeyChange : u32 { kKeyOff, kKeyOn };
void sdk_spu_set_key(u32 change, u32 voices);

enum MaskChange : u32 { kClearVoices = 0, kAddVoices = 1, kAssignVoices = 8 };
u32 sdk_spu_set_reverb_voices(u32 change, u32 voices);  // gives all that there are then

u16 sdk_snd_note_to_pitch(u32 sample_note, u32 sample_fine, u32 note, u32 fine);
constexpr u16 kFastestPitch = 0x3FFF;

// How a volume stands in its register: 15 bits with a sign, or one of seven sweeps with its rate.
u16 volume_word(s16 volume, u32 sweep);

// What is written for several voices at once can be deferred. Then it waits here for the flush, which gives the groups
// that it has written: 1 keys, 2 pitch modulation, 4 noise, 8 reverb.
u32 sdk_spu_flush(u32 groups);  // 0: all
inline constexpr Ptr<Ram<u16>> waiting_registers{0x80014344};
constexpr u32 kWaitingRegisters = 10;
