// The CUE sheets on the player's disk, for whoever looks for a disc image without opening it.
#pragma once
#include <functional>
#include <string>
#include <vector>

// Of the .cue files in the folder, its parent or its grandparent the first that is the game's, or the first; empty when
// there is none.
std::string disc_find_sheet(std::string folder, const std::function<bool(const std::string& sheet)>& is_the_game);

std::vector<std::string> disc_sheet_files(const std::string& sheet);  // the names that it gives its track files
std::string disc_sheet_file(std::string_view line);                   // the one in this line; empty: none
