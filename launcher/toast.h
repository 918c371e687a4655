// The one line that lies over the page for a while.
#pragma once
#include "host/types.h"

#include <string>

struct Toast {
    std::string text;
    s64 until = 0;  // launcher_now_ms()
};
inline Toast toast;
