#include "levels/inflate.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// --- Bits --------------------------------------------------------------------------------------------

// Behind the end of the input follow zeros; overrun() tells afterwards whether any of them were taken.
class BitReader {
public:
    explicit BitReader(std::span<const u8> input) : input_(input) {}

    void refill() {  // to at least 56 bits: enough for a whole match
        if (position_ + 8 <= input_.size()) {
            u64 next;
            std::memcpy(&next, &input_[position_], sizeof next);
            bits_ |= next << count_;
            position_ += (63 - count_) >> 3;
            count_ |= 56;
            return;
        }
        for (; count_ < 56; count_ += 8, ++position_)
            if (position_ < input_.size()) bits_ |= u64(input_[position_]) << count_;
    }
    u32 peek(u32 count) const { return u32(bits_) & ((1u << count) - 1); }
    void drop(u32 count) {
        bits_ >>= count;
        count_ -= count;
    }
    u32 take(u32 count) {
        const u32 value = peek(count);
        drop(count);
        return value;
    }
    bool overrun() const { return position_ - count_ / 8 > input_.size(); }

    std::span<const u8> rest() {  // from the next whole byte on
        const std::size_t at = std::min(position_ - count_ / 8, input_.size());
        bits_ = count_ = 0;
        position_ = at;
        return input_.subspan(at);
    }
    void skip(std::size_t bytes) { position_ += bytes; }

private:
    std::span<const u8> input_;
    std::size_t position_ = 0;
    u64 bits_ = 0;  // above `count_` they may already hold what the next refill puts there again
    u32 count_ = 0;
};

// --- Codes -------------------------------------------------------------------------------------------

// What a code stands for. Lengths and distances are `base` plus the number in the `extra` bits that follow.
struct Meaning {
    enum Kind : u8 { invalid, literal, length, end };
    Kind kind : 4;
    u8 extra : 4;
    u8 bits;  // the code's own, once it is known
    u16 base;
};

constexpr u32 kMaxBits = 15;
constexpr u32 kMaxSymbols = 288;

// Codes of up to kTableBits bits are looked up. Longer ones are rare: each is found bit by bit.
template <u32 kTableBits>
class Decoder {
public:
    // False when the lengths promise more codes than there are. Fewer are fine: a gap fails when it is met.
    bool build(std::span<const u8> lengths, const Meaning* meanings) {
        counts_.fill(0);
        for (const u8 length : lengths) ++counts_[length];
        counts_[0] = 0;
        std::array<u16, kMaxBits + 2> place{};
        for (u32 bits = 1, free = 1; bits <= kMaxBits; ++bits) {
            free = free * 2 - counts_[bits];  // wraps round when there are none
            if (free > 1u << bits) return false;
            place[bits + 1] = u16(place[bits] + counts_[bits]);
        }
        for (u32 symbol = 0; symbol < lengths.size(); ++symbol)
            if (const u8 bits = lengths[symbol]) (sorted_[place[bits]++] = meanings[symbol]).bits = bits;

        // The table of all shorter codes, twice, is the table of one more bit but for the codes of that length. They
        // count up from their highest bit, which comes first and so lies lowest here.
        table_[0] = {};
        const Meaning* next = sorted_.data();
        for (u32 bits = 1, code = 0; bits <= kTableBits; ++bits) {
            const u32 last_bit = 1u << (bits - 1);
            std::copy_n(table_.begin(), last_bit, table_.begin() + last_bit);
            for (u32 i = 0; i < counts_[bits]; ++i) {
                table_[code] = *next++;
                u32 carry = last_bit;
                for (; code & carry; carry >>= 1) code ^= carry;
                code |= carry;
            }
        }
        return true;
    }

