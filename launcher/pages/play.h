// The Play page: who is playing, what is new, the saves.
#pragma once
#include "launcher/disc_check.h"

#include <string>
#include <vector>

void play_refresh();  // every 1.5 seconds: gamepads come and go, the game writes saves

inline std::vector<std::string> controller_names;  // of the gamepads that are connected
inline SaveInfo save_info;

std::string play_relative_time(s64 then, s64 now);  // "a minute ago"; both in seconds since 1970
