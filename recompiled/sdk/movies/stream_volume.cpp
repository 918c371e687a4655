/*
 * Translates between the 0 to 127 of a movie's volume and the sound chip's own scale, for the CD
 * or the external input. An input out of range changes nothing.
 */
#include "sdk/movies/stream_volume.h"

#include "sdk/sound/sound_mixer.h"

#include <algorithm>

namespace {

using Settings = SpuCommonSettings;

// 127 * 258 = 32766, which just fits an s16.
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
    // The product puts the left and right bits in the chosen input's place. No other field is
    // filled in here, so no other may be named.
    settings->chosen =
        (Settings::kInputLeft | Settings::kInputRight) * (input == kCdInput ? Settings::kCd : Settings::kExternal);
    input_of(settings, input).left = s16(std::min(left, kLoudest) * kStep);
    input_of(settings, input).right = s16(std::min(right, kLoudest) * kStep);
    sdk_spu_set_common_attr(settings);
}

static const TranslatedFunctions functions(kMain, {
    {0x8001FDF4, translated<sdk_stream_get_volume>},
    {0x8001FF04, translated<sdk_stream_set_volume>},
});
