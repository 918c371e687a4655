// The launcher's beginning and end, around its window.
#pragma once

void launcher_init();           // before there is a window: settings, notes, the first look at disc and saves
void launcher_startup_tasks();  // once, when the window shows
void launcher_shutdown();
