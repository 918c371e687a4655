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

inline std::string text_of(const std::string& path) {
    std::vector<u8> bytes;
    files_read(path, bytes);
    return {bytes.begin(), bytes.end()};
}

// One for the whole run: the process that a death test starts finds it in its environment.
inline const std::string& test_folder() {
    static const std::string folder = [] {
        if (const wchar_t* parents = _wgetenv(L"VG_TEST_FOLDER")) return utf8_from_path(parents);
        const std::string made = utf8_from_path(std::filesystem::temp_directory_path()) + "windows-" +
                                 std::to_string(GetCurrentProcessId()) + "\\";
        files_create_directories(made);
        set_environment(L"VG_TEST_FOLDER", made);
        return made;
    }();
    return folder;
}

// The log since the last call.
inline std::string new_log() {
    static std::size_t seen = 0;
    const std::string all = text_of(test_folder() + "log");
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
