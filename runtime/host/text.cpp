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

char32_t text_take_character(std::string_view& text) {
    const u8 first = u8(text[0]);
    const std::size_t length = std::size_t(std::countl_one(first));
    const auto take = [&](std::size_t bytes, char32_t character) {
        text.remove_prefix(bytes);
        return character;
    };
    if (length < 2 || length > 4 || length > text.size()) return take(1, first);
    char32_t character = first & (0x7Fu >> length);
    for (const char next : text.substr(1, length - 1)) {
        if ((next & 0xC0) != 0x80) return take(1, first);
        character = character << 6 | (next & 0x3F);
    }
    constexpr char32_t kLowest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    const bool is_one = character >= kLowest[length] && character <= 0x10FFFF && !surrogate;
    return is_one ? take(length, character) : take(1, first);
}

std::string text_as_utf8(std::string_view text) {
    std::string out;
    while (!text.empty()) text_append_utf8(out, text_take_character(text));
    return out;
}
