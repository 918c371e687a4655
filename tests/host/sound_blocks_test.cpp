#include "host/sound_blocks.h"

#include <gtest/gtest.h>
#include <cstdlib>
#include <vector>

namespace {

struct Card final : SoundCard {
    u32 queued = 7;
    std::vector<s16> played;

    u32 queued_blocks() override { return queued; }
    void send(const SoundBlock& block) override {
        for (const s16(&frame)[2] : block.samples) played.push_back(frame[0]);
    }
    void set_speed(f64) override {}
};

// A steady tone's value: whatever steps in what is played was not in the sound.
TEST(SoundBlocks, FadeWhereTheSoundBreaksOff) {
    constexpr s16 kLoud = 12800;
    constexpr u32 kFrames = SoundBlock::kFrames;
    const std::vector<s16> block(2 * kFrames, kLoud);
    Card card;
    SoundBlocks blocks;
    const auto play = [&](u32 queued) {
        card.queued = queued;
        blocks.add(block.data(), kFrames, card);
    };
    for (const u32 queued : {0, 7, 7, 2, 7, 7, 1, 7, 21, 21, 20, 7}) play(queued);
    for (std::size_t i = 1; i < card.played.size(); ++i)
        ASSERT_LE(std::abs(card.played[i] - card.played[i - 1]), kLoud / s32(kFrames)) << i;
    EXPECT_EQ(card.played.size(), (6 + 4 + 5 + 10) * kFrames)
        << "silence for the empty queue, two fillings, ten blocks";
    EXPECT_EQ(card.played.back(), kLoud);
}

}  // namespace