    Meaning next(BitReader& input) const {
        Meaning meaning = table_[input.peek(kTableBits)];
        if (meaning.bits == 0) [[unlikely]]
            meaning = find_long(input.peek(kMaxBits));
        input.drop(meaning.bits);
        return meaning;
    }

private:
    // The codes of one length follow one another.
    Meaning find_long(u32 input) const {
        const Meaning* place = sorted_.data();
        for (u32 bits = 1, code = 0, first = 0; bits <= kMaxBits; ++bits, input >>= 1) {
            code = code << 1 | (input & 1);
            if (code - first < counts_[bits]) return place[code - first];
            place += counts_[bits];
            first = (first + counts_[bits]) << 1;
        }
        return {};
    }

    std::array<Meaning, 1u << kTableBits> table_;
    std::array<Meaning, kMaxSymbols> sorted_;  // by length, then by symbol
    std::array<u16, kMaxBits + 1> counts_;     // of each length
};

// Lengths and distances run on from range to range: each begins where the one before it ends.
constexpr std::array<Meaning, kMaxSymbols> kLiteralMeanings = [] {
    std::array<Meaning, kMaxSymbols> meanings{};
    for (u32 symbol = 0; symbol < 256; ++symbol) meanings[symbol] = {Meaning::literal, 0, 0, u16(symbol)};
    meanings[256] = {Meaning::end, 0, 0, 0};
    u32 base = 3;
    for (u32 symbol = 257; symbol < 285; ++symbol) {
        const u8 extra = symbol < 265 ? 0 : u8((symbol - 261) / 4);
        meanings[symbol] = {Meaning::length, extra, 0, u16(base)};
        base += 1u << extra;
    }
    meanings[285] = {Meaning::length, 0, 0, 258};
    return meanings;
}();
constexpr std::array<Meaning, 32> kDistanceMeanings = [] {
    std::array<Meaning, 32> meanings{};
    u32 base = 1;
    for (u32 symbol = 0; symbol < 30; ++symbol) {
        const u8 extra = symbol < 4 ? 0 : u8(symbol / 2 - 1);
        meanings[symbol] = {Meaning::length, extra, 0, u16(base)};
        base += 1u << extra;
    }
    return meanings;
}();
// Code lengths are packed as well: 0 to 15 are themselves, the others repeat one.
constexpr std::array<Meaning, 19> kLengthMeanings = [] {
    std::array<Meaning, 19> meanings{};
    for (u32 symbol = 0; symbol < 16; ++symbol) meanings[symbol] = {Meaning::literal, 0, 0, u16(symbol)};
    meanings[16] = {Meaning::length, 2, 0, 3};  // the last one
    meanings[17] = {Meaning::end, 3, 0, 3};     // zero
    meanings[18] = {Meaning::end, 7, 0, 11};
    return meanings;
}();

struct Codes {
    Decoder<10> literals;
    Decoder<8> distances;
};

const Codes& fixed_codes() {
    static const Codes codes = [] {
        std::array<u8, 288> literals;
        for (u32 symbol = 0; symbol < 288; ++symbol)
            literals[symbol] = symbol < 144 ? 8 : symbol < 256 ? 9 : symbol < 280 ? 7 : 8;
        std::array<u8, 30> distances;
        distances.fill(5);
        Codes fixed;
        fixed.literals.build(literals, kLiteralMeanings.data());
        fixed.distances.build(distances, kDistanceMeanings.data());
        return fixed;
    }();
    return codes;
}

bool read_codes(BitReader& input, Codes& codes) {
    input.refill();
    const u32 literals = input.take(5) + 257, distances = input.take(5) + 1, given = input.take(4) + 4;
    if (literals > 286 || distances > 30) return false;

    constexpr u8 kOrder[] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
    std::array<u8, 19> packing{};
    for (u32 i = 0; i < given; ++i) {
        input.refill();
        packing[kOrder[i]] = u8(input.take(3));
    }
    Decoder<7> unpack;
    if (!unpack.build(packing, kLengthMeanings.data())) return false;

    std::array<u8, 286 + 30> lengths{};
    const u32 total = literals + distances;
    for (u32 at = 0; at < total;) {
        input.refill();
        const Meaning meaning = unpack.next(input);
        if (meaning.kind == Meaning::invalid) return false;
        if (meaning.kind == Meaning::literal) {
            lengths[at++] = u8(meaning.base);
            continue;
        }
        const u32 count = meaning.base + input.take(meaning.extra);
        const bool last_again = meaning.kind == Meaning::length;
        if (count > total - at || (last_again && at == 0)) return false;
        std::fill_n(&lengths[at], count, last_again ? lengths[at - 1] : 0);
        at += count;
    }
    return lengths[256] != 0 && codes.literals.build(std::span(lengths).first(literals), kLiteralMeanings.data()) &&
           codes.distances.build(std::span(lengths).subspan(literals, distances), kDistanceMeanings.data());
}

