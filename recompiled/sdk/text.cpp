/*
 * Replaces the C library's text functions for texts in the console's memory, with null accepted by
 * the functions that take a text. Copying and appending build on sdk_strlen, both comparisons
 * share one loop, and sdk_atoi reads its digits through sdk_char_digit_value.
 */
#include "sdk/text.h"

#include "sdk/memory.h"

#include <algorithm>

u32 sdk_strlen(Text text) {
    u32 length = 0;
    while (text && text[length]) ++length;
    cpu_block(length);
    return length;
}

static s32 compare(Text a, Text b, u32 limit) {
    // Null sorts before a text, and two nulls are equal.
    if (!a || !b) return s32(bool(a)) - s32(bool(b));
    u32 i = 0;
    while (i < limit && a[i] == b[i] && a[i]) ++i;
    cpu_block(i);
    // Characters count as signed, so 0x80 sorts before 'a'. Reaching the limit means equal.
    return i < limit ? s8(a[i]) - s8(b[i]) : 0;
}
s32 sdk_strcmp(Text a, Text b) { return compare(a, b, 0xFFFFFFFF); }
// A negative limit becomes 0 and compares nothing.
s32 sdk_strncmp(Text a, Text b, s32 limit) { return compare(a, b, u32(std::max(limit, 0))); }

Text sdk_strcpy(Text to, Text from) {
    if (!to || !from) return {};
    return sdk_memcpy(to, from, s32(sdk_strlen(from) + 1));
}

Text sdk_strncpy(Text to, Text from, s32 size) {
    if (!to || !from) return {};
    cpu_block(u32(std::max(size, 0)));
    bool ended = false;
    for (s32 i = 0; i < size; ++i) {
        // After the end the rest is filled with zeros; a text of `size` characters or more gets no
        // terminator.
        const u8 character = ended ? 0 : from[i];
        to[i] = character;
        ended = character == 0;
    }
    return to;
}

Text sdk_strcat(Text to, Text from) {
    const Text end = to + sdk_strlen(to);
    // Refuses texts that end at the same place, such as one appended to itself.
    if (!to || !from || end == from + sdk_strlen(from)) return {};
    sdk_strcpy(end, from);
    return to;
}

s32 sdk_tolower(u8 character) { return s8(character_is(character, kUpperCase) ? character + 'a' - 'A' : character); }

// 0 to 35; 9999999: neither digit nor letter
static u32 sdk_char_digit_value(u8 character) {
    if (character_is(character, kDigit)) return character - '0';
    if (character_is(character, kUpperCase | kLowerCase)) return u32(sdk_tolower(character) - 'a' + 10);
    return 9999999;
}

s32 sdk_atoi(Text text) {
    if (!text) return 0;
    const auto skip = [&](char character) {
        const bool there = *text == character;
        if (there) text = text + 1;
        return there;
    };
    while (character_is(*text, kWhiteSpace)) text = text + 1;
    bool negative = false;
    while (skip('-')) negative = !negative;
    u32 base = 10;
    // "0x1F" is 31, "0b101" is 5 and "017" is 15.
    if (skip('0')) base = skip('x') || skip('X') ? 16 : skip('b') || skip('B') ? 2 : 8;

    u32 value = 0;
    // The value for a non-digit exceeds each base and so ends the loop.
    for (u32 digit; (digit = sdk_char_digit_value(*text)) < base; text = text + 1) value = value * base + digit;
    return s32(negative ? 0 - value : value);
}

static const TranslatedFunctions functions(kMain, {
    {0x800230B8, translated<sdk_strcmp>},
    {0x800231B8, translated<sdk_strncmp>},
    {0x80023240, translated<sdk_strcpy>},
    {0x80023300, translated<sdk_atoi>},
    {0x80025DF0, translated<sdk_strcat>},
    {0x8002A4B0, translated<sdk_strlen>},
    {0x8002B140, translated<sdk_char_digit_value>},
    {0x8002FE90, translated<sdk_strncpy>},
    {0x8002FF00, translated<sdk_tolower>},
});
