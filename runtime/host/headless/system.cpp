#include "host/files.h"
#include "host/platform.h"

#include <fcntl.h>
#include <unistd.h>

std::string platform_program_path() {
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error);
}

void platform_debug_output(const char*) {}
void platform_message_box(const char*) {}

static void to_disk(const std::string& path, int flags) {
    if (const int file = open(path.c_str(), flags); file >= 0) {
        fsync(file);
        close(file);
    }
}

bool files_move_replace(const std::string& from, const std::string& to, u32 flags) {
    if (flags & kMoveToDisk) to_disk(from, O_RDWR);
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error == std::errc::cross_device_link && (flags & kMoveAcrossVolumes)) {
        const std::string near = to + ".moving";
        std::filesystem::copy_file(from, near, std::filesystem::copy_options::overwrite_existing, error);
        if (!error) std::filesystem::rename(near, to, error);
        if (!error) files_remove(from);
    }
    if (!error && (flags & kMoveToDisk)) to_disk(std::filesystem::path(to).parent_path().string() + "/.", O_RDONLY);
    return !error;
}
