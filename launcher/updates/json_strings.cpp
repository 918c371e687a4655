/*
 * Scans JSON for one string value without building a tree, and decodes it to UTF-32. find_string()
 * returns the bytes as they stand between the quotes; update_json_raw_string() and
 * update_json_unescape() then treat the backslashes in their own ways. Broken input gives U+FFFD
 * or a shorter text.
 */
#include "launcher/updates/json_strings.h"

#include "host/types.h"

#include <charconv>

constexpr char32_t kReplacement = 0xFFFD;

// The bytes between the quotes of the value that a key of the outermost object has.
static std::optional<std::string_view> find_string(std::string_view json, std::string_view key) {
    // In {"a":{"body":"x"},"body":"y"} the inner pair lies at depth 2 and is skipped, so "body"
    // gives y. A colon at depth 1 makes the next string a value, a comma makes it a key.
    int depth = 0;
    bool value_expected = false;
    std::string_view last_key;
    for (std::size_t at = 0; at < json.size(); ++at) {
        const char sign = json[at];
        if (sign == '[' || sign == '{') ++depth;
        else if (sign == ']' || sign == '}') --depth;
        else if (sign == ':' && depth == 1) value_expected = true;
        else if (sign == ',' && depth == 1) value_expected = false;
        if (sign != '"') continue;
        // An escape is stepped over as two bytes, so \" doesn't end the string. This may step past
        // the end of a text cut short; substr() shortens the piece.
        const std::size_t start = ++at;
        while (at < json.size() && json[at] != '"') at += json[at] == '\\' ? 2 : 1;
        const std::string_view text = json.substr(start, at - start);
        if (depth != 1) continue;
        if (!value_expected) last_key = text;
        else if (last_key == key) return text;
        else value_expected = false;
    }
    return std::nullopt;
}

std::string update_json_raw_string(std::string_view json, std::string_view key) {
    const std::string_view text = find_string(json, key).value_or("");
    std::string out;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (text[at] == '\\' && ++at == text.size()) break;
        out += text[at];
    }
    return out;
}

std::optional<std::u32string> update_json_string(std::string_view json, std::string_view key) {
    const auto text = find_string(json, key);
    return text ? std::optional(update_json_unescape(*text)) : std::nullopt;
}

static std::optional<char32_t> take_hex(std::string_view& text) {  // what stands behind "\u"
    u32 code = 0;
    // All four signs must be hex digits. Otherwise the text is left as it was, and they appear as
    // ordinary characters behind the U+FFFD.
    if (text.size() < 4 || std::from_chars(text.data(), text.data() + 4, code, 16).ptr != text.data() + 4)
        return std::nullopt;
    text.remove_prefix(4);
    return code;
}

static char32_t take_code(std::string_view& text) {
    const char32_t code = take_hex(text).value_or(kReplacement);
    if (code < 0xD800 || code > 0xDFFF) return code;
    if (code < 0xDC00 && text.starts_with("\\u")) {  // the first half of a pair
        // Read from a copy: if the second escape is no low half, it stays in the text and is
        // decoded on its own. D83D and DE00 give 0x10000 + (0x3D << 10 | 0x200) = 0x1F600.
        std::string_view rest = text.substr(2);
        const char32_t low = take_hex(rest).value_or(0);
        if (low >= 0xDC00 && low <= 0xDFFF) {
            text = rest;
            return 0x10000 + ((code - 0xD800) << 10 | (low - 0xDC00));
        }
    }
    return kReplacement;
}

std::u32string update_json_unescape(std::string_view text) {
    constexpr std::size_t kMostCharacters = 16384;
    std::u32string out;
    while (!text.empty() && out.size() < kMostCharacters) {
        const bool escaped = text[0] == '\\';
        if (escaped) text.remove_prefix(1);
        if (text.empty()) break;
        std::size_t used = 0;
        const char32_t sign = update_utf8_next(text, used);
        text.remove_prefix(used);
        if (!escaped) out += sign;
        else if (sign == 'u') out += take_code(text);
        else if (sign == 'n') out += U'\n';
        else if (sign == 't') out += U'\t';
        else if (sign == 'r') out += U'\r';
        else if (sign != 'b' && sign != 'f') out += sign;
    }
    return out;
}

// The place must lie before the end of the text, as the first byte is read unchecked.
char32_t update_utf8_next(std::string_view text, std::size_t& at) {
    const u8 first = u8(text[at++]);
    if (first < 0x80) return first;
    const int more = first < 0xC2 || first > 0xF4 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
    if (!more) return kReplacement;
    char32_t code = first & (0x3Fu >> more);
    for (int i = 0; i < more; ++i, ++at) {
        // The byte that doesn't fit is not consumed: E2 82 41 gives U+FFFD and then "A".
        if (at == text.size() || (text[at] & 0xC0) != 0x80) return kReplacement;
        code = code << 6 | (text[at] & 0x3F);
    }
    constexpr char32_t kLowest[] = {0, 0x80, 0x800, 0x10000};
    const bool surrogate = code >= 0xD800 && code <= 0xDFFF;
    // Refuses longer forms than needed: E0 80 80 decodes to 0, below the 0x800 that three bytes
    // start at.
    return code < kLowest[more] || code > 0x10FFFF || surrogate ? kReplacement : code;
}
