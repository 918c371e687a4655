// Pictures of every page and prompt as PNG files, for looking at and comparing: VG_LAUNCHER_SHOTS names the folder.
#pragma once
#include <string>

void launcher_screenshot_mode(const std::string& folder);  // with its trailing separator
