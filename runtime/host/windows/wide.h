// UTF-8 for the program, UTF-16 for Windows.
#pragma once
#include "host/files.h"
#include "host/text.h"

#include <string>

inline std::wstring wide(const std::string& text) {
    const std::string good = text_as_utf8(text);
    return std::filesystem::path(std::u8string(good.begin(), good.end())).native();
}
inline std::string utf8(const std::wstring& text) { return utf8_from_path(text); }
