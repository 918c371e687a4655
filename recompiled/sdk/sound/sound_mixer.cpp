/*
 * Sets and reads the volumes that all voices share: the main volume, and the CD and external
 * inputs with their switches for reverb and mixing. Setting touches only what the caller chose,
 * and reading takes the values from the chip's registers. Both inputs go through the same helpers,
 * told apart by register number and control bits.
 */
#include "sdk/sound/sound_mixer.h"

#include "sdk/sound/sound_library.h"
#include "sdk/sound/sound_voices.h"

#include <algorithm>

namespace {

using Settings = SpuCommonSettings;

// The control register holds other switches too, so it is read, changed in one bit and written
// back.
void switch_control(u16 bit, bool on) {
    const u16 control = sound->chip[kSoundControl];
    sound->chip[kSoundControl] = u16(on ? control | bit : control & ~bit);
}

void set_input(const Settings::Input& input, u32 choices, u32 volume, u16 reverb_bit, u16 mixed_bit) {
    if (choices & Settings::kInputLeft) sound->chip[volume] = u16(input.left);
    if (choices & Settings::kInputRight) sound->chip[volume + 1] = u16(input.right);
    if (choices & Settings::kInputReverb) switch_control(reverb_bit, input.reverb != 0);
    if (choices & Settings::kInputMixed) switch_control(mixed_bit, input.mixed != 0);
}

// 15 bits with a sign; or a sweep, whose kind the top four bits tell.
void read_main_volume(u16 value, Ram<s16>& volume, Ram<u16>& sweep) {
    const bool sweeps = value & 0x8000;
    // 0x8 to 0xE in the top four bits become sweeps 1 to 7, and 0xF counts as 0xE. Without the top
    // bit the sweep is 0.
    sweep = sweeps ? std::min(value >> 12, 0xE) - 7 : 0;
    // Bit 14 is the sign of a plain volume, and shifting left and back spreads it: 0x7FFF reads as
    // -1. A sweep keeps its low 12 bits.
    volume = sweeps ? s16(value & 0xFFF) : s16(s16(value << 1) >> 1);
}

void read_input(Settings::Input& input, u32 volume, u16 reverb_bit, u16 mixed_bit) {
    const u16 control = sound->chip[kSoundControl];
    input.left = s16(sound->chip[volume]);
    input.right = s16(sound->chip[volume + 1]);
    input.reverb = (control & reverb_bit) != 0;
    input.mixed = (control & mixed_bit) != 0;
}

}  // namespace

void sdk_spu_set_common_attr(Ptr<Settings> settings) {
    // An empty choice means everything.
    const u32 chosen = settings->chosen ? u32(settings->chosen) : ~0u;
    // A sweep that was not chosen counts as 0, whatever the settings hold.
    const auto sweep = [&](u32 choice, u16 mode) { return chosen & choice ? mode : 0; };
    if (chosen & Settings::kLeft)
        sound->chip[kMainVolume] = volume_word(settings->left, sweep(Settings::kLeftSweep, settings->left_sweep));
    if (chosen & Settings::kRight)
        sound->chip[kMainVolume + 1] =
            volume_word(settings->right, sweep(Settings::kRightSweep, settings->right_sweep));
    // Dividing by the group's lowest bit moves its choices down to where set_input tests them.
    // Bits of higher groups stay above and are ignored.
    set_input(settings->cd, chosen / Settings::kCd, kCdVolume, kCdReverb, kCdMixed);
    set_input(settings->external, chosen / Settings::kExternal, kExternalVolume, kExternalReverb, kExternalMixed);
}

void sdk_spu_get_common_attr(Ptr<Settings> settings) {
    read_main_volume(sound->chip[kMainVolume], settings->left, settings->left_sweep);
    read_main_volume(sound->chip[kMainVolume + 1], settings->right, settings->right_sweep);
    // The volume at this moment, which can differ from the one set while a sweep runs.
    settings->left_now = s16(sound->chip[kMainVolumeNow]);
    settings->right_now = s16(sound->chip[kMainVolumeNow + 1]);
    read_input(settings->cd, kCdVolume, kCdReverb, kCdMixed);
    read_input(settings->external, kExternalVolume, kExternalReverb, kExternalMixed);
}

static const TranslatedFunctions functions(kMain, {
    {0x80024730, translated<sdk_spu_set_common_attr>},
    {0x80028350, translated<sdk_spu_get_common_attr>},
});
