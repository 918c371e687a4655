#include "console/sound/curve.h"
#include "console/sound/sound_chip.h"

#include "host/settings.h"

#include <utility>

constexpr u32 kBlockLength = kBlockSamples << 12;  // of SoundVoice::position

enum BlockFlag : u8 { kLoopEnd = 1, kLoopRepeat = 2, kLoopStart = 4 };

// --- Blocks of compressed samples -----------------------------------------------------------------------------------

// 16 bytes: how the block is packed, its flags, and 28 samples of four bits, each a step from where the last two lead.
static void spu_decode_block(SoundVoice& voice) {
    static constexpr s32 kFilters[][2] = {{0, 0}, {60, 0}, {115, -52}, {98, -55}, {122, -60}};
    spu_check_irq(voice.address);
    const u16* block = &spu_ram(voice.address);
    voice.flags = u8(block[0] >> 8);
    if (voice.flags & kLoopStart) voice.repeat = voice.address;

    const u32 shift = (block[0] & 15) > 12 ? 9 : block[0] & 15;
    const auto& filter = kFilters[std::min(block[0] >> 4 & 7, 4)];
    std::copy_n(voice.samples + kBlockSamples, 3, voice.samples);
    s32 previous = voice.samples[2], before = voice.samples[1];
    for (u32 i = 0; i < kBlockSamples; ++i) {
        const s32 step = s16((block[1 + i / 4] >> i % 4 * 4) << 12) >> shift;
        const s32 sample = spu_clamp(step + ((filter[0] * previous + filter[1] * before + 32) >> 6));
        voice.samples[3 + i] = s16(sample);
        before = std::exchange(previous, sample);
    }
}

static void next_block(u32 v) {
    SoundVoice& voice = spu.voices[v];
    u32 next = voice.address + 16;
    if (voice.flags & kLoopEnd) {
        spu.registers.endx |= 1u << v;
        if (voice.flags & kLoopRepeat) next = voice.repeat;
        else {
            spu_key_off(v);
            voice.level = 0;
        }
    }
    voice.address = next & 0x7FFF0;
    spu_decode_block(voice);
}

// --- Notes ----------------------------------------------------------------------------------------------------------

void spu_key_on(u32 v) {
    SoundVoice& voice = spu.voices[v];
    voice.address = (spu.registers.voices[v].start & 0xFFFE) * 8;
    if (!voice.repeat_is_set) voice.repeat = voice.address;
    spu.registers.endx &= ~(1u << v);
    voice.phase = SoundVoice::attack;
    voice.level = voice.wait = 0;
    voice.position = 0;
    std::ranges::fill(voice.samples, 0);
    spu_decode_block(voice);
}

// --- The envelope: how loud a note is, from its key on to its end ---------------------------------------------------

static void enter(SoundVoice& voice, SoundVoice::Phase phase) {
    voice.phase = phase;
    voice.wait = 0;
}

void spu_key_off(u32 v) {
    if (spu.voices[v].phase != SoundVoice::off) enter(spu.voices[v], SoundVoice::release);
}

// A high shift makes small steps, and then rare ones.
static void move_level(SoundVoice& voice, s32 step, u32 shift, bool exponential) {
    voice.wait = shift > 11 ? (1 << (shift - 11)) - 1 : 0;
    if (shift < 11) step <<= 11 - shift;
    if (exponential && step < 0) step = step * voice.level >> 15;
    if (exponential && step > 0 && voice.level > 0x6000) voice.wait *= 4;
    voice.level = std::clamp(voice.level + step, 0, 0x7FFF);
}

