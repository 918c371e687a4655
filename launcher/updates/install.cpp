/*
 * Downloads a release into the folder "update", unpacks and checks it there, and then moves its
 * files over the installed ones, keeping a back-up of each file it replaces. The journal, together
 * with which staged copies are already gone, is the state that tells a finished replacement from
 * one broken off. finish_replacement() reads that state, so it must run before "update" is
 * removed; update_install() and update_settle_backups() both keep this order. At the next start
 * update_settle_backups() completes or undoes the replacement, then puts back or removes each
 * remaining .old file.
 */
#include "launcher/updates/install.h"

#include "host/clock.h"
#include "host/files.h"
#include "host/platform.h"
#include "host/text.h"
#include "launcher/launcher.h"
#include "launcher/system.h"
#include "launcher/updates/notes.h"
#include "launcher/updates/releases.h"
#include "launcher/updates/updates.h"
#include "launcher/updates/versions.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kLauncherProgram = "VornGommelsLauncher.exe";
// A package must hold each of these, and may hold those of kAllowed and plain files in the
// licenses folder. Any other name makes update_check_package() refuse the whole package.
constexpr std::string_view kRequired[] = {"VornGommels.exe", kLauncherProgram, "CHANGELOG.md"};
constexpr std::string_view kAllowed[] = {"SDL3.dll", "LICENSE", "PLAYING.md", "README.txt"};
constexpr std::string_view kLicenses = "licenses\\";
// The 257th file ends the listing with a failure. A folder inside one whose prefix has already
// reached 64 bytes is not entered, which bounds the recursion.
constexpr std::size_t kMostFiles = 256, kLongestPrefix = 64;
constexpr char kCannotWrite[] = "can't write to the game folder";

// Windows file names don't differ by case, so the comparison must not either.
bool same_name(std::string_view a, std::string_view b) {
    return lower_case(std::string(a)) == lower_case(std::string(b));
}

std::string staging(const std::string& folder) { return folder + "update\\"; }
std::string staged(const std::string& folder, const std::string& path) { return staging(folder) + "files\\" + path; }
std::string backup_of(const std::string& target) { return target + ".old"; }

// A failure is ignored here because the removal or move that follows reports its own.
void clear_read_only(const std::string& path) {
    std::error_code ignored;
    fs::permissions(path_from_utf8(path), fs::perms::owner_write, fs::perm_options::add, ignored);
}
bool remove_file(const std::string& path) {  // true: it is gone
    clear_read_only(path);
    return files_remove(path) || !files_exists(path);
}
// Windows refuses to replace a read-only file, so an existing target loses that mark first.
bool move_file(const std::string& from, const std::string& to) {
    if (files_exists(to)) clear_read_only(to);
    return files_patiently([&] { return files_move_replace(from, to, kMoveToDisk); });
}

// --- The journal of a replacement ------------------------------------------------------------------------------
// It is written when every file that will be replaced has its back-up, and names them in their order. A file whose
// staged copy is gone has been replaced; when that of the last is gone, the update is complete and its back-ups are
// done with.

struct Replacement {
    std::string path;
    // False for a file that the release adds: undoing it means removing it, as there is no back-up
    // to return to.
    bool existed;
};
using Journal = std::vector<Replacement>;

// The journal lies beside "files\\", not in it, so it is not listed as part of the package. It
// goes when the staging folder is removed.
std::string journal_path(const std::string& folder) { return staging(folder) + "journal.txt"; }

// One line for each file, such as "replaces VornGommels.exe" or "adds LICENSE". The order counts,
// as finish_replacement() looks at the last line.
bool write_journal(const std::string& folder, const Journal& journal) {
    std::string text;
    for (const Replacement& file : journal) text += (file.existed ? "replaces " : "adds ") + file.path + "\n";
    return files_write_whole(journal_path(folder), {reinterpret_cast<const u8*>(text.data()), text.size()});
}

bool read_journal(const std::string& folder, Journal& journal) {  // false: there is one that cannot be read now
    std::vector<u8> text;
    if (files_read_patiently(journal_path(folder), text) == FileRead::unreadable) return false;
    for (const std::string_view line : split({reinterpret_cast<const char*>(text.data()), text.size()}, "\n")) {
        // "replaces X" has its space at 8, so the path starts at 9. Without a space npos + 1 wraps
        // to 0 and the whole line is taken as the path.
        const std::string_view path = line.substr(std::min(line.find(' ') + 1, line.size()));
        // Names that no package may hold are dropped, the empty one after the last line end among
        // them, so a damaged journal can't direct the roll-back to other files.
        if (update_is_package_file(path)) journal.push_back({std::string(path), line.starts_with("replaces ")});
    }
    return true;
}

