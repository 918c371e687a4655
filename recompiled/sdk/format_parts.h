// What the game's two formatters share. What a letter behind a '%' means to them is in the game's data: for each letter
// the address of the code that served it.
#pragma once
#include "host/log.h"
#include "sdk/text.h"

#include <algorithm>
#include <string>

constexpr s32 kLongestField = 0xFFFF;  // width and precision may come from the game's text files, and be anything

// The values of a call with any number of them, one after the other in memory.
struct FormatValues {
    Ptr<Ram<u32>> next;
    u32 take() {
        const u32 value = *next;
        next = next + 1;
        return value;
    }
    s32 take_size() { return std::clamp(s32(take()), -kLongestField, kLongestField); }
};

// Such a call leaves room for the registers' share in front of the rest.
inline Ptr<Ram<u32>> arguments_in_memory(CpuState& cpu) {
    const Ptr<Ram<u32>> arguments{cpu.sp()};
    for (u32 i = 0; i < 4; ++i) arguments[i] = cpu.a(i);
    return arguments;
}

inline s32 read_size(Text& format) {
    s32 size = 0;
    for (; character_is(*format, kDigit); format = format + 1)
        size = std::min(size * 10 + *format - '0', kLongestField);
    return size;
}

inline std::string digits_of(u32 value, u32 base, Text digits) {  // of 0: none
    std::string text;
    for (; value; value /= base) text += char(digits[value % base]);
    return {text.rbegin(), text.rend()};
}

inline std::string text_at(Text text, s32 precision) {  // negative: all of it
    const u32 most = u32(precision < 0 ? kLongestField : precision);
    std::string copy;
    for (u32 i = 0; i < most && text[i]; ++i) copy += char(text[i]);
    return copy;
}

inline void report_unknown_format(u8 letter, u32 code) {
    log_once("format", "format: letter %02X is served by %08X, which is unknown\n", letter, code);
}
