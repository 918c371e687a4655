// The way from the mixer to the sound card: blocks in a ring, which the card reads in place. Where the sound breaks off
// or begins, because the card has too little or too much of it, it fades.
#pragma once
#include "host/types.h"

struct SoundBlock {
    static constexpr u32 kFrames = 256;
    s16 samples[kFrames][2];
};

struct SoundCard {
    virtual ~SoundCard() = default;
    virtual u32 queued_blocks() = 0;
    virtual void send(const SoundBlock&) = 0;  // stays as it is until the card has played it
    virtual void set_speed(f64) = 0;
};

class SoundBlocks {
public:
    void add(const s16* frames, u32 count, SoundCard& card);

private:
    static constexpr u32 kBlocks = 32;
    SoundBlock ring_[kBlocks]{}, goes_on_{};  // what would have followed the last block that the card has got
    u32 block_ = 0, frame_ = 0;
    bool breaks_off_ = true;

    void finish(SoundCard& card);
};
