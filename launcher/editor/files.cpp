#include "launcher/editor/files.h"

#include "host/files.h"
#include "host/text.h"
#include "launcher/disc_check.h"
#include "launcher/launcher.h"
#include "launcher/system.h"
#include "launcher/updates/install.h"
#include "launcher/updates/releases.h"
#include "launcher/updates/versions.h"
#include "levels/zip.h"

#include <algorithm>

std::string editor_path(const std::string& below) {
    return utf8_from_path(path_from_utf8(launcher.game_folder + "leveleditor/" + below).make_preferred());
}
std::string editor_python_path() { return editor_path("python/python.exe"); }
std::string editor_data_folder() {
    return editor_path("data/" + (chosen_disc.serial.empty() ? "disc" : chosen_disc.serial));
}

std::string editor_read_file_head(const std::string& path, std::size_t most_bytes) {
    std::FILE* file = files_open(path, "rb");
    if (!file) return {};
    std::string head(most_bytes, '\0');
    head.resize(std::fread(head.data(), 1, head.size(), file));
    std::fclose(file);
    return head;
}

std::string editor_installed_version() {
    if (!files_exists(editor_python_path())) return {};
    return std::string(trimmed(editor_read_file_head(editor_path("editor/VERSION"), 4096)));
}

// --- Unpacking -----------------------------------------------------------------------------------------

static bool entry_name_ok(const std::string& name) {
    if (!name.starts_with("editor/") && !name.starts_with("python/")) return false;
    // Windows drops dots and spaces at the end of a name: this holds for "." and ".." too.
    const auto harmless = [](std::string_view part) {
        return !part.empty() && !part.ends_with('.') && !part.ends_with(' ');
    };
    return name == text_as_utf8(name) && name.find_first_of("\\:") == name.npos &&
           std::ranges::all_of(split(name, "/"), harmless);
}

// Either both folders are the new ones afterwards, or both the old ones. "editor" goes first and comes last: without it
// nothing counts as installed, wherever this is broken off.
static bool put_in_place(const std::string& fresh, const std::string& old) {
    const auto move = [](const std::string& from, const std::string& to) {
        return files_patiently([&] { return files_move_replace(from, to, 0); });
    };
    bool placed = update_remove_tree(old);
    files_create_directories(old);
    for (const char* name : {"editor", "python"})
        placed = placed && (!files_exists(editor_path(name)) || move(editor_path(name), old + name));
    for (const char* name : {"python", "editor"}) placed = placed && move(fresh + name, editor_path(name));
    for (const char* name : {"python", "editor"})
        if (!placed && files_exists(old + name) && update_remove_tree(editor_path(name)))
            move(old + name, editor_path(name));
    if (placed) update_remove_tree(old);
    return placed;
}

std::string editor_unpack(const std::string& archive, UpdateProgress& progress) {
    constexpr u32 kSymbolicLink = 0xA000, kFileType = 0xF000;
    const std::string fresh = editor_path("new/");
    std::vector<u8> bytes;
    if (files_read(archive, bytes) != FileRead::ok) return "can't read the download";
    update_remove_tree(fresh);
    files_create_directories(fresh);

    std::string error;
    bool links = false;
    const auto take = [&](const std::string& name, u32 mode, std::vector<u8>& data) {
        if (!entry_name_ok(name)) error = "an unexpected file: " + name;
        if (!error.empty()) return false;
        const std::string path = fresh + name;
        files_create_directories(path.substr(0, path.rfind('/')));
        if ((mode & kFileType) == kSymbolicLink) links = true;
        else if (!files_write(path, data)) error = "couldn't write " + name;
        progress.done += data.size();
        return error.empty();
    };
    if (package_zip_read(bytes, {.files = 65535, .file_size = 512 << 20}, take, error) && links)
        error = "the package holds links";
    if (error.empty() && !put_in_place(fresh, editor_path("old/")))
        error = "couldn't put the editor in place (is it running?)";
    update_remove_tree(fresh);
    return error;
}

// --- Fetching ------------------------------------------------------------------------------------------

static std::string fetch_release(const EditorFetch& fetch) {
    fetch.tell("Asking GitHub for the level editor");
    const LatestRelease latest = update_latest_release(kEditorReleases);
    if (!latest.error.empty()) return latest.error;
    if (latest.tag.empty()) return "the level editor has no release yet";
    if (update_version_newer(kOldestEditor, latest.tag))
        return "the level editor's release (" + latest.tag + ") is older than this launcher needs (" +
               std::string(kOldestEditor) + ")";

    // An old release has a good signature too, and faults that are known.
    if (const std::string installed = editor_installed_version(); update_version_newer(installed, latest.tag))
        return "the level editor's release (" + latest.tag + ") is older than the installed one (" + installed + ")";

    const std::string archive = editor_path("download.zip");
    fetch.tell("Downloading the level editor " + latest.tag);
    const SignedFile file = update_download_signed(kEditorReleases, latest.tag, archive, fetch.progress);
    if (!file.error.empty()) return file.error;
    update_log("editor %s downloaded (%s)", latest.tag.c_str(), file.sha256.c_str());

    fetch.tell("Unpacking the level editor " + latest.tag);
    fetch.progress.stage = UpdateProgress::checking;
    fetch.progress.done = 0;
    if (const std::string error = editor_unpack(archive, fetch.progress); !error.empty()) return error;
    files_remove(archive);
    fetch.installed(latest.tag);
    return {};
}

static std::string copy_levels(const EditorFetch& fetch) {
    fetch.tell("Copying the disc's levels for the editor");
    fetch.progress.stage = UpdateProgress::replacing;
    files_create_directories(fetch.data_folder);
    const int exit_code = launcher_run_and_wait(
        {.program = fetch.game, .folder = launcher.game_folder, .arguments = {"--editor-data", fetch.data_folder}});
    if (exit_code == 0) return {};
    return "the game couldn't copy the disc's files (exit code " + std::to_string(exit_code) + ")";
}

std::string editor_fetch(const EditorFetch& fetch) {
    const bool copied = files_exists(fetch.data_folder + "/estratto/GOMMELS.DAT.orig");
    if (!copied && !files_exists(fetch.game)) {
        const std::string name = fetch.game.substr(fetch.game.find_last_of("/\\") + 1);
        return "this folder has no game for this disc (" + name + " is missing)";
    }
    files_create_directories(editor_path(""));
    const std::string error = fetch.wanted ? fetch_release(fetch) : "";
    return copied || !error.empty() ? error : copy_levels(fetch);
}
