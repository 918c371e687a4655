// The launcher's window as Windows knows it.
#pragma once
#include <windows.h>

inline HWND launcher_window;  // null while pictures are taken

bool window_create();
float window_dpi();              // so that the page fills the window
void window_run();               // until it closes
void window_give_up_instance();  // another launcher may start
bool window_first_instance();    // false: one runs already, and now lies in front
