#include "host/files.h"
#include "host/platform.h"

#include "host/windows/wide.h"

#include <windows.h>

std::string platform_program_path() {
    std::wstring path(MAX_PATH, L'\0');
    for (;;) {
        const DWORD length = GetModuleFileNameW(nullptr, path.data(), DWORD(path.size()));
        if (length < path.size()) return utf8_from_path(path.substr(0, length));
        path.resize(path.size() * 2);
    }
}

void platform_debug_output(const char* line) {
    if (IsDebuggerPresent()) OutputDebugStringA(line);
}

void platform_message_box(const char* message) {
    MessageBoxW(nullptr, wide(message).c_str(), L"Vorn Gommels", MB_OK | MB_ICONERROR);
}

bool files_move_replace(const std::string& from, const std::string& to, u32 flags) {
    DWORD move = MOVEFILE_REPLACE_EXISTING;
    if (flags & kMoveAcrossVolumes) move |= MOVEFILE_COPY_ALLOWED;
    if (flags & kMoveToDisk) {
        move |= MOVEFILE_WRITE_THROUGH;
        const HANDLE file = CreateFileW(path_from_utf8(from).c_str(), GENERIC_WRITE,
                                        FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING, 0, nullptr);
        if (file != INVALID_HANDLE_VALUE) {
            FlushFileBuffers(file);
            CloseHandle(file);
        }
    }
    return MoveFileExW(path_from_utf8(from).c_str(), path_from_utf8(to).c_str(), move);
}
