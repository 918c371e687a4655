// Versions as release tags and changelog headings write them: "v1.10.0", "0.12.0-beta".
#pragma once
#include <string_view>
#include <vector>

std::vector<int> update_version_parse(std::string_view version);  // its numbers; none: the text is no version
bool update_version_valid(std::string_view version);              // also safe in an address and in a file's name
bool update_version_newer(std::string_view a, std::string_view b);
std::string_view update_version_strip_v(std::string_view version);
