#include "host/text.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

s32 text_number(std::string_view text) {
    return s32(std::clamp<s64>(std::strtoll(std::string(text).c_str(), nullptr, 10), INT32_MIN, INT32_MAX));
}

std::string text_printable(std::string_view text, std::size_t most) {
    std::string out;
    for (const char sign : text.substr(0, text.find('\0')))
        if (sign >= ' ' && sign <= '~' && out.size() < most) out += sign;
    out.erase(out.find_last_not_of(' ') + 1);
    return out;
}

void text_append_utf8(std::string& out, char32_t character) {
    const auto tail = [&](int shift) { return char(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) out += char(character);
    else if (character < 0x800) out += {char(0xC0 | character >> 6), tail(0)};
    else if (character < 0x10000) out += {char(0xE0 | character >> 12), tail(6), tail(0)};
    else out += {char(0xF0 | character >> 18), tail(12), tail(6), tail(0)};
}

// The length of the UTF-8 character that the text begins with; 0 when it is none.
static std::size_t utf8_character(std::string_view text) {
    const u8 first = u8(text[0]);
    if (first < 0x80) return 1;
    const std::size_t length = std::size_t(std::countl_one(first));
    if (length < 2 || length > 4 || length > text.size()) return 0;
    u32 character = first & (0x7Fu >> length);
    for (const char next : text.substr(1, length - 1)) {
        if ((next & 0xC0) != 0x80) return 0;
        character = character << 6 | (next & 0x3F);
    }
    constexpr u32 kLowest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    return character >= kLowest[length] && character <= 0x10FFFF && !surrogate ? length : 0;
}

std::string text_as_utf8(std::string_view text) {
    std::string out;
    while (!text.empty()) {
        const std::size_t length = utf8_character(text);
        if (length) out += text.substr(0, length);
        else out += {char(0xC0 | u8(text[0]) >> 6), char(0x80 | (text[0] & 0x3F))};
        text.remove_prefix(length ? length : 1);
    }
    return out;
}
