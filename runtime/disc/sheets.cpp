#include "disc/sheets.h"

#include "host/files.h"
#include "host/text.h"

std::string disc_find_sheet(std::string folder, const std::function<bool(const std::string&)>& is_the_game) {
    for (int level = 0; level < 3; ++level) {
        const std::vector<std::string> found = files_list(folder, ".cue");
        for (const std::string& sheet : found)
            if (found.size() == 1 || is_the_game(folder + sheet)) return folder + sheet;
        if (!found.empty()) return folder + found.front();
        if (folder.size() < 4) break;
        const std::size_t parent = folder.find_last_of("/\\", folder.size() - 2);
        if (parent == std::string::npos) break;
        folder.resize(parent + 1);
    }
    return {};
}

// Older tools write names in the system's own letters, and some leave the quotes out.
std::string disc_sheet_file(std::string_view line) {
    constexpr std::string_view kKey = "FILE ", kQuoted = "FILE \"";
    if (const std::size_t key = line.find(kQuoted); key != line.npos) {
        line.remove_prefix(key + kQuoted.size());
        return text_as_utf8(line.substr(0, line.find_first_of("\"\r")));
    }
    line = trimmed(line);
    if (!line.starts_with(kKey)) return {};
    return text_as_utf8(trimmed(line.substr(kKey.size(), line.rfind(' ') - kKey.size())));
}

std::vector<std::string> disc_sheet_files(const std::string& sheet) {
    std::vector<u8> bytes;
    if (files_read(sheet, bytes) != FileRead::ok) return {};
    std::vector<std::string> names;
    for (const std::string_view line : split({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, "\n"))
        if (std::string name = disc_sheet_file(line); !name.empty()) names.push_back(std::move(name));
    return names;
}