static void spu_adsr_step(SoundVoice& voice, u32 adsr1, u32 adsr2) {
    switch (voice.phase) {
        case SoundVoice::off: break;
        case SoundVoice::attack:
            move_level(voice, 7 - s32(adsr1 >> 8 & 3), adsr1 >> 10 & 31, adsr1 >> 15);
            if (voice.level == 0x7FFF) enter(voice, SoundVoice::decay);
            break;
        case SoundVoice::decay:
            move_level(voice, -8, adsr1 >> 4 & 15, true);
            if (voice.level <= s32((adsr1 & 15) + 1) << 11) enter(voice, SoundVoice::sustain);
            break;
        case SoundVoice::sustain: {
            const s32 step = adsr2 >> 6 & 3;
            move_level(voice, adsr2 >> 14 & 1 ? step - 8 : 7 - step, adsr2 >> 8 & 31, adsr2 >> 15);
            break;
        }
        case SoundVoice::release:
            move_level(voice, -8, adsr2 & 31, adsr2 >> 5 & 1);
            if (voice.level == 0) voice.phase = SoundVoice::off;
            break;
    }
}

// The level of each of the next frames. Gives how many there are: fewer than wanted when the note ends.
static u32 follow_envelope(SoundVoice& voice, const SoundRegisters::Voice& registers, s32* levels, u32 frames) {
    u32 done = 0;
    while (done < frames && voice.phase != SoundVoice::off) {
        u32 lasts = std::min(u32(voice.wait), frames - done);
        voice.wait -= s32(lasts);
        if (lasts == 0) {
            spu_adsr_step(voice, registers.adsr1, registers.adsr2);
            lasts = 1;
        }
        std::fill_n(levels + done, lasts, voice.level);
        done += lasts;
    }
    return done;
}

// --- Playing at any pitch -------------------------------------------------------------------------------------------

static s32 sample_at(const s16* samples, u32 position) {
    const s16* at = samples + (position >> 12);
    return at[2] + ((at[3] - at[2]) * s32(position & 0xFFF) >> 12);
}

static s32 smooth_sample_at(const s16* samples, u32 position) {
    const s16* at = samples + (position >> 12);
    return curve_at(at[0], at[1], at[2], at[3], (position & 0xFFF) * kCurve.kSteps >> 12);
}

// Where in the block the next frames are. Gives how many there are until it ends; the place behind them follows.
static u32 follow_pitch(u32 v, const SoundBatch& batch, u32 first, u32* positions) {
    const u16 pitch = spu.registers.voices[v].pitch;
    const bool is_bent = v > 0 && spu.registers.pitch_modulation >> v & 1;
    u32 position = spu.voices[v].position, frames = 0;
    for (; first + frames < batch.frames && position < kBlockLength; ++frames) {
        positions[frames] = position;
        const u32 step = is_bent ? u16((batch.voices[v - 1][first + frames] + 0x8000) * s16(pitch) >> 15) : pitch;
        position += std::min(step, 0x3FFFu);
    }
    positions[frames] = position;
    return frames;
}

// From block to block: its end may end the note.
void spu_voice_play(u32 v, SoundBatch& batch) {
    const bool is_noise = spu.registers.noise >> v & 1, is_smooth = settings.smooth_sound && !is_noise;
    SoundVoice& voice = spu.voices[v];
    for (u32 first = 0; first < batch.frames && voice.phase != SoundVoice::off;) {
        u32 positions[SoundBatch::kFrames + 1];
        s32 levels[SoundBatch::kFrames];
        const u32 in_block = follow_pitch(v, batch, first, positions);
        const u32 frames = follow_envelope(voice, spu.registers.voices[v], levels, in_block);

        s16 *const plain = batch.voices[v] + first, *const smooth = batch.smooth[v] + first;
        for (u32 i = 0; i < frames; ++i) {
            const s32 sample = is_noise ? batch.noise[first + i] : sample_at(voice.samples, positions[i]);
            plain[i] = s16(sample * levels[i] >> 15);
        }
        if (is_smooth)
            for (u32 i = 0; i < frames; ++i)
                smooth[i] = s16(smooth_sample_at(voice.samples, positions[i]) * levels[i] >> 15);
        else std::copy_n(plain, frames, smooth);

        first += frames;
        voice.position = positions[frames];
        if (voice.position < kBlockLength) continue;
        voice.position -= kBlockLength;
        next_block(v);
    }
    voice.output = batch.voices[v][batch.frames - 1];
}
