// The custom levels of the folder "maps", as the game will take them.
#pragma once
#include "host/types.h"

#include <string>
#include <vector>

struct MapEntry {  // a package
    std::string file, title = {}, author = {}, made_from_name = {};
    bool ok = false;         // the game uses it
    std::string error = {};  // why it does not
    std::string id = {}, version = {}, base_name = {}, battle_types = {};
    u64 level_bytes = 0;
    std::size_t textures = 0;
    bool received = false;  // from the host of an online game: its name ends in the hash of its bytes
    s64 written = 0;        // when that was, in seconds since 1970
    u64 hash = 0;
};
inline std::vector<MapEntry> maps_entries;

std::string maps_folder();
void maps_scan_folder();

void maps_add_package(const std::string& path);  // what comes of it is told to the player
void maps_remove_package(const MapEntry&);
