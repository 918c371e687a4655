// How the online menu's pages look. They stand in the place of the title, and are drawn as the game's own menus are.
#pragma once
#include "additions/online_menu/online_menu.h"

void draw_online_page(const OnlineMenu::Shown&, const OnlineSeen&);
