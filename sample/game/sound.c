// Sound: the first voices play the tune, the others the garden's noises in turn.
#include "console.h"

enum { kVoices = 0x1F801C00, kVolume = 0x1F801D80, kKeyOn = 0x1F801D88, kKeyOff = 0x1F801D8C };
enum { kTransferAddress = 0x1F801DA6, kControl = 0x1F801DAA, kTransferMode = 0x1F801DAC, kState = 0x1F801DAE };
enum { kCdVolume = 0x1F801DB0, kEnabled = 0xC001, kToSound = 0x0020, kFirstSample = 0x1010 };
enum { kLeadVoice, kEchoVoice, kHarpVoice, kBassVoice, kDrumVoice, kEffectVoice = 8, kLastVoice = 16 };
enum { kFramesPerStep = 8, kEchoSteps = 3 };

static u32 sample_at[kInstruments];
static const Tune* volatile tune;
static volatile u32 frames, step;
static volatile u8 begins[kLastVoice];  // voices whose registers are ready for a new sound

void sound_load(const Pack* pack) {
    IO16(kControl) = kEnabled;
    IO16(kTransferMode) = 4;
    IO16(kTransferAddress) = kFirstSample / 8;
    IO16(kControl) = kEnabled | kToSound;
    while ((IO16(kState) & 0x30) != kToSound) {
    }
    dma_start(kDmaSound, pack->sound, dma_blocks(kSoundBytes), kDmaToDevice);
    dma_wait(kDmaSound);
    IO16(kControl) = kEnabled;
    for (int i = 0; i < kInstruments; i++) sample_at[i] = kFirstSample + pack->sound_at[i];
    IO32(kVolume) = 0x3FFF3FFF;
    IO32(kCdVolume) = 0x60006000;
}

// Half tones above A1, where an instrument's own tone (a cycle of 56 samples) is 787.5 Hz at pitch 0x1000.
static u32 pitch_of(int note) {
    static const u16 kA6[12] = {9155, 9699, 10276, 10887, 11535, 12221, 12947, 13717, 14533, 15397, 16313, 17283};
    return kA6[note % 12] >> clamp(5 - note / 12, 0, 5);
}

static void voice_play(int voice, int instrument, u32 pitch, s32 left, s32 right) {
    static const u32 kEnvelope[kInstruments] = {
        [kFlute] = 0xCE2A08B9, [kHarp] = 0xCD2B0096,  [kBass] = 0xCE290098, [kBell] = 0xCF2D00AB,
        [kDrum] = 0x0009000F,  [kSnare] = 0x0009000F, [kTick] = 0x0009000F};
    const u32 at = kVoices + voice * 16;
    IO16(at) = left;
    IO16(at + 2) = right;
    IO16(at + 4) = pitch;
    IO16(at + 6) = sample_at[instrument] / 8;
    IO32(at + 8) = kEnvelope[instrument];
    begins[voice] = 1;
}

void sound_play(int instrument, int note, int volume) {
    static int voice = kEffectVoice;
    voice_play(voice, instrument, pitch_of(note), volume, volume);
    if (++voice == kLastVoice) voice = kEffectVoice;
}

void sound_tune(const Tune* wanted) {
    tune = 0;
    frames = step = 0;
    IO32(kKeyOff) = (1 << kEffectVoice) - 1;
    tune = wanted;
}

static void part_play(int voice, int instrument, char sign, int lowest, s32 left, s32 right) {
    if (sign == '.') return;
    const int note = sign <= '9' ? sign - '0' : sign - 'a' + 10;
    voice_play(voice, instrument, pitch_of(lowest + note), left, right);
}

static void tune_step(void) {
    part_play(kLeadVoice, kFlute, tune->lead[step], 24, 0x1800, 0x1400);
    if (step >= kEchoSteps) part_play(kEchoVoice, kFlute, tune->lead[step - kEchoSteps], 24, 0x0300, 0x0900);
    part_play(kHarpVoice, kHarp, tune->harp[step], 24, 0x0700, 0x0C00);
    part_play(kBassVoice, kBass, tune->bass[step], 0, 0x1200, 0x1200);
    switch (tune->drums[step]) {
        case 'k': voice_play(kDrumVoice, kDrum, 0x800, 0x1600, 0x1600); break;
        case 's': voice_play(kDrumVoice, kSnare, 0x800, 0x0A00, 0x0C00); break;
        case 't': voice_play(kDrumVoice, kTick, 0x1000, 0x0500, 0x0400); break;
    }
    if (!tune->lead[++step]) step = 0;
}

// All voices begin with one write: the processor forgets a write that another follows at once.
void sound_tick(void) {
    if (tune && frames++ % kFramesPerStep == 0) tune_step();
    u32 keys = 0;
    for (int voice = 0; voice < kLastVoice; voice++) {
        keys |= begins[voice] << voice;
        begins[voice] = 0;
    }
    if (keys) IO32(kKeyOn) = keys;
}
