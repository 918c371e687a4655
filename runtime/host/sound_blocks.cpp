#include "host/sound_blocks.h"

#include "host/pacing.h"

#include <utility>

static constexpr SoundBlock kSilence{};

static void fade(const SoundBlock& from, const SoundBlock& to, SoundBlock& out) {
    constexpr s32 kFrames = SoundBlock::kFrames;
    for (s32 i = 0; i < kFrames; ++i)
        for (int side = 0; side < 2; ++side)
            out.samples[i][side] = s16((from.samples[i][side] * (kFrames - i) + to.samples[i][side] * i) / kFrames);
}

void SoundBlocks::add(const s16* frames, u32 count, SoundCard& card) {
    for (u32 i = 0; i < count; ++i) {
        s16(&frame)[2] = ring_[block_].samples[frame_];
        frame[0] = frames[2 * i];
        frame[1] = frames[2 * i + 1];
        frame_ = (frame_ + 1) % SoundBlock::kFrames;
        if (frame_ == 0) finish(card);
    }
}

void SoundBlocks::finish(SoundCard& card) {
    SoundBlock& block = ring_[block_];
    const u32 queued = card.queued_blocks();
    const AudioRegulation regulation = pace_audio_regulator(queued * SoundBlock::kFrames);
    card.set_speed(regulation.speed);
    if (!regulation.submit) {  // the block is written over
        if (!std::exchange(breaks_off_, true)) goes_on_ = block;
        return;
    }

    const auto fill_up = [&] {
        for (u32 silent = regulation.silence / SoundBlock::kFrames; silent > 0; --silent) card.send(kSilence);
        goes_on_ = kSilence;
        breaks_off_ = true;
    };
    const bool has_run_dry = queued == 0, runs_dry = regulation.silence > 0 && !has_run_dry;
    if (has_run_dry) fill_up();
    if (std::exchange(breaks_off_, false)) fade(goes_on_, block, block);
    if (runs_dry) fade(block, kSilence, block);
    card.send(block);
    block_ = (block_ + 1) % kBlocks;
    if (runs_dry) fill_up();
}
