// The Maps page, the map chooser, and the pictures of the maps.
#pragma once
#include "launcher/widgets/ui.h"

#include <string>
#include <vector>

struct MapEntry {  // a package of the maps folder
    std::string file, title, author, made_from_name;
    bool ok = false;  // the game uses it
};
inline std::vector<MapEntry> maps_entries;
std::string maps_folder();
void maps_scan_folder();

std::string maps_level_name(int map);                               // by its number in the game
std::vector<int> maps_game_levels();                                // every one that a new map can be made from
void maps_open_chooser(const std::vector<int>& maps, int& choice);  // `choice` changes when the player has chosen
void maps_close_chooser();
void maps_want_pictures(const std::vector<int>& maps);
bool maps_draw_picture(UiRect, int map, float radius);  // false: there is none yet

void maps_load_pictures();  // once a frame; starts the game to draw them when they are old
void maps_chooser();        // draws and handles the chooser while it is open
bool maps_chooser_open();
