#include "levels/pictures/pictures.h"

namespace {

// Names are UTF-8. Letters with an accent lose it: neither the game's art nor our alphabet has any.
std::string plain_capitals(std::string_view name) {
    constexpr std::string_view kFromC0 = "AAAAAAACEEEEIIIIDNOOOOOXOUUUUYTS";
    std::string plain;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const u8 sign = name[i];
        if (sign >= 'a' && sign <= 'z') plain += char(sign - 'a' + 'A');
        else if (sign < 0x80) plain += char(sign);
        else if (sign == 0xC3 && i + 1 < name.size()) plain += kFromC0[name[++i] & 31];
        else if (sign >= 0xC0) plain += '?';  // the first byte of any other sign
    }
    return plain;
}

}  // namespace

// The first word stands above the rest. Only where that leaves a line too long for a label do the two share the words
// more evenly.
NameLines builder_name_lines(std::string_view name) {
    constexpr std::size_t kMostLetters = 16;
    std::string text = plain_capitals(name);
    text.erase(0, text.find_first_not_of(' '));
    const auto longer = [](const NameLines& lines) { return std::max(lines[0].size(), lines[1].size()); };
    const auto split = [&](std::size_t blank) { return NameLines{text.substr(0, blank), text.substr(blank + 1)}; };
    std::size_t blank = text.find(' ');
    if (blank == text.npos) return {text, ""};
    NameLines best = split(blank);
    while (longer(best) > kMostLetters && (blank = text.find(' ', blank + 1)) != text.npos)
        if (const NameLines lines = split(blank); longer(lines) < longer(best)) best = lines;
    return best;
}
