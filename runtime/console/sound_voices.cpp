/*
 * Plays one voice at a time into a SoundBatch: decodes its compressed blocks, reads them at the
 * wanted pitch and scales the result by the envelope. spu_key_on decodes a note's first block and
 * starts the attack; spu_voice_play then steps the envelope, takes a sample and advances the
 * position frame by frame, and running off a block's end decodes the next. All of this state stays
 * in spu.voices between batches. A voice bent by its neighbour reads that neighbour's output from
 * the same batch, so voices have to be played in rising order.
 */
#include "console/sound_chip.h"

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
    // A block marked so becomes the place to which a later end block with kLoopRepeat jumps, even
    // over a repeat address kept by spu_key_on.
    if (voice.flags & kLoopStart) voice.repeat = voice.address;

    // Shifts 13 to 15 act as 9. Filter numbers 5 to 7 fall back on the last row, which keeps the
    // index inside the table.
    const u32 shift = (block[0] & 15) > 12 ? 9 : block[0] & 15;
    const auto& filter = kFilters[std::min(block[0] >> 4 & 7, 4)];
    // The old block's last three samples move to the front, so that interpolation can reach back
    // across the border; the last two also seed the prediction.
    std::copy_n(voice.samples + kBlockSamples, 3, voice.samples);
    s32 previous = voice.samples[2], before = voice.samples[1];
    for (u32 i = 0; i < kBlockSamples; ++i) {
        // The four bits land at the top of an s16, which gives them their sign: 15 with shift 12
        // is -4096 >> 12, or -1.
        const s32 step = s16((block[1 + i / 4] >> i % 4 * 4) << 12) >> shift;
        const s32 sample = spu_clamp(step + ((filter[0] * previous + filter[1] * before + 32) >> 6));
        voice.samples[3 + i] = s16(sample);
        before = std::exchange(previous, sample);
    }
}

static void next_block(u32 v) {
    SoundVoice& voice = spu.voices[v];
    // voice.flags still belongs to the block that has just been played; spu_decode_block replaces
    // it below.
    u32 next = voice.address + 16;
    if (voice.flags & kLoopEnd) {
        spu.registers.endx |= 1u << v;
        if (voice.flags & kLoopRepeat) next = voice.repeat;
        else {
            spu_key_off(v);
            // At level 0 the next envelope step finds the release finished and turns the voice
            // off, so the block decoded below is not heard.
            voice.level = 0;
        }
    }
    // Keeps the address on a 16-byte block within 512 KiB: from 7FFF0 the next one is 0.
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
    // Has to come before the decoding, which takes its history from the end of this array;
    // otherwise the old note would leak into the new one.
    std::ranges::fill(voice.samples, 0);
    spu_decode_block(voice);
}

// --- The envelope: how loud a note is, from its key on to its end ---------------------------------------------------

static void enter(SoundVoice& voice, SoundVoice::Phase phase) {
    voice.phase = phase;
    // Drops the wait that the old phase's last step has set, so that the new phase acts on the
    // very next frame.
    voice.wait = 0;
}

void spu_key_off(u32 v) {
    if (spu.voices[v].phase != SoundVoice::off) enter(spu.voices[v], SoundVoice::release);
}

// A high shift makes small steps, and then rare ones.
static void move_level(SoundVoice& voice, s32 step, u32 shift, bool exponential) {
    // Shift 9 turns a step of 7 into 28 on each frame; shift 13 leaves it at 7 and waits three
    // frames after it.
    voice.wait = shift > 11 ? (1 << (shift - 11)) - 1 : 0;
    if (shift < 11) step <<= 11 - shift;
    // Falls in proportion to the level. The shift rounds down, so a level above 0 loses at least 1
    // and a release does reach 0.
    if (exponential && step < 0) step = step * voice.level >> 15;
    if (exponential && step > 0 && voice.level > 0x6000) voice.wait *= 4;
    voice.level = std::clamp(voice.level + step, 0, 0x7FFF);
}

