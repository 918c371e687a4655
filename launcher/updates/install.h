// Puts a release in the place of the programs that are installed, all of it or nothing: whatever happens on the way,
// the folder holds the old version's files or the new version's as soon as update_settle_backups() has run.
//
// What arrives lies in the folder "update". A file that is replaced stays beside its successor as NAME.old until the
// new version runs. Folders end with their separator, paths within a package are written with "\\".
#pragma once
#include "launcher/updates/network.h"

#include <string>
#include <string_view>
#include <vector>

// On a worker. The error is for the player; empty: the new version is in place and waits to be started.
std::string update_install(const std::string& folder, std::string_view tag, UpdateProgress&);

// At the start of every launcher. False: something is still in use, and a later call may do better.
bool update_settle_backups(const std::string& folder);

bool update_is_package_file(std::string_view path);
bool update_list_files(const std::string& folder, std::vector<std::string>& paths);  // false: links, or far too much
std::string update_check_package(const std::string& folder, const std::vector<std::string>& paths,
                                 std::string_view version);
std::string update_replace_files(const std::string& folder, std::vector<std::string> paths);  // from "update\\files"
bool update_remove_tree(const std::string& path);  // true: nothing is there now
