#include "console/sound/sound_chip.h"

#include "disc/drive.h"
#include "host/hooks.h"
#include "host/pacing.h"
#include "host/platform.h"
#include "host/settings.h"

#include <cmath>
#include <utility>

namespace {

struct Stereo {
    s32 left = 0, right = 0;
    Stereo& operator+=(Stereo other) {
        left += other.left;
        right += other.right;
        return *this;
    }
};
Stereo scale(Stereo sample, Stereo volume) {
    return {spu_scale(sample.left, volume.left), spu_scale(sample.right, volume.right)};
}
Stereo percent(Stereo sample, int part) { return {sample.left * part / 100, sample.right * part / 100}; }

// The volumes of voices and of the whole have 15 bits. Bit 15 asks for a sweep, which counts as full.
s32 sweep_volume(u16 value) { return value & 0x8000 ? 0x7FFF : s16(value << 1); }
Stereo sweep_volume(SoundRegisters::Volume volume) { return {sweep_volume(volume.left), sweep_volume(volume.right)}; }
Stereo plain_volume(SoundRegisters::Volume volume) { return {s16(volume.left), s16(volume.right)}; }

// A shift register whose bits fall out as noise; the control register sets its pace.
void step_noise() {
    const u32 control = spu.registers.control;
    const s32 period = 0x20000 >> (control >> 10 & 15);
    spu.noise_timer -= 4 + s32(control >> 8 & 3);
    if (spu.noise_timer >= 0) return;
    const u32 level = spu.noise_level;
    spu.noise_level = u16(level << 1 | (~(level >> 15 ^ level >> 12 ^ level >> 11 ^ level >> 10) & 1));
    spu.noise_timer += period;
    if (spu.noise_timer < 0) spu.noise_timer += period;
}

void play_noise(SoundBatch& batch) {
    for (u32 i = 0; i < batch.frames; ++i) {
        step_noise();
        batch.noise[i] = s16(spu.noise_level);
    }
}

using Samples = s16[SoundBatch::kFrames];

struct Sums {
    s32 left[SoundBatch::kFrames] = {}, right[SoundBatch::kFrames] = {};

    void add(const Samples& sound, Stereo volume) { add(sound, sound, volume); }
    void add(const Samples& sound_left, const Samples& sound_right, Stereo volume) {
        for (u32 i = 0; i < SoundBatch::kFrames; ++i) {
            left[i] += sound_left[i] * volume.left >> 15;
            right[i] += sound_right[i] * volume.right >> 15;
        }
    }
    // The game sets volumes once a frame: for the ear they move there, without a click.
    void add_moving(const Samples& sound_left, const Samples& sound_right, Stereo from, Stereo to) {
        constexpr s32 kFrames = SoundBatch::kFrames;
        for (s32 i = 0; i < kFrames; ++i) {
            left[i] += sound_left[i] * (from.left + (to.left - from.left) * (i + 1) / kFrames) >> 15;
            right[i] += sound_right[i] * (from.right + (to.right - from.right) * (i + 1) / kFrames) >> 15;
        }
    }
    Stereo operator[](u32 i) const { return {left[i], right[i]}; }
};
Stereo heard_volume[kVoices], heard_cd_volume;  // of the last batch

struct CdBatch {
    Samples left = {}, right = {};

    CdBatch(u32 frames, StereoFrame (*take)()) {
        for (u32 i = 0; i < frames; ++i) {
            const StereoFrame frame = take();
            left[i] = frame.left;
            right[i] = frame.right;
        }
    }
};

// Sound RAM begins with the last 512 samples of the CD and of two voices, for the game to look at.
void capture(s16 cd_left, s16 cd_right, s16 voice1, s16 voice3) {
    const s16 samples[] = {cd_left, cd_right, voice1, voice3};
    for (u32 i = 0; i < 4; ++i) spu_ram(i * 0x400 + spu.capture_position) = u16(samples[i]);
    spu.capture_position = (spu.capture_position + 2) % 0x400;
}

struct UserVolumes {
    int effects = 100, music = 100;
};

// The voices' sum with the CD, the reverb and the volume of it all.
Stereo finish_frame(Stereo dry, Stereo cd, Stereo reverb, UserVolumes user) {
    const u32 control = spu.registers.control;
    dry = percent(dry, user.effects);
    dry += percent(cd, user.music);
    if (!spu.reverb_rests) spu_reverb(spu_clamp(reverb.left), spu_clamp(reverb.right));
    spu.reverb_rests = !spu.reverb_rests;
    dry += percent({spu.reverb_output[0], spu.reverb_output[1]}, user.effects);
    return (control & kAudible) == kAudible ? scale(dry, sweep_volume(spu.registers.main_volume)) : Stereo{};
}

s16 at_user_volume(s32 sample) {
    const int volume = settings.volume;
    return spu_clamp(volume <= 100 ? sample * volume / 100 : spu_soft_clip(sample, volume));
}

}  // namespace

// Louder than full: what goes beyond three quarters of the range is bent into the rest of it.
s32 spu_soft_clip(s32 sample, int volume) {
    constexpr f32 kStraight = 0x6000, kBent = 8191;
    const f32 wanted = f32(sample) * f32(volume) / 100, size = std::fabs(wanted);
    if (size <= kStraight) return s32(wanted);
    return s32(std::copysign(std::tanh((size - kStraight) / kBent) * kBent + kStraight, wanted));
}

static void mix_batch(s16* out, u32 frames, UserVolumes user) {
    SoundBatch batch{.frames = frames};
    Sums dry, music, reverb;
    play_noise(batch);
    for (u32 v = 0; v < kVoices; ++v) {
        if (spu.voices[v].phase == SoundVoice::off) continue;
        spu_voice_play(v, batch);
        const Stereo volume = sweep_volume(spu.registers.voices[v].volume);
        const Stereo before = std::exchange(heard_volume[v], volume);
        if (settings.smooth_sound) dry.add_moving(batch.smooth[v], batch.smooth[v], before, volume);
        else dry.add(batch.smooth[v], volume);
        if (spu.registers.reverb_on >> v & 1) reverb.add(batch.voices[v], volume);
    }
    const u32 control = spu.registers.control;
    const CdBatch cd(frames, cd_mix_audio), smooth_cd(frames, cd_mix_smooth_audio);
    const Stereo cd_volume = control & kCdOn ? plain_volume(spu.registers.cd_volume) : Stereo{};
    const Stereo cd_volume_before = std::exchange(heard_cd_volume, cd_volume);
    if (settings.smooth_sound) music.add_moving(smooth_cd.left, smooth_cd.right, cd_volume_before, cd_volume);
    else music.add(cd.left, cd.right, cd_volume);
    if (control & kCdReverb) reverb.add(cd.left, cd.right, cd_volume);
    for (u32 i = 0; i < frames; ++i) {
        capture(cd.left[i], cd.right[i], batch.voices[1][i], batch.voices[3][i]);
        const Stereo frame = finish_frame(dry[i], music[i], reverb[i], user);
        *out++ = at_user_volume(frame.left);
        *out++ = at_user_volume(frame.right);
    }
}

void spu_mix(u32 frames) {
    // Only online: else the game's own options set the volumes.
    const UserVolumes user =
        net_is_online() ? UserVolumes{settings.effects_volume, settings.music_volume} : UserVolumes{};
    while (frames > 0) {
        s16 samples[2 * SoundBatch::kFrames];
        const u32 count = std::min(frames, SoundBatch::kFrames);
        mix_batch(samples, count, user);
        pace_note_audio(samples, count);
        platform_audio_submit(samples, count);
        frames -= count;
    }
}
