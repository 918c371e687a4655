#include "levels/builder/arithmetic.h"

#include "levels/bytes.h"

#include <gtest/gtest.h>

namespace {

TEST(BuilderArithmetic, Rounding) {
    EXPECT_EQ(builder_floor_div(-1, 512), -1);
    EXPECT_EQ(builder_floor_div(-512, 512), -1);
    EXPECT_EQ(builder_div_round(5, 2), 2);
    EXPECT_EQ(builder_div_round(7, 2), 4);
    EXPECT_EQ(builder_div_round(-7, 2), -4);
    EXPECT_EQ(builder_div_round(3, -2), -2);
    EXPECT_EQ(builder_div_round(9, 6), 2);
    EXPECT_THROW(builder_div_round(1, 0), Fail);
}

TEST(BuilderArithmetic, RootsAndLengths) {
    EXPECT_EQ(builder_isqrt(0), 0);
    EXPECT_EQ(builder_isqrt(15), 3);
    EXPECT_EQ(builder_isqrt(16), 4);
    EXPECT_EQ(builder_isqrt(2'000'000'000'000'000'000), 1'414'213'562);
    EXPECT_EQ(builder_hypot(3, 4), 5);
    EXPECT_EQ(builder_hypot(1, 1), 1);
    EXPECT_EQ(builder_hypot(0, -7), 7);
    EXPECT_EQ(builder_hypot(2'000'000'000, 0), 2'000'000'000);
    EXPECT_THROW(builder_hypot(2'000'000'000, 1), Fail);
}

TEST(BuilderArithmetic, Turns) {
    const std::pair<s64, s64> sines[] = {{0, 0},    {1, 25},        {341, 8185}, {700, 14402},  {1024, 16384},
                                         {2048, 0}, {3072, -16384}, {4095, -25}, {5120, 16384}, {-1024, -16384}};
    for (const auto& [angle, sine] : sines) EXPECT_EQ(builder_sin(angle), sine) << angle;

    const BuilderMatrix identity{{{kBuilderOne, 0, 0}, {0, kBuilderOne, 0}, {0, 0, kBuilderOne}}};
    EXPECT_EQ(builder_rotate(identity, {1, -2, 3}), (BuilderVector{1, -2, 3}));
    EXPECT_EQ(builder_rotate({{{-8193, -8192, 8192}, {}, {}}}, {1, 0, 0}), (BuilderVector{-1, 0, 1}));
    EXPECT_EQ(builder_luma8(0x7FFF), 248000);
}

// The generator is a published one, so its numbers are known.
TEST(BuilderArithmetic, RandomNumbers) {
    BuilderRandom random = builder_random_seed(4);
    EXPECT_EQ(random(), 0x3C6DA5D7u);
    EXPECT_EQ(random(), 0x4DA4F9FCu);
    random.discard(997);
    EXPECT_EQ(random(), 0x40EBF5E5u);

    random = builder_random_seed(4);
    EXPECT_EQ(builder_randbelow(random, 3), 0u);
    EXPECT_EQ(builder_randrange_step(random, -256, 257, 64), 0);
    EXPECT_EQ(builder_randrange_step(random, -256, 257, 64), -192);
    EXPECT_EQ(builder_randrange_step(random, 0, 4096, 256), 3072);
    EXPECT_EQ(builder_randbelow(random, 1), 0u) << "takes numbers until one begins with a clear bit";
    EXPECT_EQ(random(), 0x27AC435Au);
    EXPECT_THROW(builder_randbelow(random, 0), Fail);
    EXPECT_THROW(builder_randbelow(random, u64(1) << 32), Fail);
    EXPECT_THROW(builder_randrange_step(random, 5, 5, 1), Fail);
}

}  // namespace
