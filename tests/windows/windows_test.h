// What the tests of the Windows layer share: a folder, the log, the window.
#pragma once
#include "host/files.h"
#include "host/log.h"
#include "host/platform.h"
#include "host/settings.h"

#include <gtest/gtest.h>

#include <string>

#include <windows.h>
#undef DrawState

inline void set_environment(const wchar_t* name, const std::string& value) {
    _wputenv_s(name, path_from_utf8(value).c_str());
}

inline const std::string& test_folder() {
    static const std::string folder = [] {
        const std::string made = utf8_from_path(std::filesystem::temp_directory_path()) + "windows-" +
                                 std::to_string(GetCurrentProcessId()) + "\\";
        files_create_directories(made);
        return made;
    }();
    return folder;
}

// The log since the last call.
inline std::string new_log() {
    static std::size_t seen = 0;
    std::vector<u8> text;
    files_read(test_folder() + "log", text);
    const std::string all(text.begin(), text.end());
    return all.substr(std::min(std::exchange(seen, all.size()), all.size()));
}

inline bool contains(const std::string& text, const std::string& part) { return text.find(part) != std::string::npos; }

// The one window of this program, made when the first test needs it.
inline void need_window() {
    static const bool made = [] {
        settings.window_width = 640;
        settings.window_height = 480;
        return platform_create_window();
    }();
    ASSERT_TRUE(made);
}
