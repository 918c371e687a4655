/*
 * Builds small PNG files byte by byte and compares the decoded pixels, or the refusal, with values
 * worked out by hand. Most tests describe a picture as a Png, which file_of turns into a file and
 * pixels_of decodes, giving an empty list when the decoder refuses. Others run the encoder's own
 * output back through the decoder, or cut files short. A last test checks the conversion to a
 * 16-bit TIM word by word.
 */
#include "levels/png.h"

#include "host/pictures.h"
#include "levels/tim.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

using Data = std::vector<u8>;

struct Png {
    // file_of writes only the low 16 bits of each, which is ample for the sizes tried here.
    u32 width, height;
    u8 depth, colour_type;
    Data rows;  // each with its filter
    Data colours = {}, alphas = {};
    u8 interlaced = 0;
};

Data file_of(const Png& png) {
    Data file = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    const auto high = [](u32 value) { return u8(value >> 8); };
    png_write_chunk(file, "IHDR",
                    Data{0, 0, high(png.width), u8(png.width), 0, 0, high(png.height), u8(png.height), png.depth,
                         png.colour_type, 0, 0, png.interlaced});
    // A chunk of no use to the decoder, which must step over it.
    png_write_chunk(file, "tEXt", Data{'?'});
    if (!png.colours.empty()) png_write_chunk(file, "PLTE", png.colours);
    if (!png.alphas.empty()) png_write_chunk(file, "tRNS", png.alphas);
    const u16 size = u16(png.rows.size());
    // A zlib header and one final stored block, whose length is followed by its complement. No
    // checksum is added, and no IEND chunk closes the file, so the decoder has to do without both.
    Data stream = {0x78, 1, 1, u8(size), u8(size >> 8), u8(~size), u8(~size >> 8)};
    stream.insert(stream.end(), png.rows.begin(), png.rows.end());
    const std::span<const u8> both(stream);
    // The cut falls within the block's length, so the pieces must be joined before they are
    // unpacked.
    png_write_chunk(file, "IDAT", both.first(4));  // a picture may come in pieces
    png_write_chunk(file, "IDAT", both.subspan(4));
    file.back() ^= 1;  // nobody checks a chunk's CRC
    return file;
}

// The pixels in a row; nothing: not read.
std::vector<u32> pixels_of(const Png& png) {
    RgbaPicture picture;
    return package_png_decode(file_of(png), picture) ? picture.pixels : std::vector<u32>();
}
using Pixels = std::vector<u32>;

TEST(LevelPng, ReadsEveryColourType) {
    // Red ends up in the lowest byte and alpha in the highest, so the bytes 1, 2, 3, 4 read as
    // 0x04030201.
    EXPECT_EQ(pixels_of({1, 1, 8, 6, {0, 1, 2, 3, 4}}), Pixels{0x04030201});
    EXPECT_EQ(pixels_of({1, 1, 8, 2, {0, 1, 2, 3}}), Pixels{0xFF030201});
    EXPECT_EQ(pixels_of({2, 1, 8, 0, {0, 1, 2}}), (Pixels{0xFF010101, 0xFF020202}));
    EXPECT_EQ(pixels_of({1, 1, 8, 4, {0, 1, 2}}), Pixels{0x02010101});
    const Data colours = {1, 1, 1, 2, 2, 2, 3, 3, 3};
    // Two-bit indices start at the top of the byte: 00, 01, 10, then two bits of padding. Only two
    // alphas are given, so the third colour is opaque.
    EXPECT_EQ(pixels_of({3, 1, 2, 3, {0, 0b00011000}, colours, {9, 8}}), (Pixels{0x09010101, 0x08020202, 0xFF030303}));
    EXPECT_EQ(pixels_of({3, 1, 4, 3, {0, 0x21, 0}, colours}), (Pixels{0xFF030303, 0xFF020202, 0xFF010101}));
    EXPECT_EQ(pixels_of({1, 1, 2, 3, {0, 0b11000000}, colours}), Pixels()) << "beyond the palette";
}

TEST(LevelPng, IsAsLargeAsItsFirstHeaderSays) {  // by which a package's pictures are counted
    const Data file = package_png_encode({1, 1, {0}}), larger = package_png_encode({64, 64, Pixels(64 * 64)});
    // The signature's 8 bytes and the 25 of the first header chunk; the larger picture then
    // follows with a header of its own. Size and decoder must not disagree about which header
    // counts, so the decoder refuses.
    Data both(file.begin(), file.begin() + 33);
    both.insert(both.end(), larger.begin() + 8, larger.end());
    RgbaPicture picture;
    EXPECT_EQ(package_png_size(both)->width, 1u);
    EXPECT_FALSE(package_png_decode(both, picture));
}

