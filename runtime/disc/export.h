// What the launcher and the level editor get from the player's disc: pictures of the maps, and the game's own files.
#pragma once
#include "levels/png.h"

#include <string>

u32 disc_write_map_pictures(const std::string& folder);  // how many
bool disc_tim16_to_rgba(std::span<const u8> tim, RgbaPicture& out);

u32 disc_export_editor_data(const std::string& folder);  // how many files; 0: without GOMMELS.DAT there is no use