// --- Blocks ------------------------------------------------------------------------------------------

// Repeats what lies `distance` bytes back, which may reach into the copy itself.
u8* copy_match(u8* out, const u8* end, u32 distance, u32 length) {
    const u8* from = out - distance;
    u8* const stop = out + length;
    if (end - stop < 8) {
        while (out < stop) *out++ = *from++;
        return stop;
    }
    const auto copy_word = [&] {  // its end may be rubbish, which the next word overwrites
        u64 word;
        std::memcpy(&word, from, sizeof word);
        std::memcpy(out, &word, sizeof word);
    };
    for (; distance < 8 && out < stop; distance *= 2) {  // a short pattern is twice as long after each copy
        copy_word();
        out += distance;
    }
    for (; out < stop; out += 8, from += 8) copy_word();
    return stop;
}

bool inflate_codes(BitReader& shared_input, const Codes& codes, const u8* begin, u8*& shared_out, u8* end) {
    BitReader input = shared_input;  // copies, which the compiler keeps in registers
    u8* out = shared_out;
    for (;;) {
        input.refill();
        Meaning meaning = codes.literals.next(input);
        if (meaning.kind == Meaning::literal && out != end) {  // the next is often one too, and there are bits enough
            *out++ = u8(meaning.base);
            meaning = codes.literals.next(input);
            input.refill();
        }
        if (meaning.kind == Meaning::literal) {
            if (out == end) return false;
            *out++ = u8(meaning.base);
            continue;
        }
        if (meaning.kind != Meaning::length) {
            shared_input = input;
            shared_out = out;
            return meaning.kind == Meaning::end;
        }
        const u32 length = meaning.base + input.take(meaning.extra);
        const Meaning back = codes.distances.next(input);
        const u32 distance = back.base + input.take(back.extra);
        if (back.kind == Meaning::invalid || distance > out - begin || length > end - out) return false;
        out = copy_match(out, end, distance, length);
    }
}

bool inflate_stored(BitReader& input, u8*& out, u8* end) {
    const std::span<const u8> rest = input.rest();
    if (rest.size() < 4) return false;
    u16 size, inverse;
    std::memcpy(&size, &rest[0], sizeof size);
    std::memcpy(&inverse, &rest[2], sizeof inverse);
    if (size != u16(~inverse) || size > rest.size() - 4 || size > end - out) return false;
    out = std::copy_n(rest.data() + 4, size, out);
    input.skip(4u + size);
    return true;
}

}  // namespace

bool package_inflate(std::span<const u8> packed, std::span<u8> unpacked) {
    BitReader input(packed);
    u8* const begin = unpacked.data();
    u8* const end = begin + unpacked.size();
    u8* out = begin;
    Codes own;
    for (bool last = false; !last;) {
        input.refill();
        last = input.take(1);
        const u32 type = input.take(2);
        const bool sound = type == 0   ? inflate_stored(input, out, end)
                           : type == 1 ? inflate_codes(input, fixed_codes(), begin, out, end)
                           : type == 2 ? read_codes(input, own) && inflate_codes(input, own, begin, out, end)
                                       : false;
        if (!sound || input.overrun()) return false;
    }
    return out == end;
}

bool package_inflate_buffer(std::span<const u8> packed, std::vector<u8>& out, std::size_t size) {
    out.clear();
    if (size / 1032 > packed.size()) return false;  // the most that the format can pack into a byte
    out.resize(size);
    return package_inflate(packed, out);
}
