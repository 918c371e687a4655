/*
 * Writes pitch, volume, sample addresses and envelope of chosen voices, and the registers that
 * hold one bit for each voice. Settings of a single voice's pitch, volume and envelope go straight
 * to the chip. Key, modulation, noise and reverb bits go through voice_bits, which leads to the
 * chip or, while `is_deferred` is set, to the waiting registers; `pending` then notes which groups
 * sdk_spu_flush has to copy.
 */
#include "sdk/sound/sound_voices.h"

#include "sdk/sound/sound_library.h"
#include "sdk/sound/sound_transfer.h"

#include <algorithm>

namespace {

using Settings = SpuVoiceSettings;

// --- One voice -----------------------------------------------------------------------------------

struct Voice {
    const u32 number, row = number * kVoiceRegisters;

    auto operator[](u32 i) const { return sound->chip[row + i]; }
    // `value` has to be shifted into place and fit the field already, as it is not masked here.
    void set_bits(u32 i, u16 field, u32 value) const { (*this)[i] = u16(((*this)[i] & ~field) | value); }
};

// The order matters: the sample's note is stored before the note is converted with it, and it
// stays for later calls. If both pitch and note are chosen, the note wins.
void set_pitch(Voice voice, const Settings& settings) {
    Ram<u16>& sample = sound->sample_note[voice.number];
    if (is_chosen(settings.chosen, Settings::kPitch)) voice[kVoicePitch] = settings.pitch;
    if (is_chosen(settings.chosen, Settings::kSampleNote)) sample = settings.sample_note;
    if (is_chosen(settings.chosen, Settings::kNote))
        voice[kVoicePitch] =
            sdk_snd_note_to_pitch(sample >> 8, sample & 0xFF, settings.note >> 8, settings.note & 0xFF);
}

void set_volume(Voice voice, const Settings& settings) {
    // A sweep that is not chosen counts as 0, which makes volume_word write a plain volume.
    const auto sweep = [&](u32 choice, u16 mode) { return is_chosen(settings.chosen, choice) ? mode : 0; };
    if (is_chosen(settings.chosen, Settings::kLeft))
        voice[kVoiceVolume] = volume_word(settings.left, sweep(Settings::kLeftSweep, settings.left_sweep));
    if (is_chosen(settings.chosen, Settings::kRight))
        voice[kVoiceVolume + 1] = volume_word(settings.right, sweep(Settings::kRightSweep, settings.right_sweep));
}

void set_sample(Voice voice, const Settings& settings) {
    if (is_chosen(settings.chosen, Settings::kStart)) sdk_spu_set_addr_reg(voice.row + kVoiceStart, settings.start);
    if (is_chosen(settings.chosen, Settings::kRepeat)) sdk_spu_set_addr_reg(voice.row + kVoiceRepeat, settings.repeat);
}

// The bits stand above the 7 bits of the rate, before both are shifted by 6. Mode 7 with rate 127
// gives 0x37F << 6 = 0xDFC0. Unlisted modes, and 0 for one not chosen, fall linearly.
u32 sustain_bits(u32 mode) {
    constexpr u32 kExponential = 0x200, kFalls = 0x100;
    switch (mode) {
        case 1: return 0;
        case 5: return kExponential;
        case 7: return kExponential | kFalls;
        default: return kFalls;
    }
}

void set_envelope(Voice voice, const Settings& settings) {
    const auto chosen = [&](u32 choice) { return is_chosen(settings.chosen, choice); };
    const auto at_most = [](u32 limit, u16 value) { return std::min<u32>(value, limit); };

    // The whole registers come first, so that single fields chosen in the same call replace their
    // part of them.
    if (chosen(Settings::kEnvelope)) voice[kVoiceEnvelope] = settings.envelope;
    if (chosen(Settings::kEnvelopeEnd)) voice[kVoiceRelease] = settings.envelope_end;
    if (chosen(Settings::kAttack)) {
        // The top bit of the attack's byte: a rate of 200 is cut to 127, giving 0x7F, or 0xFF in
        // mode 5.
        const u32 exponential = chosen(Settings::kAttackMode) && settings.attack_mode == 5 ? 0x80 : 0;
        voice.set_bits(kVoiceEnvelope, 0xFF00, (exponential | at_most(127, settings.attack)) << 8);
    }
    if (chosen(Settings::kDecay)) voice.set_bits(kVoiceEnvelope, 0x00F0, at_most(15, settings.decay) << 4);
    if (chosen(Settings::kSustain)) {
        const u32 mode = sustain_bits(chosen(Settings::kSustainMode) ? settings.sustain_mode : 0);
        voice.set_bits(kVoiceRelease, 0xFFC0, (mode | at_most(127, settings.sustain)) << 6);
    }
    if (chosen(Settings::kRelease)) {
        const u32 exponential = chosen(Settings::kReleaseMode) && settings.release_mode == 7 ? 0x20 : 0;
        voice.set_bits(kVoiceRelease, 0x003F, exponential | at_most(31, settings.release));
    }
    if (chosen(Settings::kSustainLevel)) voice.set_bits(kVoiceEnvelope, 0x000F, at_most(15, settings.sustain_level));
}

// --- All voices at once --------------------------------------------------------------------------

// The registers with a bit for each voice, or where their values wait while they are deferred.
IoPtr<u16> voice_bits() {
    // The waiting address is moved back by kKeysOn registers of 2 bytes, so the chip's register
    // numbers fit both places; kKeysOn itself lands on the first waiting one.
    return sound->is_deferred ? IoPtr<u16>{waiting_registers.address - kKeysOn * 2} : sound->chip.get();
}
constexpr u32 kWaitingKeys = 1;
// Each pair is 2 registers further on, so the bit doubles: kKeysOff + 2 gives 2, kKeysOff + 4
// gives 4.
constexpr u32 waiting_group(u32 number) { return 1 << (number - kKeysOff) / 2; }  // of the pairs behind the keys

void set_pair(IoPtr<u16> registers, u32 number, u32 voices) {
    registers[number] = u16(voices);
    registers[number + 1] = u16(voices >> 16);
}

void flush(u32 number) {
    for (const u32 half : {number, number + 1}) sound->chip[half] = waiting_registers[half - kKeysOn];
}

u32 sdk_spu_voice_mask_op(u32 change, u32 voices, u32 low, u32 high) {
    const IoPtr<u16> registers = voice_bits();
    // Read from where the result will go, so deferred changes build on each other. Voices 16 to 23
    // are the low byte of the second register.
    const u32 old = registers[low] | (registers[high] & 0xFF) << 16;
    voices &= kEveryVoice;
    switch (change) {
        case kClearVoices: voices = old & ~voices; break;
        case kAddVoices: voices |= old; break;
        case kAssignVoices: break;
        default: return old;
    }
    registers[low] = u16(voices);
    registers[high] = u16(voices >> 16);
    if (sound->is_deferred) sound->pending |= waiting_group(low);
    return voices;
}

}  // namespace

