#include "disc/cd_audio.h"

#include "console/sound/curve.h"
#include "disc/image.h"

#include <algorithm>
#include <array>

namespace {

struct FrameQueue {
    std::array<StereoFrame, kCdAudioRate> frames;
    u32 first = 0, length = 0;

    void push(StereoFrame frame) {
        if (length == frames.size()) take();  // nobody listens: the oldest goes
        frames[(first + length++) % frames.size()] = frame;
    }
    StereoFrame take() {
        if (length == 0) return {};
        const StereoFrame frame = frames[first];
        first = (first + 1) % frames.size();
        --length;
        return frame;
    }
};
FrameQueue queue;

// The ear's queue is a little behind the other, and so knows in time when the sound ends.
constexpr u32 kFade = kCdAudioRate / 200, kDelay = kFade + 32;
FrameQueue smooth_queue;
u32 delay, loudness;  // frames of silence before the queue's; how many of kFade the last one had

StereoFrame resampler_last[3];  // the newest first
u32 resampler_phase;            // how far the next frame lies behind that one, in 44100ths of an input frame

struct XaHistory {
    s32 last, before;
};
XaHistory xa_history[2];  // left, right

}  // namespace

void cd_audio_reset() {
    queue.length = smooth_queue.length = resampler_phase = delay = loudness = 0;
    std::ranges::fill(resampler_last, StereoFrame{});
    std::ranges::fill(xa_history, XaHistory{});
}

// --- The queue -------------------------------------------------------------------------------------------------------

static void push(StereoFrame frame, StereoFrame smooth) {
    queue.push(frame);
    if (smooth_queue.length == 0) delay = kDelay;
    smooth_queue.push(smooth);
}
void cd_audio_push(StereoFrame frame) { push(frame, frame); }

StereoFrame cd_audio_take() { return queue.take(); }

StereoFrame cd_audio_take_smooth() {
    if (smooth_queue.length == 0) return {};
    if (delay > 0) return --delay, StereoFrame{};
    loudness = std::min({loudness + 1, smooth_queue.length, kFade});
    const StereoFrame frame = smooth_queue.take();
    const auto faded = [](s32 sample) { return s16(sample * s32(loudness) / s32(kFade)); };
    return {faded(frame.left), faded(frame.right)};
}

// Linear, and in whole numbers: the pitch is exact, and the same on every machine. The ear gets a curve, which has to
// know a sample more.
void cd_audio_resample(std::span<const StereoFrame> in, u32 rate) {
    const auto between = [](s32 from, s32 to, s32 phase) {
        return s16((s64(from) * kCdAudioRate + s64(to - from) * phase) / s32(kCdAudioRate));
    };
    const auto sample = [&](s64 i) { return i >= 0 ? in[std::size_t(i)] : resampler_last[-1 - i]; };
    u64 at = resampler_phase;
    for (; at / kCdAudioRate < in.size(); at += rate) {
        const s64 i = s64(at / kCdAudioRate);
        const u32 phase = u32(at % kCdAudioRate), step = phase * kCurve.kSteps / kCdAudioRate;
        const StereoFrame first = sample(i - 3), second = sample(i - 2), third = sample(i - 1), last = sample(i);
        push({between(third.left, last.left, s32(phase)), between(third.right, last.right, s32(phase))},
             {curve_at(first.left, second.left, third.left, last.left, step),
              curve_at(first.right, second.right, third.right, last.right, step)});
    }
    resampler_phase = u32(at - in.size() * kCdAudioRate);
    const s64 end = s64(in.size());
    if (end > 0) std::ranges::copy(std::array{sample(end - 1), sample(end - 2), sample(end - 3)}, resampler_last);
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