static void spu_adsr_step(SoundVoice& voice, u32 adsr1, u32 adsr2) {
    if (voice.wait > 0) {
        --voice.wait;
        return;
    }
    switch (voice.phase) {
        case SoundVoice::off:
            break;
        case SoundVoice::attack:
            move_level(voice, 7 - s32(adsr1 >> 8 & 3), adsr1 >> 10 & 31, adsr1 >> 15);
            if (voice.level == 0x7FFF) enter(voice, SoundVoice::decay);
            break;
        case SoundVoice::decay:
            move_level(voice, -8, adsr1 >> 4 & 15, true);
            // Low bits of 0 put the threshold at 2048; 15 puts it at 32768, above the highest
            // level, so the decay ends after one step.
            if (voice.level <= s32((adsr1 & 15) + 1) << 11) enter(voice, SoundVoice::sustain);
            break;
        case SoundVoice::sustain: {
            const s32 step = adsr2 >> 6 & 3;
            // Bit 14 picks the direction: steps of 7 to 4 upwards, or -8 to -5 downwards. No level
            // ends this phase; it lasts until a key off.
            move_level(voice, adsr2 >> 14 & 1 ? step - 8 : 7 - step, adsr2 >> 8 & 31, adsr2 >> 15);
            break;
        }
        case SoundVoice::release:
            move_level(voice, -8, adsr2 & 31, adsr2 >> 5 & 1);
            if (voice.level == 0) voice.phase = SoundVoice::off;
            break;
    }
}

// --- Playing at any pitch -------------------------------------------------------------------------------------------

static s32 sample_at(const SoundVoice& voice) {
    const s16* at = voice.samples + (voice.position >> 12);
    // Index 0 lies between the old block's last sample and the new block's first, and index 27
    // ends on the array's last entry.
    return at[2] + ((at[3] - at[2]) * s32(voice.position & 0xFFF) >> 12);
}

// On a curve through four samples (Catmull-Rom) in place of a straight line between two.
static s32 smooth_sample_at(const SoundVoice& voice) {
    const s16* at = voice.samples + (voice.position >> 12);
    const f32 p0 = at[0], p1 = at[1], p2 = at[2], p3 = at[3], t = f32(voice.position & 0xFFF) / 4096;
    // Runs from p1 to p2, one sample behind sample_at, because p3 must already be decoded. It can
    // overshoot its samples, hence the clamp.
    const f32 curve = p1 + 0.5f * t * (p2 - p0 + t * (2 * p0 - 5 * p1 + 4 * p2 - p3 + t * (3 * (p1 - p2) + p3 - p0)));
    return s32(std::clamp(curve, -32768.0f, 32767.0f));
}

static void advance(u32 v, u32 pitch) {
    SoundVoice& voice = spu.voices[v];
    voice.position += std::min(pitch, 0x3FFFu);
    if (voice.position < kBlockLength) return;
    // Subtracting keeps the fraction across the border. Once is enough, as a step is less than
    // four samples long.
    voice.position -= kBlockLength;
    next_block(v);
}

void spu_voice_play(u32 v, SoundBatch& batch) {
    const SoundRegisters::Voice& registers = spu.registers.voices[v];
    const bool is_noise = spu.registers.noise >> v & 1, is_smooth = settings.smooth_sound && !is_noise;
    const bool is_bent = v > 0 && spu.registers.pitch_modulation >> v & 1;
    SoundVoice& voice = spu.voices[v];
    for (u32 i = 0; i < batch.frames && voice.phase != SoundVoice::off; ++i) {
        spu_adsr_step(voice, registers.adsr1, registers.adsr2);
        const s32 sample = is_noise ? batch.noise[i] : sample_at(voice);
        batch.voices[v][i] = s16(sample * voice.level >> 15);
        batch.smooth[v][i] = is_smooth ? s16(smooth_sample_at(voice) * voice.level >> 15) : batch.voices[v][i];
        // Silence from the voice before leaves the pitch as it is, -32768 stops it, and 16384
        // makes 0x1000 into 0x1800.
        advance(v, is_bent ? u16((batch.voices[v - 1][i] + 0x8000) * s16(registers.pitch) >> 15) : registers.pitch);
    }
    // Needs at least one frame in the batch. If the voice went off early, this is what the batch
    // already held there.
    voice.output = batch.voices[v][batch.frames - 1];
}
