#include "tools/movies/bitstream.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>

namespace {

constexpr u16 kEndOfBlock = 0xFE00, kEscape = 0x7C1F;  // behind an escape come 16 bits, the level itself

// --- Codes -----------------------------------------------------------------------------------------------------------

// What a code stands for: so many zeros and then a level, as the movie decoder has it.
constexpr u16 level_code(u32 zeros, s32 level) { return u16(zeros << 10 | (level & 0x3FF)); }

struct Code {
    u32 bits = 0, length = 0;
    u16 level = 0;
};

// Which levels have codes of so many bits, the sign not counted.
struct Levels {
    u32 length;
    std::vector<std::array<u8, 2>> zeros_and_level;
};
// clang-format off
const std::vector<Levels> kLevels = {
    {2, {{0, 1}}},
    {3, {{0, 2}}},
    {4, {{1, 1}, {0, 3}}},
    {5, {{0, 4}, {2, 1}, {0, 5}}},
    {6, {{1, 2}, {3, 1}, {0, 6}, {0, 7}}},
    {7, {{4, 1}, {5, 1}, {0, 8}, {1, 3}}},
    {8, {{6, 1}, {0, 9}, {7, 1}, {0, 10}, {1, 4}, {0, 11}, {2, 2}, {8, 1}}},
    {10, {{0, 12}, {9, 1}, {0, 13}, {0, 14}, {13, 1}, {1, 5}, {10, 1}, {0, 15}}},
    {12, {{3, 2}, {11, 1}, {0, 16}, {0, 17}, {0, 18}, {12, 1}, {1, 6}, {0, 19}, {0, 20}, {2, 3}, {0, 21}, {0, 22},
          {5, 2}, {4, 2}, {1, 7}, {0, 23}}},
};
// clang-format on

// The decoder looks at 13 bits at once. All codes lie side by side in what those can be; long ones begin with 8 zeros.
constexpr u32 kLookAhead = 13;
std::vector<Code> make_codes() {
    constexpr Code kFixed[] = {{0b10, 2, kEndOfBlock}, {0b000001, 6, kEscape}};
    std::vector<Code> codes(std::begin(kFixed), std::end(kFixed));
    u32 free = 1 << kLookAhead;  // from here down
    for (const auto& [length, levels] : kLevels)
        for (const auto& [zeros, level] : levels) {
            for (const Code& fixed : kFixed)
                if (free == (fixed.bits + 1) << (kLookAhead - fixed.length))
                    free = fixed.bits << (kLookAhead - fixed.length);
            free -= 1 << (kLookAhead - length);
            const u32 bits = free >> (kLookAhead - length) << 1;
            codes.push_back({bits, length + 1, level_code(zeros, level)});
            codes.push_back({bits | 1, length + 1, level_code(zeros, -level)});
        }
    return codes;
}
const std::vector<Code>& short_codes() {
    static const std::vector<Code> codes = make_codes();
    return codes;
}

// Behind the 8 zeros: how many there are before the level, and which.
constexpr u32 kLongLength = 7;
constexpr u16 long_level(u32 bits) {
    constexpr s32 kLongLevels[] = {1, -1, 2, -2};
    return level_code(bits >> 2, kLongLevels[bits & 3]);
}

// Every level's shortest code
const Code& code_of(u16 level) {
    static const auto codes = [] {
        std::vector<Code> all(1 << 16);
        for (u32 i = 0; i < 1 << kLongLength; ++i) all[long_level(i)] = {i, 8 + kLongLength, long_level(i)};
        for (const Code& code : short_codes()) all[code.level] = code;
        return all;
    }();
    const Code& code = codes[level];
    return code.length ? code : codes[kEscape];
}

// Means from version 3 on: how many bits the difference from the last one has, then those.
constexpr u32 kLumaLength = 4, kChromaLength = 5;

// --- The table of codes ----------------------------------------------------------------------------------------------

using HalfWords = std::vector<u16>;

HalfWords code_table() {
    HalfWords table;
    for (const u32 length : {kLumaLength, kChromaLength})
        for (u32 i = 0; i < 256; ++i) table.insert(table.end(), {u16(length), u16(i >> (8 - length))});
    for (u32 ahead = 0; ahead < 1 << kLookAhead; ++ahead) {
        std::array<u16, 4> entry{};  // the length of up to three codes, and what they are
        for (std::size_t i = 1; i < entry.size(); ++i) {
            const auto fits = [&](const Code& code) {
                const u32 end = entry[0] + code.length;
                return end <= kLookAhead && (ahead >> (kLookAhead - end) & ((1 << code.length) - 1)) == code.bits;
            };
            const auto code = std::ranges::find_if(short_codes(), fits);
            if (code == short_codes().end()) break;
            entry[0] = u16(entry[0] + code->length);
            entry[i] = code->level;
            if (code->level == kEndOfBlock || code->level == kEscape) break;
        }
        table.insert(table.end(), entry.begin(), entry.end());
    }
    for (u32 i = 0; i < 512; ++i) table.insert(table.end(), {u16(kLongLength), long_level(i >> (9 - kLongLength))});
    return table;
}

// Says the same with fewer bytes: what has been there before is named by how far back it was.
class Packer {
public:
    explicit Packer(const std::vector<u8>& data) : data_(data) {
        while (at_ < data_.size()) {
            const auto [distance, length] = best_copy();
            if (length == 0) {
                remember(at_++);
                continue;
            }
            put_plain_bytes();
            if (distance != distance_) put_distance(distance);
            put_length(length);
            for (const std::size_t end = at_ + length; at_ < end; ++at_) remember(at_);
            plain_ = at_;
        }
        put_plain_bytes();
        out_.insert(out_.end(), {0xFF, 0xFF});
    }
    std::vector<u8> packed() && { return std::move(out_); }

private:
    static constexpr std::size_t kMostAtOnce = 240, kFarthest = 3839, kKey = 6, kMostPlaces = 64;
    struct Copy {
        std::size_t distance = 0, length = 0;
    };

