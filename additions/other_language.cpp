#include "additions/other_language.h"

#include "disc/language.h"
#include "graphics/hooks.h"
#include "host/environment.h"
#include "host/hooks.h"
#include "host/log.h"
#include "host/settings.h"
#include "host/text.h"

#include <algorithm>
#include <cctype>

namespace {

std::string without_blanks(std::string_view text) {
    std::string letters(text);
    std::erase(letters, ' ');
    return letters;
}
// As far as they can be told from the picture: some fonts have only capitals.
std::string letters_of(std::string_view text) { return upper_case(without_blanks(text)); }

// What the game draws in one go. An underscore names a button, or where the text stands, by the letter behind it.
std::vector<std::string> pieces_of(std::string_view line) {
    std::vector<std::string> pieces(1);
    while (!line.empty()) {
        const bool ends = line.starts_with("\\n") || (line[0] == '_' && line.size() > 1);
        if (ends) pieces.emplace_back();
        else pieces.back() += line[0];
        line.remove_prefix(ends ? 2 : 1);
    }
    for (std::string& piece : pieces) piece = trimmed(piece);
    return pieces;
}

// "%d", "%2s": the game puts a number or a name there.
struct Filled {
    std::string before, after;
};
std::optional<Filled> filled(std::string_view piece) {
    const std::size_t sign = piece.find('%');
    if (sign == piece.npos) return {};
    std::size_t end = sign + 1;
    while (end < piece.size() && std::isdigit(u8(piece[end]))) ++end;
    if (end == piece.size() || !std::isalpha(u8(piece[end]))) return {};
    return Filled{std::string(piece.substr(0, sign)), std::string(piece.substr(end + 1))};
}

void pair(LanguageTable& table, const std::string& english, const std::string& other) {
    if (english.empty() || other.empty() || english == other) return;
    const std::optional<Filled> from = filled(english), to = filled(other);
    if (!from) {
        table.texts.try_emplace(letters_of(english), other);
    } else if (to && from->before + from->after != "") {  // else it would fit every text
        table.patterns.push_back({letters_of(from->before), letters_of(from->after), to->before, to->after});
    }
}

// 0: the game's own.
s64 shown_language() {
    const s64 language = environment_number("VG_LANG_SHOWN", net_is_online() ? settings.language : 0);
    return std::max<s64>(language, 0);
}

}  // namespace

LanguageTable language_table(std::span<const std::string> english, std::span<const std::string> other) {
    LanguageTable table;
    if (english.size() != other.size()) return table;
    for (std::size_t line = 0; line < english.size(); ++line) {
        const std::vector<std::string> from = pieces_of(english[line]), to = pieces_of(other[line]);
        if (from.size() != to.size()) continue;
        for (std::size_t i = 0; i < from.size(); ++i) pair(table, from[i], to[i]);
    }
    return table;
}

std::optional<std::string> LanguageTable::find(std::string_view text) const {
    const std::string english = letters_of(text);
    if (const auto found = texts.find(english); found != texts.end()) return found->second;
    for (const Pattern& pattern : patterns) {
        const std::size_t around = pattern.before.size() + pattern.after.size();
        const bool fits = english.starts_with(pattern.before) && english.ends_with(pattern.after);
        if (english.size() <= around || !fits) continue;
        const std::string filling = without_blanks(text).substr(pattern.before.size(), english.size() - around);
        return pattern.shown_before + filling + pattern.shown_after;
    }
    return {};
}

std::optional<std::string> lang_text_for(std::string_view letters) {
    static s64 language = 0;
    static LanguageTable table;
    const s64 shown = shown_language();
    if (shown == 0) return {};
    if (shown != language) {
        language = shown;
        table = language_table(disc_language_text(0), disc_language_text(u32(shown)));
        if (!table.texts.empty())
            log_printf("text: language %d shown over English: %zu lines, %zu with a number or a name\n", int(shown),
                       table.texts.size(), table.patterns.size());
    }
    return table.find(letters);
}
