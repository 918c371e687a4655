// The files that the menus load: everything is there, and as small as it can be.
#pragma once
#include "game_disc/disc.h"

GameFiles make_menu_files(const std::vector<u8>& font, const std::vector<u8>& glyphs);