    const std::vector<u8>& data_;
    std::vector<u8> out_;
    std::size_t at_ = 0, plain_ = 0;  // from `plain_` on nothing has been put out
    std::size_t distance_ = 0;
    std::map<u64, std::vector<std::size_t>> places_;  // of these six bytes

    u64 key(std::size_t at) const {
        u64 bytes = 0;
        std::memcpy(&bytes, &data_[at], std::min(kKey, data_.size() - at));
        return bytes;
    }
    void remember(std::size_t at) { places_[key(at)].push_back(at); }

    Copy best_copy() const {
        Copy best;
        std::ptrdiff_t most_saved = 1;
        const auto look = [&](std::size_t distance) {
            if (distance == 0 || distance > std::min(kFarthest, at_)) return;
            std::size_t length = 0;
            while (at_ + length < data_.size() && data_[at_ + length] == data_[at_ + length - distance]) ++length;
            const bool is_set = distance == distance_ && plain_ == at_;
            const std::size_t cost = (is_set ? 0 : 2) + (length + kMostAtOnce - 1) / kMostAtOnce;
            const std::ptrdiff_t saved = std::ptrdiff_t(length) - std::ptrdiff_t(cost);
            if (saved > most_saved) best = {distance, length}, most_saved = saved;
        };
        look(distance_);
        for (std::size_t distance = 1; distance < kFarthest; distance *= 2) look(distance);
        if (const auto found = places_.find(key(at_)); found != places_.end()) {
            const auto& places = found->second;
            for (std::size_t i = places.size() - std::min(places.size(), kMostPlaces); i < places.size(); ++i)
                look(at_ - places[i]);
        }
        return best;
    }