TEST(LevelPng, UndoesEveryFilter) {
    // One row for each filter from 1 to 4, with sums that wrap at 256. In the first, 10, 10 + 5 =
    // 15 and 15 + 250 = 265, which is 9; in the third, the first pixel is 1 + 11 / 2 = 6.
    const Data rows = {1, 10, 5, 250, 2, 1, 2, 3, 3, 1, 1, 1, 4, 1, 1, 1};
    const Data grey = {10, 15, 9, 11, 17, 12, 6, 12, 13, 7, 13, 14};
    Pixels expected;
    for (const u32 value : grey) expected.push_back(value * 0x010101 | 0xFF000000);
    EXPECT_EQ(pixels_of({3, 4, 8, 0, rows}), expected);
    EXPECT_EQ(pixels_of({1, 1, 8, 0, {5, 0}}), Pixels());
}

TEST(LevelPng, RefusesWhatItDoesNotRead) {
    EXPECT_EQ(pixels_of({1, 1, 8, 0, {0, 0, 0}}), Pixels()) << "a byte too many";
    EXPECT_EQ(pixels_of({1, 1, 8, 0, {0}}), Pixels()) << "a byte too few";
    EXPECT_EQ(pixels_of({1, 1, 8, 0, {0, 0}, {}, {}, 1}), Pixels()) << "interlaced";
    EXPECT_EQ(pixels_of({1, 1, 16, 0, {0, 0, 0}}), Pixels());
    // Four bits are read with a palette, as above, but not as grey.
    EXPECT_EQ(pixels_of({1, 1, 4, 0, {0, 0}}), Pixels());
    EXPECT_EQ(pixels_of({0, 1, 8, 0, {0}}), Pixels());
    EXPECT_EQ(pixels_of({1, 0, 8, 0, {}}), Pixels());
    // 2048 is the greatest width taken, as the next line shows. Each row of zeros is one byte
    // longer than its width, for the filter.
    EXPECT_EQ(pixels_of({2049, 1, 8, 0, Data(2050)}), Pixels());
    EXPECT_EQ(pixels_of({2048, 1, 8, 0, Data(2049)}).size(), 2048u);

    const Data file = file_of({1, 1, 8, 6, {0, 1, 2, 3, 4}});
    RgbaPicture picture;
    // Even the file that lacks just the last byte of a CRC is refused, though the value of that
    // CRC does not matter.
    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_FALSE(package_png_decode(std::span(file).first(size), picture)) << size;
}

TEST(LevelPng, ReadsWhatItWrites) {
    RgbaPicture picture{100, 200, {}}, back;
    // The multiplier gives every channel varied values. With 401 bytes a row, the data come to
    // 80200, more than the 65535 that a single stored block can hold.
    for (u32 i = 0; i < 100 * 200; ++i) picture.pixels.push_back(i * 2654435761u);
    const Data file = package_png_encode(picture);
    ASSERT_TRUE(package_png_decode(file, back));
    EXPECT_EQ(back.pixels, picture.pixels);
    EXPECT_EQ(package_png_size(file)->height, 200u);
    // The header's data end at byte 29, so this is one byte short.
    EXPECT_FALSE(package_png_size(std::span(file).first(28)));

    const Data empty = package_png_encode({}), stream = {0x78, 1, 1, 0, 0, 0xFF, 0xFF, 0, 0, 0, 1};
    // Skips the signature, the header chunk, and the length and type of the data chunk. The
    // expected stream is an empty stored block and 1, the Adler-32 of no data.
    EXPECT_TRUE(std::equal(stream.begin(), stream.end(), empty.begin() + 8 + 25 + 8));
}

TEST(LevelTim, ScalesToSixteenBits) {
    const RgbaPicture picture{2, 2, {0xFF0000FF, 0xFF00FF00, 0xFFFF0000, 0xFF070707}};
    const Data tim = package_make_tim16(picture, 4, 2);
    // Each pixel is doubled across. The length 28 is 12 bytes of block header and 8 pixels of two
    // bytes. The dark grey 7 would shrink to zero, which means transparent, so it is written as
    // 0x8000.
    const u16 kWords[] = {16, 0, 2, 0, 28, 0, 0, 0, 4, 2, 0x1F, 0x1F, 0x3E0, 0x3E0, 0x7C00, 0x7C00, 0x8000, 0x8000};
    ASSERT_EQ(tim.size(), sizeof kWords);
    EXPECT_EQ(std::memcmp(tim.data(), kWords, sizeof kWords), 0);
}

}  // namespace
