#include "launcher/settings/redrawn_pictures.h"

#include "host/files.h"
#include "host/threads.h"
#include "launcher/launcher.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace fs = std::filesystem;

static fs::path cache_folder() { return path_from_utf8(launcher.game_folder + "aicache"); }

static u64 size_of(const fs::path& folder) {
    u64 bytes = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code unreadable;
        const u64 size = entry->is_regular_file(unreadable) ? entry->file_size(unreadable) : 0;
        if (!unreadable) bytes += size;
    }
    return bytes;
}

static int delete_all(const fs::path& folder) {  // how many stay: in use, or read-only
    int left = 0;
    std::vector<fs::path> entries;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        entries.push_back(entry->path());
    for (const fs::path& entry : entries) {
        std::error_code stays;
        fs::remove_all(entry, stays);
        if (stays) ++left;
    }
    fs::remove(folder, error);
    return left;
}

template <class Work>
static void work_on_pictures(Work work) {
    if (redrawn_pictures.busy || launcher.taking_pictures) return;
    redrawn_pictures.busy = true;
    if (!thread_start(std::move(work))) redrawn_pictures.busy = false;
}

static void measured(u64 bytes) {
    redrawn_pictures = {bytes};
    launcher_redraw();
}

void redrawn_pictures_measure() {
    work_on_pictures([folder = cache_folder()] { launcher_post([bytes = size_of(folder)] { measured(bytes); }); });
}

void redrawn_pictures_delete() {
    work_on_pictures([folder = cache_folder()] {
        const int left = delete_all(folder);
        launcher_post([left, bytes = size_of(folder)] {
            measured(bytes);
            launcher_toast(left == 0 ? "Cache cleared."
                                     : std::to_string(left) + (left == 1 ? " file" : " files") +
                                           " of the cache couldn't be deleted (in use or read-only). " +
                                           megabytes_text(bytes) + " left.");
        });
    });
}

std::string megabytes_text(u64 bytes) {
    char text[32];
    std::snprintf(text, sizeof text, "%.1f MB", std::max(double(bytes) / (1 << 20), 0.1));
    return text;
}
