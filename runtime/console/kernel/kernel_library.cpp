// The kernel's C library: texts, blocks of memory, characters and numbers.
#include "console/kernel/kernel_parts.h"

#include <algorithm>
#include <compare>

// Negates in unsigned arithmetic, so 0x80000000 comes back unchanged instead of overflowing.
static u32 absolute(u32 n) { return s32(n) < 0 ? 0 - n : n; }

// Stops at the first character that is no digit and wraps modulo 2^32: " -12x" gives 0xFFFFFFF4. A
// text with no digits after the blanks and sign gives 0.
static u32 text_to_integer(u32 text) {
    const std::string digits = kernel_text(text);
    std::size_t i = digits.find_first_not_of(" \t\n\v\f\r");
    if (i == std::string::npos) return 0;
    const bool negative = digits[i] == '-';
    if (negative || digits[i] == '+') ++i;
    u32 n = 0;
    for (; i < digits.size() && digits[i] >= '0' && digits[i] <= '9'; ++i) n = n * 10 + u32(digits[i] - '0');
    return negative ? 0 - n : n;
}

// --- Texts ---------------------------------------------------------------------------------------

static u32 write_text(u32 to, const std::string& text) {
    // The extra byte is the NUL that c_str() guarantees.
    kernel_write(to, {reinterpret_cast<const u8*>(text.c_str()), text.size() + 1});
    return to;
}
static u32 copy_text(u32 to, u32 from) { return write_text(to, kernel_text(from)); }
// Both texts are read out in full before the first byte is written, so they may overlap. Each
// counts for at most 256 characters, the default limit of kernel_text.
static u32 append_text(u32 to, u32 from) { return write_text(to, kernel_text(to) + kernel_text(from)); }

// "ABC" with size 5 becomes A, B, C and two zeros; with size 3 it gets no NUL at all. The source
// is read before the fill, which could otherwise wipe it where the two overlap.
static u32 copy_text_bounded(u32 to, u32 from, u32 size) {
    const std::string text = kernel_text(from, std::min(size, 256u));
    kernel_fill(to, 0, size);
    kernel_write(to, {reinterpret_cast<const u8*>(text.data()), text.size()});
    return to;
}

static s32 sign(std::strong_ordering order) { return (order > 0) - (order < 0); }
// Characters compare as unsigned bytes, so 0x80 sorts after 'z'. Texts that differ only past their
// first 256 characters count as equal.
static s32 compare_texts(u32 a, u32 b) { return sign(kernel_text(a) <=> kernel_text(b)); }
static s32 compare_texts_bounded(u32 a, u32 b, u32 size) {
    const u32 limit = std::min(size, 256u);
    return sign(kernel_text(a, limit) <=> kernel_text(b, limit));
}
static u32 text_length(u32 text) { return u32(kernel_text(text, 0x100000).size()); }

static u32 upper_case(u8 c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; }
static u32 lower_case(u8 c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; }

// --- Blocks --------------------------------------------------------------------------------------

static u32 copy_block(u32 to, u32 from, u32 size) {
    // The bytes pass through a buffer of their own, so source and target may overlap in either
    // direction.
    kernel_write(to, kernel_read(from, size));
    return to;
}
static void copy_block_source_first(u32 from, u32 to, u32 size) { copy_block(to, from, size); }
static u32 fill_block(u32 to, u8 value, u32 size) {
    kernel_fill(to, value, size);
    return to;
}
static void clear_block(u32 to, u32 size) { kernel_fill(to, 0, size); }
// The first differing byte decides, taken as unsigned; a size of zero gives 0.
static s32 compare_blocks(u32 a, u32 b, u32 size) { return sign(kernel_read(a, size) <=> kernel_read(b, size)); }

static u32 seed;
void kernel_random_reset() { seed = 0x24040001; }
static u32 random_number() {
    // The product wraps modulo 2^32, and the result is bits 16 to 30, from 0 to 32767. The first
    // call after a reset turns the seed into 0xCF7A7EA6 and returns 0x4F7A.
    seed = seed * 1103515245 + 12345;
    return seed >> 16 & 0x7FFF;
}

static const KernelFunctions calls({
    {0xA0E, translated<absolute>},
    {0xA10, translated<text_to_integer>},
    {0xA15, translated<append_text>},
    {0xA17, translated<compare_texts>},
    {0xA18, translated<compare_texts_bounded>},
    {0xA19, translated<copy_text>},
    {0xA1A, translated<copy_text_bounded>},
    {0xA1B, translated<text_length>},
    {0xA25, translated<upper_case>},
    {0xA26, translated<lower_case>},
    {0xA27, translated<copy_block_source_first>},
    {0xA28, translated<clear_block>},
    {0xA29, translated<compare_blocks>},
    {0xA2A, translated<copy_block>},
    {0xA2B, translated<fill_block>},
    {0xA2C, translated<copy_block>},
    {0xA2D, translated<compare_blocks>},
    {0xA2F, translated<random_number>},
});