    void put_distance(std::size_t distance) {
        const std::size_t code = distance + 0xF0FF;
        out_.insert(out_.end(), {u8(code >> 8), u8(code)});
        distance_ = distance;
    }
    void put_length(std::size_t length) {
        for (; length > kMostAtOnce; length -= kMostAtOnce) out_.push_back(kMostAtOnce - 1);
        out_.push_back(u8(length - 1));
    }
    void put_plain_bytes() {
        if (plain_ == at_) return;
        if (distance_) out_.push_back(0xF0);
        distance_ = 0;
        for (; plain_ < at_; plain_ += std::min(kMostAtOnce, at_ - plain_)) {
            const std::size_t count = std::min(kMostAtOnce, at_ - plain_);
            out_.push_back(u8(count - 1));
            out_.insert(out_.end(), &data_[plain_], &data_[plain_] + count);
        }
    }
};

// --- Frames ----------------------------------------------------------------------------------------------------------

struct BitWriter {
    std::vector<u8> bytes;
    u32 word = 0, filled = 0;

    void half_word(u32 value) { bytes.push_back(u8(value)), bytes.push_back(u8(value >> 8)); }
    void bits(u32 value, u32 count) {  // at most 16
        word = word << count | (value & ((1 << count) - 1));
        filled += count;
        if (filled < 16) return;
        filled -= 16;
        half_word(word >> filled);
    }
    void mean(s32 value, s32& last, u32 length) {
        const s32 difference = value - last;
        last = value;
        u32 size = 0;
        while (std::abs(difference) >> size) ++size;
        bits(size, length);
        bits(u32(difference < 0 ? difference + (1 << size) - 1 : difference), size);
    }
    void level(u16 level) {
        const Code& code = code_of(level);
        bits(code.bits, code.length);
        if (code.level == kEscape) bits(level, 16);
    }
};

constexpr std::size_t kFrameHeader = 8;

}  // namespace

std::vector<u8> movie_packed_codes() {
    HalfWords table = code_table();
    for (std::size_t i = table.size(); i-- > 4;) table[i] ^= table[i - 4];
    std::vector<u8> bytes(2 * table.size());
    std::memcpy(bytes.data(), table.data(), bytes.size());
    return Packer(bytes).packed();
}

std::vector<u8> movie_frame(std::vector<u16>& codes, u16 version) {
    BitWriter out;
    for (const u32 value : {u32(codes.size() / 2), 0x3800u, u32(codes[0] >> 10), u32(version)}) out.half_word(value);
    s32 means[3] = {};
    u32 block = 0;
    for (std::size_t i = 0; i < codes.size() && codes[i] != kEndOfBlock; ++i, ++block) {
        const u32 place = block % 6;
        if (version < 3) {
            out.bits(codes[i], 10);
        } else {
            codes[i] &= ~3;
            out.mean(s16(codes[i] << 6) >> 8, means[std::min(place, 2u)], place < 2 ? kChromaLength : kLumaLength);
        }
        do out.level(codes[++i]);
        while (codes[i] != kEndOfBlock);
    }
    out.bits(version < 3 ? 0x1FF : 0x3FF, 10);
    out.bits(0, 15);  // the last half-word is filled up
    return out.bytes;
}

std::size_t movie_frame_size(const std::vector<u16>& codes) {
    std::size_t bits = 10;
    for (std::size_t i = 0; i < codes.size() && codes[i] != kEndOfBlock; ++i) {
        bits += 10;
        do {
            const Code& code = code_of(codes[++i]);
            bits += code.length + (code.level == kEscape ? 16 : 0);
        } while (codes[i] != kEndOfBlock);
    }
    return kFrameHeader + (bits + 15) / 16 * 2;
}

std::vector<u8> movie_sectors(std::vector<u8> frame, const MovieSectors& about) {
    constexpr std::size_t kHeader = 32, kData = 2016;
    const u32 size = u32(frame.size()), needed = u32((size + kData - 1) / kData);
    const u32 count = std::max<u32>(about.least, needed);
    frame.resize(count * kData);
    BitWriter out;
    for (u32 i = 0; i < count; ++i) {
        for (const u32 value : {0x0160u, 0x8000u, i, count, about.number, about.number >> 16, size, size >> 16,
                                u32(about.width), u32(about.height)})
            out.half_word(value);
        out.bytes.resize(i * (kHeader + kData) + kHeader);
        out.bytes.insert(out.bytes.end(), &frame[i * kData], &frame[i * kData] + kData);
    }
    return out.bytes;
}
