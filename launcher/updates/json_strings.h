// Picks single texts out of the release service's answers, which come in JSON and may be broken or cut short: nothing
// here ever fails.
#pragma once
#include <optional>
#include <string>
#include <string_view>

// The text of a key of the outermost object. Raw: each backslash dropped, the sign behind it kept. Empty: none.
std::string update_json_raw_string(std::string_view json, std::string_view key);
std::optional<std::u32string> update_json_string(std::string_view json, std::string_view key);  // escapes decoded

std::u32string update_json_unescape(std::string_view text);  // at most 16384 characters

// The character at a place, which then moves past it. Bytes that are no UTF-8 give U+FFFD.
char32_t update_utf8_next(std::string_view text, std::size_t& at);
