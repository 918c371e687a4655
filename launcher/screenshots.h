// Pictures of every page and prompt as PNG files, for looking at and comparing: VG_LAUNCHER_SHOTS names the folder,
// VG_LAUNCHER_DPI says how large (144). Nothing is saved, no worker runs, and there is no window.
#pragma once
#include "launcher/widgets/ui.h"

#include <string>

void launcher_screenshot_mode(const std::string& folder);  // with its separator at the end

// For a page's take_pictures: sets up a sample, takes its picture, and puts back what it changed. The file is called
// "launcher_" + name + ".png"; so many frames let what moves come to rest.
void launcher_shot(const std::string& name, int frames = 2);
void launcher_shot_clicked(const std::string& name, UiId widget);  // after a click on it: a list that opens
