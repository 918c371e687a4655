#include "main/stream_volume.h"

#include "console/io.h"

#include <algorithm>

namespace {

// What the sound chip mixes, and how loud.
struct SpuCommonSettings {
    struct Input {
        Ram<s16> left, right;
        Ram<u32> reverb, mixed;
    };
    Ram<u32> chosen;  // a bit for each setting below
    Ram<s16> left, right;
    Ram<u16> left_mode, right_mode;  // 0: direct, else a sweep
    Ram<s16> left_now, right_now;
    Input cd, external;
};
static_assert(sizeof(SpuCommonSettings) == 40);
constexpr u32 kCdVolumes = 0xC0, kExternalVolumes = 0xC00;

constexpr GameRoutine<void(Ptr<SpuCommonSettings>)> sdk_spu_set_common_attr{0x80024730};

constexpr Ptr<Ram<IoPtr<u16>>> sound_chip{0x80034448};
u16 sound_register(u32 offset) { return (*sound_chip)[offset / 2]; }

// 15 bits with a sign, or a sweep: its kind in the top four bits.
void read_main_volume(u16 value, Ram<s16>& volume, Ram<u16>& mode) {
    const bool sweeps = value & 0x8000;
    mode = sweeps ? std::min(value >> 12, 0xE) - 7 : 0;
    volume = sweeps ? s16(value & 0xFFF) : s16(value << 1) >> 1;
}

void read_input(SpuCommonSettings::Input& input, u32 volumes, u32 control_bits) {
    const u32 control = sound_register(0x1AA) >> control_bits;
    input.left = s16(sound_register(volumes));
    input.right = s16(sound_register(volumes + 2));
    input.reverb = control >> 2 & 1;
    input.mixed = control & 1;
}

void sdk_spu_get_common_attr(Ptr<SpuCommonSettings> settings) {
    read_main_volume(sound_register(0x180), settings->left, settings->left_mode);
    read_main_volume(sound_register(0x182), settings->right, settings->right_mode);
    settings->left_now = s16(sound_register(0x1B8));
    settings->right_now = s16(sound_register(0x1BA));
    read_input(settings->cd, 0x1B0, 0);
    read_input(settings->external, 0x1B4, 1);
}

constexpr s16 kLoudest = 127, kStep = 258;  // of the chip's own volumes

SpuCommonSettings::Input& input_of(Ptr<SpuCommonSettings> settings, u8 input) {
    return input == kCdInput ? settings->cd : settings->external;
}

}  // namespace

void sdk_stream_get_volume(CpuState& cpu, u8 input, Ptr<InputVolume> volume) {
    if (input > kExternalInput) return;
    const StackLocal<SpuCommonSettings> settings(cpu);
    sdk_spu_get_common_attr(settings);
    volume->left = input_of(settings, input).left / kStep;
    volume->right = input_of(settings, input).right / kStep;
}

void sdk_stream_set_volume(CpuState& cpu, u8 input, s16 left, s16 right) {
    if (input > kExternalInput) return;
    const StackLocal<SpuCommonSettings> settings(cpu);
    settings->chosen = input == kCdInput ? kCdVolumes : kExternalVolumes;
    input_of(settings, input).left = s16(std::min(left, kLoudest) * kStep);
    input_of(settings, input).right = s16(std::min(right, kLoudest) * kStep);
    sdk_spu_set_common_attr(cpu, settings);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001FDF4, translated<sdk_stream_get_volume>},
    {0x8001FF04, translated<sdk_stream_set_volume>},
    {0x80028350, translated<sdk_spu_get_common_attr>},
});
