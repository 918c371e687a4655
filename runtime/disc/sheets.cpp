#include "disc/sheets.h"

#include "host/files.h"
#include "host/text.h"

std::string disc_find_sheet(std::string folder) {
    for (int level = 0; level < 3; ++level) {
        const std::vector<std::string> found = files_list(folder, ".cue");
        if (!found.empty()) return folder + found.front();
        if (folder.size() < 4) break;
        const std::size_t parent = folder.find_last_of("/\\", folder.size() - 2);
        if (parent == std::string::npos) break;
        folder.resize(parent + 1);
    }
    return {};
}

std::vector<std::string> disc_sheet_files(const std::string& sheet) {
    std::vector<u8> bytes;
    if (files_read(sheet, bytes) != FileRead::ok) return {};
    std::vector<std::string> names;
    for (std::string_view line : split({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, "\n")) {
        const std::size_t key = line.find("FILE"), open = key == line.npos ? key : line.find('"', key);
        const std::size_t close = open == line.npos ? open : line.find('"', open + 1);
        if (close != line.npos) names.push_back(text_as_utf8(line.substr(open + 1, close - open - 1)));
    }
    return names;
}
