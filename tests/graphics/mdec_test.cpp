#include "console/mdec.h"

#include "console/bus.h"
#include "console/dma.h"
#include "tools/movies/mdec_encoder.h"

#include <gtest/gtest.h>
#include <cstring>

namespace {

constexpr u32 kCodes = 0x100000, kPicture = 0x200000;  // in RAM

struct Mdec : testing::Test {
    Mdec() {
        dma_reset();
        mdec_reset();
        bus_write32(0x1F8010F0, 0x88);  // both channels are on
        send(MdecEncoder::quantisation_command());
        send(MdecEncoder::scale_command());
    }
    // As the game does: the command through the port, what belongs to it by DMA.
    static void send(const std::vector<u32>& words) {
        std::memcpy(memory.ram + kCodes, &words[1], (words.size() - 1) * 4);
        bus_write32(0x1F801820, words[0]);
        transfer(0, kCodes, u32(words.size() - 1), 0x01000201);
    }
    static void transfer(u32 channel, u32 address, u32 words, u32 control) {
        const u32 port = 0x1F801080 + channel * 16;
        bus_write32(port, address);
        bus_write32(port + 4, 1 << 16 | words);
        bus_write32(port + 8, control);
    }
};

// One picture after the other, each asked for before it is there.
TEST_F(Mdec, AnEncodedMovieComesBackByDma) {
    for (int time = 0; time < 8; ++time) {
        std::vector<std::array<u8, 3>> picture(16 * 64);
        for (int y = 0; y < 64; ++y)
            for (int x = 0; x < 16; ++x)
                picture[y * 16 + x] = {u8(60 + x * 9 + time * 5), u8(200 - y * 2), u8(40 + x * 4 + y * 2 - time * 4)};
        transfer(1, kPicture, 16 * 64 / 2, 0x01000200);
        EXPECT_TRUE(bus_read32(0x1F801098) >> 24 & 1) << "it waits";
        send(MdecEncoder::decode_command(MdecEncoder::encode(picture)));
        EXPECT_FALSE(bus_read32(0x1F801098) >> 24 & 1);
        EXPECT_FALSE(mdec_out_ready());

        f64 error = 0;
        for (u32 i = 0; i < 16 * 64; ++i)
            for (int c = 0; c < 3; ++c)
                error += std::abs(int(bus_read16(kPicture + i * 2) >> 5 * c & 31) * 8 + 4 - picture[i][c]);
        EXPECT_LT(error / (16 * 64 * 3), 5) << "colour steps of 256, from a 15-bit picture";
    }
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

// The one after it begins at the next code, with or without an end code between them.
TEST_F(Mdec, FullBlocksEndByThemselves) {
    for (const bool has_end_code : {false, true}) {
        std::vector<u16> codes = {100};  // unquantised: a DC of 200
        codes.resize(64, 0);             // and 63 coefficients of 0, each behind no other
        if (has_end_code) codes.push_back(0xFE00);
        codes.push_back(0x3FF & -100);
        codes.resize(68, 0xFE00);
        std::vector<u32> words = MdecEncoder::decode_command(codes);
        words[0] = 1u << 29 | 1u << 27 | 34;
        send(words);
        for (int block = 0; block < 2; ++block)
            for (int i = 0; i < 16; ++i) EXPECT_EQ(mdec_read_reg(0), block ? 0x67676767u : 0x99999999u) << has_end_code;
        EXPECT_FALSE(mdec_out_ready());
    }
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
