// The level editor's files in the folder "leveleditor", and how they get there. It comes with a Python of its own.
#pragma once
#include "launcher/updates/network.h"

#include <functional>
#include <string>
#include <string_view>

constexpr std::string_view kOldestEditor = "v0.1.5";  // that this launcher can work with
constexpr int kFirstEditorMap = 512;                  // the editor's number for the game's map 0

std::string editor_path(const std::string& below);  // in that folder, as Windows writes it: others read it too
std::string editor_python_path();
std::string editor_data_folder();        // the chosen disc's levels, for the editor
std::string editor_installed_version();  // empty: it has to be fetched

// On a worker. `tell` says what is being done; the error is for the player, empty: the editor can start.
struct EditorFetch {
    bool wanted;                    // also when one is installed
    std::string game, data_folder;  // the program that copies the disc's levels there, once
    UpdateProgress& progress;
    std::function<void(const std::string& status)> tell;
    std::function<void(const std::string& version)> installed;
};
std::string editor_fetch(const EditorFetch&);

// Puts the editor of an archive in the place of the old one, which stays as it is when anything fails.
std::string editor_unpack(const std::string& archive, UpdateProgress&);

std::string editor_read_file_head(const std::string& path, std::size_t most_bytes);
