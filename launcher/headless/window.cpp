// No window. Tests call launcher_run_posted() and the ticks of timers themselves.
#include "launcher/window.h"

#include "launcher/launcher.h"

void window_wake() {}
void launcher_start_timer(void (*)(), int) {}
void launcher_stop_timer(void (*)()) {}
void launcher_redraw() {}
void launcher_close_window() {}
void launcher_destroy_window() {}
void launcher_hide_window() {}
void launcher_show_window() {}
void launcher_minimise() {}