// Each file as it was before. May be broken off and begun again.
bool roll_back(const std::string& folder, const Journal& journal) {
    bool done = true;
    for (auto file = journal.rbegin(); file != journal.rend(); ++file) {
        const std::string target = folder + file->path, backup = backup_of(target);
        // A target can be missing when move_into_place() was broken off between moving the old
        // file aside and moving the new one in.
        const bool replaced = !files_exists(staged(folder, file->path)), away = !files_exists(target);
        // An added file is removed only if its staged copy has left. A replaced one without a
        // back-up counts as done while its target is there, which is also how a second run finds
        // what the first has restored, since the move uses up the back-up. A back-up whose target
        // was not touched is merely removed.
        if (!file->existed) done &= !replaced || remove_file(target);
        else if (!files_exists(backup)) done &= !away;
        else if (replaced || away) done &= move_file(backup, target);
        else remove_file(backup);
    }
    return done;
}

bool finish_replacement(const std::string& folder) {
    Journal journal;
    if (!read_journal(folder, journal)) return false;
    // With A, B and the launcher in the journal, a staged launcher still present means the end was
    // not reached, so A and B go back too. No journal means that no file was replaced yet, which
    // also counts as complete.
    const bool complete = journal.empty() || !files_exists(staged(folder, journal.back().path));
    // The journal goes last: if the roll-back fails, it stays and a later call can begin again.
    return (complete || roll_back(folder, journal)) && remove_file(journal_path(folder));
}

// --- Replacing ---------------------------------------------------------------------------------------------------

std::string disk_error(std::error_code error, const std::string& otherwise) {
    return error == std::errc::no_space_on_device ? "the disk is full" : otherwise;
}

std::error_code make_backup(const std::string& target) {
    const std::string backup = backup_of(target);
    std::error_code error;
    clear_read_only(target);
    if (!remove_file(backup) && fs::equivalent(path_from_utf8(backup), path_from_utf8(target), error))
        return {};  // of the last try: a link to a program that runs may be there to stay
    // A hard link takes no second copy of the data, and still names the old file once another is
    // moved over the target. Where links can't be made, the file is copied. Neither call
    // overwrites, so a different back-up that could not be removed ends in an error.
    fs::create_hard_link(path_from_utf8(target), path_from_utf8(backup), error);
    if (!error) return {};
    fs::copy_file(path_from_utf8(target), path_from_utf8(backup), error);
    return error ? error : files_to_disk(backup);
}

// A program that runs can be renamed, but nothing can be written over it.
bool move_into_place(const std::string& fresh, const std::string& target) {
    // The old program is parked in the staging folder, as
    // "update\\files\\VornGommels.exe.running". This name differs from the staged one, so the test
    // for a staged copy that is gone still holds.
    const std::string aside = fresh + ".running";
    if (move_file(fresh, target)) return true;
    if (!move_file(target, aside)) return false;
    if (move_file(fresh, target)) return true;
    // If this fails as well, the target is missing, and roll_back() fetches it from its back-up.
    move_file(aside, target);
    return false;
}

}  // namespace

std::string update_replace_files(const std::string& folder, std::vector<std::string> paths) {
    // The launcher comes last: while it is the old one, it can put everything back.
    std::stable_partition(paths.begin(), paths.end(),
                          [](const std::string& path) { return !same_name(path, kLauncherProgram); });
    // The staged files are written through to the disk before anything else. An error here returns
    // with the installed files untouched.
    for (const std::string& path : paths) {
        std::error_code error;
        clear_read_only(staged(folder, path));
        if (!files_patiently([&] { return !(error = files_to_disk(staged(folder, path))); }))
            return disk_error(error, "couldn't write " + path);
    }
    Journal journal;
    std::string error;
    for (const std::string& path : paths) {
        const std::string target = folder + path;
        if (const std::size_t end = path.rfind('\\'); end != path.npos)
            files_create_directories(folder + path.substr(0, end));
        // Entered before its back-up is made, so that roll_back() also looks after the file whose
        // back-up fails.
        journal.push_back({path, files_exists(target)});
        if (!journal.back().existed) continue;
        if (const std::error_code failure = make_backup(target)) {
            error = disk_error(failure, "couldn't replace " + path + " (is it open?)");
            break;
        }
    }
    // From here on a broken-off run can be undone at the next start, so no file may be moved
    // before the journal is written.
    if (error.empty() && !write_journal(folder, journal)) error = kCannotWrite;
    for (std::size_t i = 0; i < paths.size() && error.empty(); ++i)
        if (!move_into_place(staged(folder, paths[i]), folder + paths[i])) error = "couldn't replace " + paths[i];
    // This also clears the back-ups when the journal could not be written, as it works from the
    // list in memory. If something can't be put back, the journal stays for the next start.
    if (!error.empty() && roll_back(folder, journal)) remove_file(journal_path(folder));
    return error;
}

