#include "levels/inflate.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

namespace {

using Data = std::vector<u8>;

struct BitWriter {
    Data bytes;
    u32 count = 0;
    BitWriter& number(u32 value, u32 bits) {  // lowest bit first
        for (; bits; --bits, value >>= 1, ++count) {
            if (count % 8 == 0) bytes.push_back(0);
            bytes.back() |= (value & 1) << count % 8;
        }
        return *this;
    }
    BitWriter& code(u32 value, u32 bits) {  // highest bit first
        for (; bits; --bits) number(value >> (bits - 1), 1);
        return *this;
    }
};

BitWriter fixed_block() { return BitWriter().number(1, 1).number(1, 2); }
BitWriter& end(BitWriter& block) { return block.code(0, 7); }
u32 literal(char sign) { return 0x30 + u8(sign); }  // its code of 8 bits

// The head of a dynamic block, each code length written as it is.
BitWriter dynamic_block(const std::array<u8, 257>& literals, const Data& distances) {
    BitWriter block;
    block.number(1, 1).number(2, 2).number(0, 5).number(u32(distances.size() - 1), 5).number(15, 4);
    for (u32 i = 0; i < 19; ++i) block.number(i < 3 ? 0 : 4, 3);
    for (const u8 length : literals) block.code(length, 4);
    for (const u8 length : distances) block.code(length, 4);
    return block;
}

std::string unpacked(const Data& packed, std::size_t size) {
    Data out;
    if (!package_inflate_buffer(packed, out, size)) return "damaged";
    return {out.begin(), out.end()};
}

TEST(Inflate, StoredBlocks) {
    const Data two = {0, 2, 0, 0xFD, 0xFF, 'a', 'b', 1, 1, 0, 0xFE, 0xFF, 'c', 'x', 'x'};
    EXPECT_EQ(unpacked(two, 3), "abc");
    EXPECT_EQ(unpacked(two, 2), "damaged");
    EXPECT_EQ(unpacked(two, 4), "damaged");
    EXPECT_EQ(unpacked({two.begin(), two.begin() + 7}, 2), "damaged") << "no final block";
    EXPECT_EQ(unpacked({1, 0, 0, 0xFF, 0xFF}, 0), "");
    EXPECT_EQ(unpacked({1, 1, 0, 0xFF, 0xFF, 'a'}, 1), "damaged") << "the length's complement is wrong";
    EXPECT_EQ(unpacked({7}, 0), "damaged") << "there is no third type";
}

TEST(Inflate, MatchesRepeatWhatLiesBack) {
    const auto repeat = [](u32 distance_code, u32 length_code) {
        BitWriter block = fixed_block();
        for (const char sign : {'a', 'b', 'c'}) block.code(literal(sign), 8);
        return end(block.code(length_code, 7).code(distance_code, 5)).bytes;
    };
    EXPECT_EQ(unpacked(repeat(0, 1), 6), "abcccc");
    EXPECT_EQ(unpacked(repeat(2, 8), 13), "abcabcabcabca");
    EXPECT_EQ(unpacked(repeat(1, 8), 12), "damaged") << "one byte too many";
    EXPECT_EQ(unpacked(repeat(3, 1), 6), "damaged") << "it begins before the start";
    EXPECT_EQ(unpacked(repeat(30, 1), 6), "damaged") << "a distance that does not exist";
}

TEST(Inflate, CodesOfEveryLength) {
    std::array<u8, 257> lengths{};
    for (u8 i = 0; i < 14; ++i) lengths['a' + i] = i + 1;
    lengths['z'] = lengths[256] = 15;
    BitWriter block = dynamic_block(lengths, {0});
    for (u32 bits = 14; bits; --bits) block.code((1u << bits) - 2, bits);
    block.code(0x7FFE, 15).code(0x7FFF, 15);
    EXPECT_EQ(unpacked(block.bytes, 15), "nmlkjihgfedcbaz");

    lengths['z'] = 0;  // a gap
    BitWriter gap = dynamic_block(lengths, {0});
    EXPECT_EQ(unpacked(gap.code(0x7FFF, 15).bytes, 0), "damaged");
    lengths['z'] = 1;  // more codes than there are
    EXPECT_EQ(unpacked(dynamic_block(lengths, {0}).code(0, 16).bytes, 0), "damaged");
    EXPECT_EQ(unpacked(dynamic_block({}, {0}).code(0, 16).bytes, 0), "damaged") << "a block that cannot end";
    EXPECT_EQ(unpacked(BitWriter().number(5, 3).number(30, 5).number(0, 64).bytes, 0), "damaged") << "287 codes";
}

TEST(Inflate, AStreamOfAnotherProgramWholeAndCutShort) {
    constexpr char kHex[] =
        "95ca3b0e80201005c0abbc031823f8bd8e0a0ac95b29dcc4ebdbd2919d7a1c985519711791c81727b31cd0149132d961c0b59308e57b7a"
        "78"
        "d31e5bdbd57b32edd9b497d6f6f55e4d7b33ed1f";
    Data packed;
    for (const char* digits = kHex; *digits; digits += 2)
        packed.push_back(u8(std::stoi(std::string(digits, 2), nullptr, 16)));
    std::string text;
    for (int i = 1; i < 9; ++i)
        text += std::to_string(i) + " little gommels climb the hill, " + std::to_string(i / 3) + " fall down. ";
    EXPECT_EQ(unpacked(packed, text.size()), text);
    for (std::size_t size = 0; size < packed.size(); ++size)
        EXPECT_EQ(unpacked({packed.begin(), packed.begin() + size}, text.size()), "damaged") << size;
}

}  // namespace
