// Files by UTF-8 paths of any length. "/" and "\\" both separate folders.
#pragma once
#include "host/types.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <span>
#include <string>
#include <system_error>
#include <thread>
#include <vector>

std::filesystem::path path_from_utf8(const std::string& path);
std::string utf8_from_path(const std::filesystem::path& path);

const std::string& program_folder();  // with its trailing separator

std::FILE* files_open(const std::string& path, const char* mode);  // null when it cannot be opened
std::string files_absolute(const std::string& path);
bool files_exists(const std::string& path);  // a file or a folder
bool files_is_folder(const std::string& path);
bool files_remove(const std::string& path);

// The names of a folder's files that end in `suffix`, letter case aside, sorted.
std::vector<std::string> files_list(const std::string& folder, const std::string& suffix);

enum class FileRead { ok, missing, unreadable };
FileRead files_read(const std::string& path, std::vector<u8>& out);
bool files_write(const std::string& path, std::span<const u8> bytes);

// Tries again for half a second: another program may hold the file for a moment, the launcher or a virus scanner.
template <class Attempt>
bool files_patiently(Attempt attempt) {
    for (int tries = 1; !attempt(); ++tries) {
        if (tries == 10) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return true;
}
FileRead files_read_patiently(const std::string& path, std::vector<u8>& out);

// The whole new file or the whole old one, whatever happens on the way: written as PATH + `temporary`, forced to disk,
// then moved.
bool files_write_whole(const std::string& path, std::span<const u8> bytes, const std::string& temporary = ".tmp");

enum FilesMove : u32 { kMoveToDisk = 1, kMoveAcrossVolumes = 2 };
bool files_move_replace(const std::string& from, const std::string& to, u32 flags);
void files_create_directories(const std::string& path);
std::error_code files_to_disk(const std::string& path);  // forces what a program wrote there
bool files_is_link(const std::string& path);             // it stands for another file or folder
