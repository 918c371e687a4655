// How large the game will be on this screen, and how sizes are told.
#pragma once
#include "launcher/system.h"

#include <string>
#include <utility>

using ScreenSize = std::pair<int, int>;  // width and height

const DisplayModes& launcher_screen();  // as it was when first asked for
ScreenSize launcher_game_picture_size();
int launcher_auto_scale();  // what the resolution setting "screen" comes to

std::string size_text(ScreenSize);   // "1920 × 1080"
std::string mode_label(ScreenSize);  // "1920 × 1080  (16:9)"
