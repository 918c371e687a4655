// UTF-8 for the program, UTF-16 for Windows.
#pragma once
#include <filesystem>
#include <string>

inline std::wstring wide(const std::string& text) {
    return std::filesystem::path(std::u8string(text.begin(), text.end())).native();
}
inline std::string utf8(const std::wstring& text) {
    const std::u8string narrow = std::filesystem::path(text).u8string();
    return {narrow.begin(), narrow.end()};
}
