// The game's text in another language of its disc: their lines are paired with the English ones.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct LanguageTable {
    struct Pattern {  // a text with a number or a name in it
        std::string before, after;
        std::string shown_before, shown_after;
    };
    std::unordered_map<std::string, std::string> texts;
    std::vector<Pattern> patterns;

    std::optional<std::string> find(std::string_view english) const;  // with its blanks or without them
};
LanguageTable language_table(std::span<const std::string> english, std::span<const std::string> other);
