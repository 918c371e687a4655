#include "launcher/system.h"

#include "host/files.h"

#include <chrono>
#include <cstdio>
#include <random>

// As Windows programs take their command line apart: a quote needs a backslash, and backslashes before a quote are
// doubled.
static void append_quoted(std::string& line, const std::string& argument) {
    line += '"';
    std::size_t backslashes = 0;
    for (const char c : argument) {
        if (c == '"') line.append(backslashes + 1, '\\');
        backslashes = c == '\\' ? backslashes + 1 : 0;
        line += c;
    }
    line.append(backslashes, '\\');
    line += '"';
}

std::string launcher_command_line(const std::string& program, const std::vector<std::string>& arguments) {
    std::string line = '"' + program + '"';
    for (const std::string& argument : arguments) {
        line += ' ';
        append_quoted(line, argument);
    }
    return line;
}

int launcher_run_and_wait(ProgramStart start) {
    start.environment.push_back("VG_HIDDEN=1");  // the game opens no message box: its exit code tells enough
    ChildProgram program;
    return program.start(start) ? program.wait() : -1;
}

std::string launcher_secret() {
    std::random_device random;
    std::string digits;
    for (int i = 0; i < 4; ++i) {
        char part[9];
        std::snprintf(part, sizeof part, "%08x", unsigned(random()));
        digits += part;
    }
    return digits;
}

FileStat launcher_stat_file(const std::string& path) {
    using namespace std::chrono;
    std::error_code error;
    const std::filesystem::path file = path_from_utf8(path);
    const std::filesystem::file_status status = std::filesystem::status(file, error);
    if (!std::filesystem::exists(status)) return {};
    FileStat stat{.exists = true, .is_folder = std::filesystem::is_directory(status)};
    if (const auto modified = std::filesystem::last_write_time(file, error); !error)
        stat.modified = floor<seconds>(file_clock::to_sys(modified)).time_since_epoch().count();
    if (!stat.is_folder) stat.size = std::filesystem::file_size(file, error);
    if (error) stat.size = 0;
    return stat;
}
