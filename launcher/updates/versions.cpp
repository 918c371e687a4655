/*
 * Turns version texts into lists of numbers and compares those. Validity and comparison both rest
 * on the parser, which stops at the first thing that is no number, so "0.12.0-beta" counts the
 * same as "0.12.0".
 */
#include "launcher/updates/versions.h"

#include <algorithm>

static bool is_digit(char sign) { return sign >= '0' && sign <= '9'; }
static bool is_letter(char sign) { return (sign >= 'a' && sign <= 'z') || (sign >= 'A' && sign <= 'Z'); }

std::string_view update_version_strip_v(std::string_view version) {
    if (version.starts_with('v') || version.starts_with('V')) version.remove_prefix(1);
    return version;
}

std::vector<int> update_version_parse(std::string_view version) {
    constexpr std::size_t kMostNumbers = 8;
    constexpr int kLargest = 1'000'000;
    version = update_version_strip_v(version);
    std::vector<int> numbers;
    while (numbers.size() < kMostNumbers && !version.empty() && is_digit(version[0])) {
        int number = 0;
        // Held at a million after each digit: the next step then reaches little more than ten
        // million, and an int cannot overflow.
        for (; !version.empty() && is_digit(version[0]); version.remove_prefix(1))
            number = std::min(number * 10 + version[0] - '0', kLargest);
        numbers.push_back(number);
        if (!version.starts_with('.')) break;
        version.remove_prefix(1);
    }
    return numbers;
}

bool update_version_valid(std::string_view version) {
    const auto fits = [](char sign) {
        return is_letter(sign) || is_digit(sign) || std::string_view(".-+_").find(sign) != std::string_view::npos;
    };
    // "v" alone passes the test of its signs, but has no number and is refused.
    return version.size() <= 40 && std::all_of(version.begin(), version.end(), fits) &&
           !update_version_parse(version).empty();
}

bool update_version_newer(std::string_view a, std::string_view b) {
    std::vector<int> left = update_version_parse(a), right = update_version_parse(b);
    const std::size_t size = std::max(left.size(), right.size());
    // Zeros fill the shorter list, so "1.2" equals "1.2.0". Numbers are compared as numbers: 1.10
    // is newer than 1.9.
    left.resize(size);
    right.resize(size);
    return left > right;
}