// --- What a package may hold -----------------------------------------------------------------------------------------

bool update_is_package_file(std::string_view path) {
    const auto is_path = [path](std::string_view name) { return same_name(path, name); };
    if (std::any_of(std::begin(kRequired), std::end(kRequired), is_path) ||
        std::any_of(std::begin(kAllowed), std::end(kAllowed), is_path))
        return true;
    if (!same_name(path.substr(0, kLicenses.size()), kLicenses)) return false;
    // A backslash is not among the permitted signs, so "licenses\\sdl.txt" passes and
    // "licenses\\a\\b.txt" does not.
    const std::string name = lower_case(std::string(path.substr(kLicenses.size())));
    return !name.empty() && name.size() <= 64 &&
           name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789.-_") == name.npos;
}

// Paths are collected relative to the base, with the prefix either empty or ending in a backslash.
// A link fails the listing instead of being followed.
static bool list_files(const std::string& base, const std::string& prefix, std::vector<std::string>& paths) {
    std::error_code error;
    for (fs::directory_iterator entry(path_from_utf8(base + prefix), error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string path = prefix + utf8_from_path(entry->path().filename());
        if (files_is_link(base + path)) return false;
        if (files_is_folder(base + path)) {
            if (prefix.size() >= kLongestPrefix || !list_files(base, path + "\\", paths)) return false;
        } else {
            paths.push_back(path);
        }
        if (paths.size() > kMostFiles) return false;
    }
    return true;
}

bool update_list_files(const std::string& folder, std::vector<std::string>& paths) {
    return list_files(folder, "", paths);
}

std::string update_check_package(const std::string& folder, const std::vector<std::string>& paths,
                                 std::string_view version) {
    for (const std::string& path : paths)
        if (!update_is_package_file(path)) return "the package holds an unexpected file: " + path;
    for (const std::string_view name : kRequired)
        if (std::none_of(paths.begin(), paths.end(), [name](const std::string& path) { return same_name(path, name); }))
            return "the package has no " + std::string(name);
    // A changelog without a version heading leaves the found version empty, which is reported as
    // "?". The comparison is by text: "0.13" is not "0.13.0".
    std::vector<u8> changelog;
    files_read(folder + "CHANGELOG.md", changelog);
    const std::string found =
        update_changelog_newest_version({reinterpret_cast<const char*>(changelog.data()), changelog.size()});
    if (found == version) return {};
    return "the package is version " + (found.empty() ? "?" : found) + ", not " + std::string(version);
}

// A link is removed itself and what it points to is left alone. Entries are gathered before the
// first is deleted, so the iterator doesn't walk a changing folder. A child that stays needs no
// check of its own, because its folder then can't be removed either.
static bool remove_tree(const std::string& path) {
    clear_read_only(path);
    if (files_is_folder(path) && !files_is_link(path)) {
        std::error_code error;
        std::vector<std::string> entries;
        for (fs::directory_iterator entry(path_from_utf8(path), error), end; !error && entry != end;
             entry.increment(error))
            entries.push_back(utf8_from_path(entry->path()));
        for (const std::string& entry : entries) remove_tree(entry);
    }
    return files_remove(path) || !files_exists(path);
}

bool update_remove_tree(const std::string& path) {
    return files_patiently([&] { return remove_tree(path); });
}

// --- The whole way ---------------------------------------------------------------------------------------------------

// The archive lies beside the destination. tar.exe is told so from there: in a whole path it loses the letters that the
// system's old code page has not, and players have folders in every alphabet.
static std::string unpack(const std::string& archive, const std::string& destination) {
    const std::string program = update_tar_program();
    if (program.empty()) return "Windows has no tar.exe to unpack it";
    constexpr s64 kMostMilliseconds = 120'000;
    ChildProgram tar;
    if (!tar.start({.program = program, .folder = destination, .arguments = {"-xf", "..\\" + archive, "-C", "."}}))
        return "couldn't start tar.exe";
    // Looks every 20 ms for at most two minutes. A tar.exe that still runs after that counts as
    // failed, like one with an exit code other than 0.
    for (const s64 start = clock_ms(); tar.running() && clock_ms() - start < kMostMilliseconds;) platform_sleep(20);
    return !tar.running() && tar.exit_code() == 0 ? "" : "couldn't unpack the package";
}

std::string update_install(const std::string& folder, std::string_view tag, UpdateProgress& progress) {
    progress.start();
    // Checked first, because the tag goes into the package's name and so into a path.
    if (!update_version_valid(tag)) return "the release's name is not a version";
    const std::string version(update_version_strip_v(tag)), files = staging(folder) + "files\\";
    // The journal of an earlier try is settled before its folder goes: without the staged copies
    // nobody could tell how far that try came.
    if (!finish_replacement(folder) || !update_remove_tree(staging(folder))) return kCannotWrite;
    files_create_directories(files);
    if (!files_is_folder(files)) return kCannotWrite;

    const std::string package = update_package_name(kLauncherReleases, tag);
    const SignedFile download = update_download_signed(kLauncherReleases, tag, staging(folder) + package, progress);
    if (!download.error.empty()) return download.error;

    progress.stage = UpdateProgress::checking;
    if (const std::string error = unpack(package, files); !error.empty()) return error;
    std::vector<std::string> paths;
    if (!update_list_files(files, paths)) return "the package holds something other than files";
    if (const std::string error = update_check_package(files, paths, version); !error.empty()) return error;

    InstallGate open = InstallGate::free;
    // The gate passes from free to replacing in one step. If it is in any other state, the install
    // ends before a single installed file is touched. Once taken, it is freed after a failure too.
    if (!install_gate.compare_exchange_strong(open, InstallGate::replacing)) return "the launcher was closed";
    progress.stage = UpdateProgress::replacing;
    const std::string error = update_replace_files(folder, paths);
    install_gate = InstallGate::free;
    if (error.empty()) update_log("installed %s (%d files)", version.c_str(), int(paths.size()));
    return error;
}

// --- The next start --------------------------------------------------------------------------------------------------

static bool begins_as_program(const std::string& path, bool unreadable) {
    // A file that can't be opened or read gives the caller's own answer. One shorter than two
    // bytes is no program.
    std::FILE* file = files_open(path, "rb");
    if (!file) return unreadable;
    char start[2];
    const std::size_t size = std::fread(start, 1, 2, file);
    const bool failed = std::ferror(file);
    std::fclose(file);
    return failed ? unreadable : size == 2 && start[0] == 'M' && start[1] == 'Z';
}

static bool settle_backup(const std::string& target) {
    const std::string backup = backup_of(target);
    const std::string name = lower_case(target);
    const bool program = name.ends_with(".exe") || name.ends_with(".dll");
    // Doubt favours the installed file: an unreadable target passes as a program and an unreadable
    // back-up does not. The old file returns only if the target was read without "MZ" at its start
    // and the back-up has it.
    const bool broken = program && !begins_as_program(target, true) && begins_as_program(backup, false);
    return !files_exists(target) || broken ? move_file(backup, target) : remove_file(backup);
}

bool update_settle_backups(const std::string& folder) {
    // The roll-back needs the .old files, so it has to come before they are settled one by one.
    if (!finish_replacement(folder)) return false;
    bool settled = true;
    for (const std::string& subfolder : {std::string(), std::string(kLicenses)}) {
        for (const std::string& name : files_list(folder + subfolder, ".old")) {
            // "SDL3.dll.old" loses its last four signs and is settled as "SDL3.dll". An .old file
            // whose name no package may hold is left where it is.
            const std::string path = subfolder + name.substr(0, name.size() - 4);
            if (update_is_package_file(path) && !files_is_link(folder + subfolder + name))
                settled &= settle_backup(folder + path);
        }
    }
    // The staging folder is removed even if a back-up could not be settled; the result is then
    // still false.
    return update_remove_tree(staging(folder)) && settled;
}
