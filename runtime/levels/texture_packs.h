// Pictures in the place of the game's textures: a folder of them beside the program, and those of the custom level that
// is being played, which come first. The renderer asks through graphics/texture_packs.h.
#pragma once
#include "levels/package.h"

// Once, at start-up. VG_TEXTURES names another folder. Into the folder that VG_TEXTURE_DUMP names goes every texture
// that is drawn without a replacement: the beginning of a new pack.
void texpack_scan(const std::string& program_folder);

void texpack_install_level(std::vector<LevelTexture> textures);  // empty: no custom level is played