void sdk_spu_set_voice_attr(Ptr<SpuVoiceSettings> settings) {
    for (u32 i = 0; i < kSoundVoices; ++i) {
        // Unlike `chosen`, a mask of 0 means no voice here.
        if (!(settings->voices >> i & 1)) continue;
        const Voice voice{i};
        set_pitch(voice, *settings);
        set_volume(voice, *settings);
        set_sample(voice, *settings);
        set_envelope(voice, *settings);
    }
}

void sdk_spu_set_voice_attr_key_on(Ptr<SpuVoiceSettings> settings) {
    // The settings go first, so that the voice starts with them.
    sdk_spu_set_voice_attr(settings);
    sdk_spu_set_key(kKeyOn, settings->voices);
}

void sdk_spu_set_voice_volume(u32 voice, u16 left, u16 right) {
    // Bit 15 would turn the volume into a sweep.
    Voice{voice}[kVoiceVolume] = left & 0x7FFF;
    Voice{voice}[kVoiceVolume + 1] = right & 0x7FFF;
}

void sdk_spu_set_voice_pitch(u32 voice, u16 pitch) { Voice{voice}[kVoicePitch] = pitch; }

void sdk_spu_set_key(u32 change, u32 voices) {
    if (change != kKeyOff && change != kKeyOn) return;
    const bool on = change == kKeyOn;
    voices &= kEveryVoice;
    set_pair(voice_bits(), on ? kKeysOn : kKeysOff, voices);

    Ram<u32>& keyed_on = sound->is_deferred ? sound->deferred_keyed_on : sound->keyed_on;
    // The key registers take just the voices of this call; this record adds them up.
    keyed_on = on ? keyed_on | voices : keyed_on & ~voices;
    if (!sound->is_deferred) return;
    const u32 opposite = on ? kKeysOff : kKeysOn;
    // The last call wins: a voice keyed on and then off before the flush loses its waiting key-on.
    voice_bits()[opposite] &= u16(~voices);
    voice_bits()[opposite + 1] &= u16(~voices >> 16);
    sound->pending |= kWaitingKeys;
}

