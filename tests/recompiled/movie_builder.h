// Makes movies as they lie on the disc, and the code table that the game reads them with. The codes are this table's
// own: the game's decoder knows none but those it is given.
#pragma once
#include "sdk/movies/movie_bitstream.h"
#include "sdk/movies/stream_ring.h"

#include <algorithm>
#include <vector>

class MovieBuilder {
public:
    static constexpr u16 kEndOfBlock = 0xFE00, kEscape = 0x7C1F;

    static void lay_table(Ptr<VlcCodeTable> table) {
        for (u32 i = 0; i < 256; ++i) {
            put(table->luma[i], kLumaLength, i >> (8 - kLumaLength));
            put(table->chroma[i], kChromaLength, i >> (8 - kChromaLength));
        }
        for (u32 i = 0; i < 8192; ++i) {
            const u64 entry = entry_for(i);
            table->levels[i].first = u32(entry);
            table->levels[i].more = u32(entry >> 32);
        }
        for (u32 i = 0; i < 512; ++i) table->long_levels[i] = kLongLength | long_code(i >> (9 - kLongLength)) << 16;
    }

    // The movie decoder's codes as a frame. What a block's mean loses is taken off `codes` as well.
    static std::vector<u8> frame(std::vector<u16>& codes, u16 version) {
        MovieBuilder out;
        out.half_word(u16(codes.size() / 2)), out.half_word(0x3800);
        out.half_word(codes[0] >> 10), out.half_word(version);
        s32 means[3] = {};
        u32 block = 0;
        for (std::size_t i = 0; i < codes.size() && codes[i] != kEndOfBlock; ++i, ++block) {
            codes[i] &= ~3;
            const u32 place = block % 6;
            if (version < 3) out.bits(codes[i] & 0x3FF, 10);
            else out.mean(s16(codes[i] << 6) >> 8, means[std::min(place, 2u)], place < 2 ? kChromaLength : kLumaLength);
            do out.level(codes[++i]);
            while (codes[i] != kEndOfBlock);
        }
        out.bits(version < 3 ? 0x1FF : 0x3FF, 10);
        while (out.filled_) out.bits(0, 1);
        return out.bytes_;
    }

    // Its sectors, with the stream's headers in front. They may be more than the frame needs.
    static std::vector<u8> sectors(std::vector<u8> frame, u16 number, u16 least = 1) {
        const u16 count = std::max(least, u16((frame.size() + kStreamData - 1) / kStreamData));
        frame.resize(count * kStreamData);
        MovieBuilder out;
        for (u16 i = 0; i < count; ++i) {
            for (const u16 value : {u16(0x0160), u16(0x8000), i, count, number}) out.half_word(value);
            out.bytes_.resize(i * 2048u + sizeof(StreamSlotHeader));
            out.bytes_.insert(out.bytes_.end(), &frame[i * kStreamData], &frame[i * kStreamData] + kStreamData);
        }
        return out.bytes_;
    }

private:
    std::vector<u8> bytes_;
    u32 word_ = 0, filled_ = 0;

    void half_word(u16 value) { bytes_.push_back(u8(value)), bytes_.push_back(u8(value >> 8)); }
    void bits(u32 value, u32 count) {
        while (count--) {
            word_ = word_ << 1 | (value >> count & 1);
            if (++filled_ == 16) half_word(u16(word_)), filled_ = 0;
        }
    }

    // --- Means: how many bits the difference has, then those -------------------------------------
    static constexpr u32 kLumaLength = 4, kChromaLength = 5;

    static void put(VlcCodeTable::Mean& entry, u32 length, u32 difference_bits) {
        entry.length = u16(length);
        entry.difference_bits = u16(difference_bits);
    }
    void mean(s32 value, s32& last, u32 length) {
        const s32 difference = value - last;
        last = value;
        u32 size = 0;
        while (std::abs(difference) >> size) ++size;
        bits(size, length);
        bits(u32(difference < 0 ? difference + (1 << size) - 1 : difference), size);
    }

    // --- Levels: short codes for the frequent ones, 8 zeros before rarer ones, and the escape ----
    struct Code {
        u32 bits, length;
        u16 level;
    };
    static constexpr Code kCodes[] = {{0b10, 2, kEndOfBlock}, {0b110, 3, 0x0001},   {0b111, 3, 0x03FF},
                                      {0b0110, 4, 0x0401},    {0b0111, 4, 0x07FF},  {0b01010, 5, 0x0002},
                                      {0b01011, 5, 0x03FE},   {0b01000, 5, 0x0801}, {0b01001, 5, 0x0BFF},
                                      {0b000001, 6, kEscape}};
    static constexpr u32 kLongLength = 7;
    static constexpr u32 long_code(u32 bits) {
        constexpr u32 kLevels[] = {1, 0x3FF, 2, 0x3FE};
        return bits >> 2 << 10 | kLevels[bits & 3];
    }

    static u64 entry_for(u32 next) {
        u32 length = 0;
        u64 codes = 0;
        for (int i = 0; i < 3; ++i) {
            const auto fits = [&](const Code& code) {
                return length + code.length <= 13 &&
                       (next >> (13 - length - code.length) & ((1 << code.length) - 1)) == code.bits;
            };
            const auto code = std::ranges::find_if(kCodes, fits);
            if (code == std::end(kCodes)) break;
            length += code->length;
            codes |= u64(code->level) << (16 + 16 * i);
            if (code->level == kEndOfBlock || code->level == kEscape) break;
        }
        return codes | length;
    }

    void level(u16 level) {
        if (const auto code = std::ranges::find(kCodes, level, &Code::level); code != std::end(kCodes))
            return bits(code->bits, code->length);
        for (u32 i = 0; i < 1 << kLongLength; ++i)
            if (long_code(i) == level) return bits(i, 8 + kLongLength);
        bits(0b000001, 6);
        bits(level, 16);
    }
};
