#include "disc/language.h"

#include "disc/data_file.h"
#include "host/log.h"

std::vector<std::string> disc_language_text(u32 language) {
    constexpr u32 kLanguages = 3, kFirstEntry = 13, kLines = 281;
    if (language >= kLanguages) return {};
    const auto text = disc_read_dat_entry(kFirstEntry + language);
    if (!text) return {};

    std::vector<std::string> lines;
    for (std::string_view rest(reinterpret_cast<const char*>(text->data()), text->size()); !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        line = line.substr(0, line.find_last_not_of(std::string_view("\r\0", 2)) + 1);
        if (!line.empty() && line[0] != '#') lines.emplace_back(line);
    }
    if (lines.size() == kLines) return lines;
    log_printf("cd: the text of language %u has %zu lines, not 281: left alone\n", language, lines.size());
    return {};
}
