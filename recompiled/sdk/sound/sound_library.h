// The library that drives the sound chip: its start, and what its files share.
#pragma once
#include "console/calls.h"
#include "console/io.h"

void sdk_spu_init(CpuState&);

constexpr u32 kSoundVoices = 24, kEveryVoice = 0xFFFFFF;  // a bit a voice

// The chip's registers, counted in half-words. Each voice has a row of the first eight.
enum SoundRegister : u32 {
    kVoiceVolume,  // left, right; so are all volumes
    kVoicePitch = 2,
    kVoiceStart,
    kVoiceEnvelope,
    kVoiceRelease,  // sustain as well
    kVoiceLevel,    // of the envelope at the moment; 0: silent
    kVoiceRepeat,
    kVoiceRegisters,

    kMainVolume = 0xC0,
    kReverbDepth = 0xC2,

    // A bit for each voice: 0 to 15, then 16 to 23.
    kKeysOn = 0xC4,
    kKeysOff = 0xC6,
    kModulatedVoices = 0xC8,
    kNoiseVoices = 0xCA,
    kReverbVoices = 0xCC,

    kReverbStart = 0xD1,
    kTransferAddress = 0xD3,
    kTransferData,
    kSoundControl,
    kTransferControl,
    kSoundStatus,
    kCdVolume,
    kExternalVolume = 0xDA,
    kMainVolumeNow = 0xDC,  // while it sweeps
    kReverbRegisters = 0xE0
};

enum SoundControlBits : u16 {
    kCdMixed = 1 << 0,
    kExternalMixed = 1 << 1,
    kCdReverb = 1 << 2,
    kExternalReverb = 1 << 3,
    kTransferByPort = 1 << 4,
    kTransferByDma = 2 << 4,
    kTransferBack = 3 << 4,
    kReverbOn = 1 << 7,
    kSoundOn = 3 << 14  // enabled and not muted
};

struct SpuMemBlock;

// Addresses in the chip's memory count in units of 8 bytes here, and in bytes where the game is concerned.
constexpr u32 kSoundUnit = 8, kSoundMemoryUnits = 0x10000;

struct SoundLibrary {
    Ram<IoPtr<u16>> chip;
    Ram<IoPtr<u32>> dma_address, dma_blocks, dma_control, dma_channels;
    Ram<IoPtr<u32>> bus;  // how long an access to the chip takes

    Ram<u16> transfer_address, unused;
    Ram<u32> transfers_by_port;  // else by DMA
    Ram<u32> unused2;
    Ram<u32> rounds_addresses, unit_bits, unit, unit_mask;
    Ram<u32> transfer_is_over;
    Ram<u32> transfer_callback;  // 0: an event tells the end
    Ram<u32> unused3;
    Ram<u8> silence[16];  // the samples that a resting voice points to
    Ram<u32> transfers_back;
    Ram<u32> last_transfer, last_transfer_blocks;

    Ram<u32> other_libraries[49];

    Ram<u32> most_blocks, last_block;
    Ram<Ptr<SpuMemBlock>> blocks;
    Ram<u32> unused4[3];

    Ram<u32> transfer_event;
    Ram<u32> keyed_on;  // the voices
    Ram<u32> transfer_mode;
    Ram<u32> reverb_is_on, reverb_is_reserved, reverb_start;
    Ram<u32> unused5;
    struct {
        Ram<u32> mode;
        Ram<s16> depth_left, depth_right;
        Ram<u32> delay, feedback;
    } reverb;

    // While this is set, what is written for several voices at once waits for sdk_spu_flush.
    Ram<u32> deferred_keyed_on, pending;
    Ram<u16> sample_note[kSoundVoices];  // note and fine tune that a voice's sample was recorded at
    Ram<u32> is_deferred;

    Ram<u32> event_is_open;
    Ram<u32> unused6[3];
    Ram<u32> reverb_starts[10];  // by mode
};
static_assert(sizeof(SoundLibrary) == 0x80034620 - 0x80034448);
inline constexpr Ptr<SoundLibrary> sound{0x80034448};

// --- For the library's own files -----------------------------------------------------------------

// Which of a record's fields count. The record says so in its first word, 0 for all.
inline bool is_chosen(u32 fields, u32 field) { return fields == 0 || fields & field; }

void sdk_spu_write_reg(u32 number, u32 value, bool in_bytes);
void sdk_spu_delay(CpuState&);
void report_silent_chip(CpuState&, Text waited_for);
