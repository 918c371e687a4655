// Where the widget kit draws: the window, or a picture in memory. For the shell.
#pragma once
#include <string>

bool ui_init(void* window, float dpi);  // false: this PC cannot draw. Null: pictures only
void ui_shutdown();
void ui_set_dpi(float dpi);  // the window has another size, and that many pixels an inch

// Draws `frame` that often into a picture of the window's size, so that what moves comes to rest, and keeps the last.
bool ui_save_png(const std::string& path, void (*frame)(), int count);
