// The CUE sheets on the player's disk, for whoever looks for a disc image without opening it.
#pragma once
#include <string>
#include <vector>

// The first .cue file of the folder, its parent or its grandparent; empty when there is none.
std::string disc_find_sheet(std::string folder);

std::vector<std::string> disc_sheet_files(const std::string& sheet);  // the names that it gives its track files
std::string disc_sheet_file(std::string_view line);                   // the one in this line; empty: none
