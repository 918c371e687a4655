/*
 * Turns JSON text into a tree of JsonValue by recursive descent. The helpers eat text from the
 * front of `cursor.rest`, so after a failure it shows how far reading came. package_json_parse is
 * both the entry and the way back in for nested values: it counts depth and values in the cursor,
 * then parse_value picks the kind from the next characters. The remaining functions look things up
 * in the finished tree.
 */
#include "levels/json.h"

#include "host/text.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace {

constexpr int kMaxDepth = 32, kMaxValues = 100'000;

char take(std::string_view& text) {  // 0 at the end, which fits nowhere
    if (text.empty()) return 0;
    const char first = text.front();
    text.remove_prefix(1);
    return first;
}
// Leaves the text alone when it does not match, so parse_value can try one literal after another.
bool take(std::string_view& text, std::string_view expected) {
    if (!text.starts_with(expected)) return false;
    text.remove_prefix(expected.size());
    return true;
}
void skip_space(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
}

bool parse_escape(std::string_view& rest, std::string& out) {
    const char sign = take(rest);
    if (sign == 'u') {
        u32 code = 0;
        if (rest.size() < 4 || std::from_chars(rest.data(), rest.data() + 4, code, 16).ptr != rest.data() + 4)
            return false;
        rest.remove_prefix(4);
        text_append_utf8(out, code);  // the halves of a surrogate pair stay apart
        return true;
    }
    constexpr std::string_view kSigns = "\"\\/bfnrt", kMeanings = "\"\\/\b\f\n\r\t";
    // At the end of the text `sign` is 0, which is not among the signs, so a lone backslash fails
    // here.
    const std::size_t at = kSigns.find(sign);
    if (at == kSigns.npos) return false;
    out += kMeanings[at];
    return true;
}

bool parse_string(std::string_view& rest, std::string& out) {
    if (take(rest) != '"') return false;
    for (;;) {
        const char sign = take(rest);
        if (sign == '"') return true;
        // This also ends the loop for a string without its closing quote, as take() then gives 0.
        if (u8(sign) < 0x20) return false;
        if (sign != '\\') out += sign;
        else if (!parse_escape(rest, out)) return false;
    }
}

bool parse_number(std::string_view& rest, double& value) {
    const std::string_view run = rest.substr(0, rest.find_first_not_of("0123456789+-.eE"));
    if (run.empty()) {
        take(rest);  // what is wrong counts as read, here as elsewhere
        return false;
    }
    rest.remove_prefix(run.size());
    // from_chars knows no leading plus, so it is stepped over. "+-5" keeps its plus and is not
    // read as -5.
    const bool plus = run.front() == '+' && !run.starts_with("+-");
    const auto result = std::from_chars(run.data() + plus, run.data() + run.size(), value);
    // 1e999 becomes NaN, which fails both range comparisons in package_json_is_integer.
    if (result.ec == std::errc::result_out_of_range) value = std::numeric_limits<double>::quiet_NaN();
    return true;
}

bool parse_object(JsonCursor& cursor, JsonValue& value) {
    value.type = JsonValue::object;
    skip_space(cursor.rest);
    if (take(cursor.rest, "}")) return true;
    for (;;) {
        std::string key;
        skip_space(cursor.rest);
        if (!parse_string(cursor.rest, key)) return false;
        skip_space(cursor.rest);
        if (take(cursor.rest) != ':') return false;
        // Emptied first, or a repeated key would mix its new value with members of the old one.
        JsonValue& member = value.members[std::move(key)] = {};
        if (!package_json_parse(cursor, member)) return false;
        skip_space(cursor.rest);
        const char next = take(cursor.rest);
        if (next != ',') return next == '}';
    }
}

bool parse_array(JsonCursor& cursor, JsonValue& value) {
    value.type = JsonValue::array;
    skip_space(cursor.rest);
    if (take(cursor.rest, "]")) return true;
    for (;;) {
        if (!package_json_parse(cursor, value.items.emplace_back())) return false;
        skip_space(cursor.rest);
        const char next = take(cursor.rest);
        if (next != ',') return next == ']';
    }
}

bool parse_value(JsonCursor& cursor, JsonValue& value) {
    std::string_view& rest = cursor.rest;
    skip_space(rest);
    if (take(rest, "{")) return parse_object(cursor, value);
    if (take(rest, "[")) return parse_array(cursor, value);
    if (take(rest, "null")) return true;
    value.type = JsonValue::boolean;
    if (take(rest, "false")) return true;
    if (take(rest, "true")) return value.flag = true;
    value.type = JsonValue::string;
    if (rest.starts_with('"')) return parse_string(rest, value.text);
    value.type = JsonValue::number;
    return parse_number(rest, value.value);
}

}  // namespace

// The outermost value has depth 1. Depth goes down again even after a failure, while the count of
// values only grows, also across calls with the same cursor.
bool package_json_parse(JsonCursor& cursor, JsonValue& value) {
    const bool parsed = ++cursor.depth <= kMaxDepth && ++cursor.values <= kMaxValues && parse_value(cursor, value);
    --cursor.depth;
    return parsed;
}

const JsonValue* package_json_member(const JsonValue& object, std::string_view key) {
    const auto found = object.members.find(key);
    return found == object.members.end() ? nullptr : &found->second;
}

std::string package_json_text(const JsonValue& object, std::string_view key, std::size_t most_bytes) {
    const JsonValue* member = package_json_member(object, key);
    if (!member) return {};
    std::string text = member->text;
    // Steps back while the first byte to go is the middle of a character. "aé" is 61 C3 A9: cut to
    // 2 bytes, A9 would go alone, so only "a" stays.
    if (text.size() > most_bytes) {
        while (most_bytes && (u8(text[most_bytes]) & 0xC0) == 0x80) --most_bytes;
        text.resize(most_bytes);
    }
    // Escapes such as \n can still bring control characters in, although parse_string refuses raw
    // ones.
    for (char& sign : text)
        if (u8(sign) < 0x20) sign = ' ';
    return text;
}

bool package_json_is_integer(const JsonValue& value, double low, double high) {
    return value.type == JsonValue::number && value.value >= low && value.value <= high &&
           value.value == std::floor(value.value);
}
