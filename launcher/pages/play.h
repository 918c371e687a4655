// The Play page: who is playing, what is new, the saves.
#pragma once
#include "launcher/disc_check.h"

#include <string>

std::string play_relative_time(s64 then, s64 now);  // "a minute ago"; both in seconds since 1970
