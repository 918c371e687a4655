// The game's one window.
#pragma once
#include <windows.h>
#undef DrawState  // a drawing record's name here

HWND platform_window_handle();        // null before there is one
bool platform_is_exclusive();         // the swap chain has the screen for itself
void platform_return_to_exclusive();  // after the player left the window and came back
