/*
 * Tests the picture enlarger from the bottom up. The fast network code is compared with a plain
 * loop over the same stored weights, then come whole pictures, their keys and scales, and last the
 * background jobs with their disk cache. The job tests share global state, so they clear or reset
 * it themselves and poll as a renderer would: look up, submit if unseen, then look up again until
 * the answer is no longer pending.
 */
#include "graphics/upscaler/upscaler_network.h"

#include "graphics/upscaler/upscaler_weights.h"
#include "host/files.h"
#include "host/platform.h"
#include "host/settings.h"

#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>
#include <random>

namespace {

// The same seed gives the same texels and so the same key. They are opaque, so no block is refused
// as empty.
std::vector<u32> block(int width, int height, u32 seed) {
    std::vector<u32> texels(std::size_t(width) * height);
    std::minstd_rand random(seed);
    for (u32& texel : texels) texel = 0xFF000000 | (u32(random()) & 0xF8F8F8);
    return texels;
}

// --- The network ------------------------------------------------------------------------------------

// What the stored weights mean, without a thought for speed: [y][x][channel].
std::vector<f64> plain_network(std::vector<f64> in, int width, int height) {
    const u16* stored = ai_stored_weights;
    for (int layer = 0; layer < 18; ++layer) {
        const int inputs = layer == 0 ? 3 : 64, outputs = layer == 17 ? 48 : 64;
        // A layer is stored as its weights, one bias per output and one slope per output; the last
        // layer has no slopes, so the pointer advances less there.
        const u16 *weights = stored, *bias = weights + outputs * inputs * 9, *slope = bias + outputs;
        stored = layer == 17 ? slope : slope + outputs;
        std::vector<f64> kernel(bias - weights), out(std::size_t(width) * height * outputs);
        std::transform(weights, bias, kernel.begin(), ai_half_to_float);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                for (int o = 0; o < outputs; ++o) {
                    f64 sum = ai_half_to_float(bias[o]);
                    for (int place = 0; place < 9; ++place) {
                        const int from_x = x + place % 3 - 1, from_y = y + place / 3 - 1;
                        // Neighbours outside the picture count as 0, which is the same as leaving
                        // them out of the sum.
                        if (from_x < 0 || from_y < 0 || from_x >= width || from_y >= height) continue;
                        const f64 *from = &in[(from_y * width + from_x) * inputs],
                                  *weight = &kernel[o * inputs * 9 + place];
                        // The weights are ordered by output, then input, then place in the 3 by 3
                        // square, so the next input is 9 further on.
                        for (int i = 0; i < inputs; ++i) sum += from[i] * weight[i * 9];
                    }
                    // Negative sums are scaled by the slope of their channel rather than cut off;
                    // the last layer gives its sums unchanged.
                    if (layer < 17 && sum < 0) sum *= ai_half_to_float(slope[o]);
                    out[(y * width + x) * outputs + o] = sum;
                }
        in = std::move(out);
    }
    // Shows that the layer sizes above use up the stored weights exactly.
    EXPECT_EQ(stored, ai_stored_weights + kAiWeights);
    return in;
}

TEST(UpscalerNetwork, EveryInstructionSetGivesWhatAPlainLoopGives) {
    constexpr int kWidth = 11, kHeight = 8;  // 6 + 3 + 1 + 1 texels at a time, and rows enough for two threads
    AiTensor input(kWidth, kHeight, 3);
    std::vector<f64> plain;
    std::minstd_rand random(1);
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            for (int c = 0; c < 3; ++c) plain.push_back(input.texel(x, y)[c] = f32(random() % 256) / 255);
    plain = plain_network(plain, kWidth, kHeight);

    std::vector<AiConvRow*> sets{ai_conv_row_sse2};
    // A processor without AVX2 could not run that row function, so there just the SSE2 one is
    // tested.
    if (ai_use_avx2()) sets.push_back(ai_conv_row_avx2);
    for (AiConvRow* const set : sets) {
        AiTensor work[2] = {{kWidth, kHeight, kAiChannels}, {kWidth, kHeight, kAiChannels}};
        ASSERT_TRUE(ai_network_run(input, work, 2, {}, set));
        f64 furthest = 0;
        // i counts channels, then texels, then rows: 530 is channel 2 of texel 0 in row 1. The
        // network's output is taken from the second work tensor.
        for (int i = 0; i < kWidth * kHeight * 48; ++i)
            furthest = std::max(furthest, std::abs(work[1].texel(i / 48 % kWidth, i / 48 / kWidth)[i % 48] - plain[i]));
        EXPECT_LT(furthest, 1e-4) << (set == ai_conv_row_avx2);  // a colour step is 4e-3
    }
}

TEST(UpscalerNetwork, ReadsEveryKindOfHalf) {
    const std::pair<u16, f32> cases[] = {{0x0000, 0.0f},        {0x3C00, 1.0f},     {0xC100, -2.5f},
                                         {0x7BFF, 65504.0f},    {0x0400, 0x1p-14f}, {0x0001, 0x1p-24f},
                                         {0x83FF, -0x3FFp-24f}, {0xFC00, -INFINITY}};
    for (const auto& [bits, value] : cases) EXPECT_EQ(ai_half_to_float(bits), value) << std::hex << bits;
    // Stands apart because NaN is not equal to itself.
    EXPECT_TRUE(std::isnan(ai_half_to_float(0x7E00)));
}

TEST(UpscalerNetwork, RedrawsABlockWithoutItsSurroundings) {
    std::vector<u32> texels(17 * 14, 0xFF4080C0);
    const AiPicture flat = ai_upscale_picture(texels, 17, 14, 1);
    // Six texels on each side serve as surroundings and are not part of the result: (17 - 12) * 4
    // = 20 by (14 - 12) * 4 = 8.
    ASSERT_EQ(flat.texels.size(), 20u * 8);
    EXPECT_EQ(flat.width, 20u);
    for (const u32 texel : flat.texels) {
        EXPECT_EQ(texel >> 24, 255u);
        for (int shift = 0; shift < 24; shift += 8)
            EXPECT_NEAR(int(texel >> shift & 255), int(texels[0] >> shift & 255), 12);
    }
    // A transparent half: its outline is soft, and no colour of hidden texels shines through.
    for (int i = 0; i < 17 * 14; ++i)
        if (i % 17 >= 8) texels[i] = 0x0000FF00;
    const AiPicture half = ai_upscale_picture(texels, 17, 14, 1);
    ASSERT_EQ(half.texels.size(), 20u * 8);
    // The result begins at source column 6, and the transparent half at column 8, which is output
    // column 8. Texel 0 is thus well inside the opaque half and texel 19 well inside the other.
    EXPECT_GT(half.texels[0] >> 24, 240u);
    EXPECT_LT(half.texels[19] >> 24, 16u);
    // The visible green is 128, about half of full alpha, so green has to shrink along with alpha.
    // The hidden green of 255 would break this bound where alpha is low.
    for (const u32 texel : half.texels) EXPECT_LE(texel >> 8 & 255, (texel >> 24) * 3 / 5 + 8);

    std::stop_source stop;
    stop.request_stop();
    EXPECT_TRUE(ai_upscale_picture(texels, 17, 14, 1, stop.get_token()).texels.empty());
    // At 12 wide nothing is left between the two margins. The 13 by 13 block below is large enough
    // but wholly transparent, and gives nothing either.
    EXPECT_TRUE(ai_upscale_picture(block(12, 13, 1), 12, 13, 1).texels.empty());
    EXPECT_TRUE(ai_upscale_picture(std::vector<u32>(13 * 13), 13, 13, 1).texels.empty());
}

// --- Pictures ---------------------------------------------------------------------------------------

TEST(Upscaler, KeysNameTexelsAndShape) {
    const std::vector<u32> zeros(13 * 14);
    EXPECT_NE(ai_texel_key(zeros, 13, 14), ai_texel_key(zeros, 14, 13));
    // Texture packs name their files by it, so it must stay what it is.
    const u32 texels[] = {0xFF0000FF, 0};
    // The shape goes in first, width above height, here 2 by 1. The key is worked out here a
    // second time, so a change to the function shows up.
    u64 key = (u64(2) << 32 | 1) ^ 0x9E3779B97F4A7C15;
    for (const u32 texel : texels) {
        key = (key ^ texel) * 1099511628211u;
        key ^= key >> 29;
    }
    EXPECT_EQ(ai_texel_key(texels, 2, 1), key);
}

TEST(Upscaler, PicturesFitEveryScale) {
    AiPicture picture{.width = 4, .height = 4, .texels = {}, .scaled = {}};
    // Red rises by 0x40 per column and green by 0x40 per row, which makes the averages below easy
    // to follow.
    for (u32 i = 0; i < 16; ++i) picture.texels.push_back(0xFF000000 | i % 4 * 0x40 | i / 4 * 0x4000);
    std::vector<u32> scratch;
    // The stored texels are already at scale 4, so they are returned themselves and not a copy.
    EXPECT_EQ(&ai_picture_at_scale(picture, 4, scratch), &picture.texels);
    // Each result is the mean of 2 by 2 texels: red 0 and 0x40 give 0x20, 0x80 and 0xC0 give 0xA0.
    EXPECT_EQ(ai_picture_at_scale(picture, 2, scratch),
              (std::vector<u32>{0xFF002020, 0xFF0020A0, 0xFF00A020, 0xFF00A0A0}));
    ai_keep_scale(picture, 8);
    const std::vector<u32>& large = ai_picture_at_scale(picture, 8, scratch);
    EXPECT_EQ(&large, &picture.scaled);
    ASSERT_EQ(large.size(), 64u);
    EXPECT_EQ(large[0], 0xFF000000);
    EXPECT_EQ(large[9], 0xFF001010);  // a quarter of the way to the next in both directions
    EXPECT_EQ(large[63], 0xFF00C0C0);
}

// --- Jobs -------------------------------------------------------------------------------------------

struct Asked {
    AiLookup answer;
    const AiPicture* picture;
};
// The picture may be used just when the answer is ready; otherwise the pointer need not have been
// set.
Asked ask(u64 key) {
    Asked asked;
    asked.answer = ai_lookup(key, asked.picture, 2);
    return asked;
}
Asked wait_for(u64 key) {  // as the renderer does, frame by frame
    Asked asked = ask(key);
    // Gives up after 6000 rounds of 5 ms, about half a minute. The answer is then still pending,
    // and the caller's check fails instead of hanging.
    for (int frame = 0; frame < 6000 && asked.answer == AiLookup::pending; ++frame) {
        platform_sleep(5);
        ai_frame_poll();
        asked = ask(key);
    }
    return asked;
}

TEST(Upscaler, APictureIsDrawnOnceAndThenReadFromDisk) {
    ai_cache_clear();
    const std::vector<u32> texels = block(14, 13, 1);
    const u64 key = ai_texel_key(texels, 14, 13);
    while (ask(key).answer == AiLookup::pending) platform_sleep(1);  // the cache looks through its folder
    ASSERT_EQ(ask(key).answer, AiLookup::unseen);
    EXPECT_EQ(ai_submit(key, texels, 14, 13, 2), nullptr);
    EXPECT_EQ(ask(key).answer, AiLookup::pending);
    const Asked drawn = wait_for(key);
    ASSERT_EQ(drawn.answer, AiLookup::ready);
    // Without its margins the block is 2 by 1, so at scale 2 it has 4 by 2 texels.
    EXPECT_EQ(drawn.picture->scaled.size(), 2u * 2 * 2 * 1);
    // A copy, since the resets below may do away with the picture behind the pointer.
    const std::vector<u32> first = drawn.picture->texels;

    char name[24];
    std::snprintf(name, sizeof name, "%016llx.bin", (unsigned long long)key);
    const std::string path = program_folder() + "aicache/" + name;
    while (!files_exists(path)) platform_sleep(1);
    do {  // the file is there a moment before the cache knows
        // Drops what is in memory, so that the next lookup has to turn to the disk. As long as the
        // cache does not know the file, the key is unseen and the reset is repeated.
        ai_reset();
    } while (ask(key).answer == AiLookup::unseen);
    const Asked read = wait_for(key);
    ASSERT_EQ(read.answer, AiLookup::ready);
    EXPECT_EQ(read.picture->texels, first);

    files_write(path, std::vector<u8>(1000, 7));
    ai_reset();
    // The unreadable file first makes the key pending, then unseen instead of failed, which lets
    // the caller submit it again.
    EXPECT_EQ(wait_for(key).answer, AiLookup::unseen);  // so it is drawn again
    EXPECT_FALSE(files_exists(path));
}

u64 submit(int side, u32 seed) {
    const std::vector<u32> texels = block(side, side, seed);
    const u64 key = ai_texel_key(texels, u32(side), u32(side));
    ai_submit(key, texels, side, side, 4);
    return key;
}

TEST(Upscaler, DrawsOnlyWhatIsStillWanted) {
    // The setting is global and is not put back here, so it also holds for tests that run later in
    // the same program.
    settings.ai_disk_cache_mb = 0;
    ai_reset();
    std::vector<u64> keys;
    const auto count = [&](AiLookup answer) {
        return std::count_if(keys.begin(), keys.end(), [&](u64 key) { return ask(key).answer == answer; });
    };
    for (u32 seed = 100; seed < 130; ++seed) {
        keys.push_back(submit(40, seed));
        // Submitting a key again must not take a second place in the queue; otherwise 24 places
        // would hold just 12 pictures.
        submit(40, seed);
    }
    EXPECT_GE(count(AiLookup::pending), 24);  // as many may wait; the oldest went
    // Of 30 pictures 24 may wait, which leaves 6. The lower bound of 3 allows for some that have
    // already been taken up.
    EXPECT_GE(count(AiLookup::unseen), 3);

    // No key is asked for during these frames, so the waiting jobs lapse as unwanted.
    for (int frame = 0; frame < 61; ++frame) ai_frame_poll();
    EXPECT_EQ(wait_for(submit(14, 200)).answer, AiLookup::ready);  // after all others had their turn
    EXPECT_EQ(count(AiLookup::pending), 0);
    EXPECT_LE(count(AiLookup::ready), 2);  // begun before

    const u64 begun = submit(40, 201);
    // Gives the job time to be taken up, so that the reset meets it in the middle of its work. Its
    // result must not turn up afterwards, while a job submitted after the reset still gets drawn.
    platform_sleep(5);
    ai_reset();
    EXPECT_EQ(wait_for(submit(14, 202)).answer, AiLookup::ready);
    EXPECT_EQ(ask(begun).answer, AiLookup::unseen);
}

TEST(Upscaler, RefusesWhatItCannotDraw) {
    settings.ai_disk_cache_mb = 0;
    EXPECT_EQ(ai_submit(5, std::vector<u32>(300 * 300, ~0u), 300, 300, 4), nullptr);
    // Ten texels cannot fill 14 by 14. Both refusals leave no trace of the key, so it is still
    // unseen.
    EXPECT_EQ(ai_submit(5, std::vector<u32>(10), 14, 14, 4), nullptr);
    EXPECT_EQ(ask(5).answer, AiLookup::unseen);
    ai_submit(6, std::vector<u32>(14 * 14), 14, 14, 4);  // all transparent
    // Unlike a refusal, a job that gave no picture is remembered as failed, until a reset forgets
    // it.
    EXPECT_EQ(wait_for(6).answer, AiLookup::failed);
    ai_reset();
    EXPECT_EQ(ask(6).answer, AiLookup::unseen);
}

}  // namespace
