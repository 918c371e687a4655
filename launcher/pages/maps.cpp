#include "launcher/pages/maps.h"
#include "launcher/launcher.h"
#include "launcher/pages/page.h"

static void draw() {}

const Page maps_page{.name = "Maps", .icon = Icon::folder, .draw = draw};

std::string maps_folder() { return launcher.game_folder + "maps/"; }
void maps_scan_folder() {}
std::vector<int> maps_game_levels() { return {}; }
void maps_load_pictures() {}
void maps_chooser() {}
bool maps_chooser_open() { return false; }
std::string maps_level_name(int map) { return "Map " + std::to_string(map + 1); }
void maps_open_chooser(const std::vector<int>&, int&) {}
void maps_close_chooser() {}
void maps_want_pictures(const std::vector<int>&) {}
bool maps_draw_picture(UiRect, int, float) { return false; }
