#include "graphics/mdec.h"

#include "tests/graphics/mdec_encoder.h"

#include <gtest/gtest.h>

namespace {

struct Mdec : testing::Test {
    Mdec() {
        mdec_reset();
        send(MdecEncoder::quantisation_command());
        send(MdecEncoder::scale_command());
    }
    static void send(const std::vector<u32>& words) { mdec_write_data(words.data(), u32(words.size())); }
};

TEST_F(Mdec, AnEncodedPictureComesBack) {
    std::vector<std::array<u8, 3>> picture(16 * 64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 16; ++x) picture[y * 16 + x] = {u8(60 + x * 9), u8(200 - y * 2), u8(40 + x * 4 + y * 2)};
    send(MdecEncoder::decode_command(MdecEncoder::encode(picture)));

    ASSERT_TRUE(mdec_out_ready());
    f64 error = 0;
    for (int i = 0; i < 16 * 64; i += 2) {
        u32 word;
        mdec_read_data(&word, 1);
        for (int half = 0; half < 2; ++half, word >>= 16)
            for (int c = 0; c < 3; ++c) error += std::abs(int(word >> 5 * c & 31) * 8 + 4 - picture[i + half][c]);
    }
    EXPECT_FALSE(mdec_out_ready());
    EXPECT_LT(error / (16 * 64 * 3), 5) << "colour steps of 256, from a 15-bit picture";
}

TEST_F(Mdec, GreyBlocksAndStatus) {
    mdec_write_reg(0, 1u << 29 | 1u << 27 | 2);
    mdec_write_reg(0, (0 << 10 | 100) | 0xFE00u << 16);  // unquantised: a DC of 200
    EXPECT_EQ(mdec_read_reg(4) & 0xA000FFFF, 0xA0000000u) << "busy, one word to come, nothing to read";
    mdec_write_reg(0, 0xFE00FE00);
    EXPECT_EQ(mdec_read_reg(4) & 0xA000FFFF, 0x0000FFFFu);
    for (int i = 0; i < 16; ++i) EXPECT_EQ(mdec_read_reg(0), 0x99999999u) << "128 + 200 / 8";
    EXPECT_EQ(mdec_read_reg(0), 0u);
}

// Random streams neither fail nor leave the decoder stuck.
TEST_F(Mdec, TakesAnyStream) {
    u32 seed = 1;
    const auto random = [&] { return seed = seed * 1664525 + 1013904223, seed >> 8 | seed << 24; };
    for (int i = 0; i < 300; ++i) {
        std::vector<u32> words = {1u << 29 | (random() & 0x1E000000) | 40};
        while (words.size() < 41) words.push_back(random() & (i % 2 ? 0xFFFFFFFF : 0x0C030C03));
        send(words);
        EXPECT_EQ(mdec_read_reg(4) & 0xFFFF, 0xFFFFu);
    }
}

}  // namespace
