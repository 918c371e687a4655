#include "sdk/movies/stream_volume.h"

#include "sdk/sound/sound_library.h"
#include "sdk/sound/sound_mixer.h"

#include <algorithm>

namespace {

using Settings = SpuCommonSettings;

// 15 bits with a sign; or a sweep, whose kind the top four bits tell.
void read_main_volume(u16 value, Ram<s16>& volume, Ram<u16>& sweep) {
    const bool sweeps = value & 0x8000;
    sweep = sweeps ? std::min(value >> 12, 0xE) - 7 : 0;
    volume = sweeps ? s16(value & 0xFFF) : s16(s16(value << 1) >> 1);
}

void read_input(Settings::Input& input, u32 volume, u16 reverb_bit, u16 mixed_bit) {
    const u16 control = sound->chip[kSoundControl];
    input.left = s16(sound->chip[volume]);
    input.right = s16(sound->chip[volume + 1]);
    input.reverb = (control & reverb_bit) != 0;
    input.mixed = (control & mixed_bit) != 0;
}

void sdk_spu_get_common_attr(Ptr<Settings> settings) {
    constexpr u32 kMainVolumeNow = 0xDC;
    read_main_volume(sound->chip[kMainVolume], settings->left, settings->left_sweep);
    read_main_volume(sound->chip[kMainVolume + 1], settings->right, settings->right_sweep);
    settings->left_now = s16(sound->chip[kMainVolumeNow]);
    settings->right_now = s16(sound->chip[kMainVolumeNow + 1]);
    read_input(settings->cd, kCdVolume, kCdReverb, kCdMixed);
    read_input(settings->external, kExternalVolume, kExternalReverb, kExternalMixed);
}

constexpr s16 kLoudest = 127, kStep = 258;  // of the chip's own volumes

Settings::Input& input_of(Ptr<Settings> settings, u8 input) {
    return input == kCdInput ? settings->cd : settings->external;
}

}  // namespace

void sdk_stream_get_volume(CpuState& cpu, u8 input, Ptr<InputVolume> volume) {
    cpu_enter(cpu);
    if (input > kExternalInput) return;
    const StackLocal<Settings> settings(cpu);
    sdk_spu_get_common_attr(settings);
    volume->left = input_of(settings, input).left / kStep;
    volume->right = input_of(settings, input).right / kStep;
}

void sdk_stream_set_volume(CpuState& cpu, u8 input, s16 left, s16 right) {
    cpu_enter(cpu);
    if (input > kExternalInput) return;
    const StackLocal<Settings> settings(cpu);
    settings->chosen =
        (Settings::kInputLeft | Settings::kInputRight) * (input == kCdInput ? Settings::kCd : Settings::kExternal);
    input_of(settings, input).left = s16(std::min(left, kLoudest) * kStep);
    input_of(settings, input).right = s16(std::min(right, kLoudest) * kStep);
    sdk_spu_set_common_attr(settings);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001FDF4, translated<sdk_stream_get_volume>},
    {0x8001FF04, translated<sdk_stream_set_volume>},
    {0x80028350, translated<sdk_spu_get_common_attr>},
});
