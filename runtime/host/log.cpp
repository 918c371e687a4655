#include "host/log.h"

#include "host/environment.h"
#include "host/files.h"
#include "host/platform.h"
#include "host/types.h"

#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <unordered_set>
#include <utility>

namespace {

constexpr std::size_t kLineSize = 4096;
constexpr u64 kFileLimit = 32 << 20;
constexpr char kHead[] =  // players send the file to others
    "log: what this run did, for whoever looks for a fault.\n"
    "log: Online play leaves players' addresses, names, room codes and chat in it. Mind who gets to see it.\n";

struct Log {
    std::recursive_mutex mutex;  // a crash while a line is written is reported by the same thread
    std::FILE* file = nullptr;
    u64 file_bytes = 0;
    std::string path;
    std::unordered_set<std::string> keys_seen;
    const bool stamped = environment("VG_LOG_TIME").has_value();
};

Log& the_log() {
    static Log* log = new Log;  // never freed: threads may write while the process ends
    return *log;
}

std::FILE* open_file(const Log& log) {
    const std::string path =
        environment("VG_LOG").value_or(log.path.empty() ? program_folder() + "vorngommels.log" : log.path);
    // Emptied first, then opened for appending: what another program adds to it stays.
    if (std::FILE* emptied = files_open(path, "wb")) std::fclose(emptied);
    std::FILE* const file = files_open(path, "ab");
    if (file) std::fputs(kHead, file);
    return file;
}

std::string time_stamp() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const s64 ms = std::chrono::duration_cast<std::chrono::milliseconds>(now).count() % 86'400'000;
    char text[24];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d.%03d ", int(ms / 3'600'000), int(ms / 60'000 % 60),
                  int(ms / 1000 % 60), int(ms % 1000));
    return text;
}

bool wants_stamp(std::string_view line) { return line.starts_with("netplay:") || line.starts_with("watchdog:"); }

void write_to_file(Log& log, std::string_view line) {
    if (!log.file) log.file = open_file(log);
    if (!log.file || log.file_bytes >= kFileLimit) return;
    log.file_bytes += line.size();
    if (log.file_bytes >= kFileLimit) line = "log size limit reached, further output dropped\n";
    std::fwrite(line.data(), 1, line.size(), log.file);
    std::fflush(log.file);
}

void write_line(Log& log, const char* line) {
    char stamped[kLineSize];
    if (log.stamped && wants_stamp(line)) {
        std::snprintf(stamped, sizeof stamped, "%s%s", time_stamp().c_str(), line);
        line = stamped;
    }
    write_to_file(log, line);
    platform_debug_output(line);
    std::fputs(line, stdout);
    std::fflush(stdout);
}

}  // namespace

void log_set_path(std::string path) { the_log().path = std::move(path); }

void log_printf(const char* format, ...) {
    char line[kLineSize];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);

    Log& log = the_log();
    std::lock_guard lock(log.mutex);
    write_line(log, line);
}

void log_once(std::string_view key, const char* format, ...) {
    Log& log = the_log();
    std::lock_guard lock(log.mutex);
    if (!log.keys_seen.emplace(key).second) return;
    char line[kLineSize];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    write_line(log, line);
}

bool platform_is_hidden_run() {
    static const bool hidden = environment("VG_HIDDEN").has_value();
    return hidden;
}

void platform_fatal(const char* format, ...) {
    char message[kLineSize];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(message, sizeof message, format, arguments);
    va_end(arguments);

    log_printf("FATAL: %s\n", message);
    if (platform_before_fatal) std::exchange(platform_before_fatal, nullptr)();
    if (!platform_is_hidden_run()) platform_message_box(message);
    platform_exit_process(1);
}
