// What the maps are called, by their numbers in the game: its own, the two that the program adds, and the custom levels
// that the running game has told.
#pragma once
#include <string>
#include <vector>

std::string maps_level_name(int map);
std::vector<int> maps_game_levels();  // those of the disc, battle maps first

enum class MapKind { battle, story, custom };
MapKind maps_kind(int map);

// The file of its picture, without ".png".
std::string maps_picture_name(int map);
std::string maps_custom_picture_name(const std::string& level);  // by the level's id
