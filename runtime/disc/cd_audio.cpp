#include "disc/cd_audio.h"

#include "disc/image.h"

#include <algorithm>
#include <array>

namespace {

std::array<StereoFrame, kCdAudioRate> queue;
u32 queue_first, queue_length;

StereoFrame resampler_last;
u32 resampler_phase;  // how far the next frame lies behind that one, in 44100ths of an input frame

struct XaHistory {
    s32 last, before;
};
XaHistory xa_history[2];  // left, right

}  // namespace

void cd_audio_reset() {
    queue_first = queue_length = resampler_phase = 0;
    resampler_last = {};
    std::ranges::fill(xa_history, XaHistory{});
}

// --- The queue -------------------------------------------------------------------------------------------------------

void cd_audio_push(StereoFrame frame) {
    if (queue_length == queue.size()) cd_audio_take();  // nobody listens: the oldest goes
    queue[(queue_first + queue_length++) % queue.size()] = frame;
}

StereoFrame cd_audio_take() {
    if (queue_length == 0) return {};
    const StereoFrame frame = queue[queue_first];
    queue_first = (queue_first + 1) % queue.size();
    --queue_length;
    return frame;
}

// Linear, and in whole numbers: the pitch is exact, and the same on every machine.
void cd_audio_resample(std::span<const StereoFrame> in, u32 rate) {
    const auto between = [](s32 from, s32 to, s32 phase) {
        return s16((s64(from) * kCdAudioRate + s64(to - from) * phase) / s32(kCdAudioRate));
    };
    u64 at = resampler_phase;
    for (; at / kCdAudioRate < in.size(); at += rate) {
        const u64 i = at / kCdAudioRate;
        const s32 phase = s32(at % kCdAudioRate);
        const StereoFrame from = i ? in[i - 1] : resampler_last, to = in[i];
        cd_audio_push({between(from.left, to.left, phase), between(from.right, to.right, phase)});
    }
    resampler_phase = u32(at - in.size() * kCdAudioRate);
    if (!in.empty()) resampler_last = in.back();
}

// --- XA-ADPCM --------------------------------------------------------------------------------------------------------

namespace {

constexpr u32 kGroups = 18, kGroupSize = 128, kUnitSamples = 28;

// A sound group holds eight units of 4-bit samples or four of 8-bit ones, interleaved word by word.
s32 sample_at(const u8* group, u32 unit, u32 i, bool eight_bits) {
    const u8* word = group + 16 + i * 4;
    if (eight_bits) return s16(word[unit] << 8);
    return s16((word[unit / 2] >> unit % 2 * 4) << 12);
}

void decode_unit(const u8* group, u32 unit, bool eight_bits, XaHistory& history, s16* out, u32 step) {
    static constexpr s32 kFilters[4][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}};
    const u8 parameter = group[4 + unit];
    const auto& filter = kFilters[parameter >> 4 & 3];
    const u32 shift = (parameter & 15) > 12 ? 9 : parameter & 15;
    for (u32 i = 0; i < kUnitSamples; ++i, out += step) {
        const s32 prediction = (history.last * filter[0] + history.before * filter[1] + 32) >> 6;
        const s32 sample = std::clamp((sample_at(group, unit, i, eight_bits) >> shift) + prediction, -32768, 32767);
        history = {sample, history.last};
        *out = s16(sample);
    }
}

}  // namespace

XaCoding xa_coding(const u8* sector) {
    const u8 coding = sector[kSubheaderAt + 3];
    return {(coding & 3) == 1, (coding >> 4 & 3) == 1, (coding >> 2 & 3) == 1 ? 18900u : 37800u};
}

std::span<const StereoFrame> xa_decode(const u8* sector) {
    static std::array<StereoFrame, 4032> frames;
    const XaCoding coding = xa_coding(sector);
    const u32 units = coding.eight_bits ? 4 : 8;
    StereoFrame* out = frames.data();
    for (u32 i = 0; i < kGroups; ++i) {
        const u8* group = sector + kSectorDataAt + i * kGroupSize;
        for (u32 unit = 0; unit < units; ++unit) {
            const bool right = coding.stereo && unit % 2;
            decode_unit(group, unit, coding.eight_bits, xa_history[right], right ? &out->right : &out->left, 2);
            if (!coding.stereo)
                for (u32 k = 0; k < kUnitSamples; ++k) out[k].right = out[k].left;
            if (!coding.stereo || right) out += kUnitSamples;
        }
    }
    return {frames.data(), coding.frames()};
}