u32 sdk_spu_set_reverb_voices(u32 change, u32 voices) {
    return sdk_spu_voice_mask_op(change, voices, kReverbVoices, kReverbVoices + 1);
}

u32 sdk_spu_flush(u32 groups) {
    // Groups that were asked for but have nothing waiting are neither written nor reported.
    const u32 due = sound->pending & (groups ? groups : ~0u);
    sound->pending &= ~due;
    for (const u32 pair : {kModulatedVoices, kNoiseVoices, kReverbVoices})
        if (due & waiting_group(pair)) flush(pair);
    if (due & kWaitingKeys) {
        flush(kKeysOn);
        flush(kKeysOff);
        // Keys are single orders and would be given again at the next flush. The other groups keep
        // their waiting values, since sdk_spu_voice_mask_op reads them as the old state.
        for (u32 i = 0; i < 4; ++i) waiting_registers[i] = 0;
        if (sound->is_deferred) sound->keyed_on = sound->deferred_keyed_on;
    }
    return due;
}

u16 volume_word(s16 volume, u32 sweep) {
    // Without a sweep the sign ends up in bit 14: -1 becomes 0x7FFF.
    if (sweep < 1 || sweep > 7) return volume & 0x7FFF;
    // Sweep 1 gives 0x8000 and sweep 7 gives 0xE000, with the volume as a rate of 0 to 127 below.
    return u16((7 + sweep) << 12 | u32(std::clamp<s16>(volume, 0, 127)));
}

// The factors are 0x8000 times what a pitch grows by: over a number of semitones, and of 128ths of one.
u16 sdk_snd_note_to_pitch(u32 sample_note, u32 sample_fine, u32 note, u32 fine) {
    constexpr Ptr<Ram<u16>> semitone_factors{0x80038DD8}, fine_factors{0x80038DF0};
    constexpr s32 kSemitones = 12;

    // 128 fine steps carry into a semitone: 60 + 100 = 160 is one semitone and 32 steps.
    const u32 fines = (sample_fine + fine) & 0xFFFF;
    const s16 semitones = s16(note - sample_note + (fines >> 7));
    // Rounds downwards for notes below the sample's: -3 semitones become semitone 9 of octave -1,
    // so the table index is not negative.
    const s32 semitone = (semitones % kSemitones + kSemitones) % kSemitones;
    const s32 octave = (semitones - semitone) / kSemitones;
    const u32 pitch = semitone_factors[u32(semitone)] * fine_factors[fines & 0x7F] >> 16;  // two octaves up
    // Returning here also keeps the shift below at 1 or more, which the rounding needs.
    if (octave >= 2) return kFastestPitch;
    // For the sample's own note, 0x8000 * 0x8000 >> 16 is 0x4000, and 2 - 0 places down give
    // 0x1000. The limit of 31 keeps the shift within 32 bits.
    const s32 down = std::min(2 - octave, 31);
    return u16((pitch + (1u << (down - 1))) >> down);
}

static const TranslatedFunctions functions(kMain, {
    {0x80023290, translated<sdk_spu_set_voice_pitch>},
    {0x80023FC0, translated<sdk_spu_flush>},
    {0x80024AB0, translated<sdk_spu_set_voice_attr_key_on>},
    {0x80024AE0, translated<sdk_spu_set_key>},
    {0x80025260, translated<sdk_spu_set_reverb_voices>},
    {0x800253A0, translated<sdk_spu_set_voice_volume>},
    {0x8002BD40, translated<sdk_spu_set_voice_attr>},
    {0x8002C650, translated<sdk_spu_voice_mask_op>},
    {0x8002FF80, translated<sdk_snd_note_to_pitch>},
});
