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

// Words stay whole, and the longer line is as short as they allow.
NameLines builder_name_lines(std::string_view name) {
    const std::string text = plain_capitals(name);
    NameLines best{text, ""};
    for (std::size_t blank = text.find(' '); blank != text.npos; blank = text.find(' ', blank + 1)) {
        NameLines lines{text.substr(0, blank), text.substr(blank + 1)};
        if (std::max(lines[0].size(), lines[1].size()) < std::max(best[0].size(), best[1].size())) best = lines;
    }
    return best;
}
