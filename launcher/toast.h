// What is told over the page for a while.
#pragma once
#include "host/clock.h"
#include "host/types.h"

#include <string>

struct Toast {
    std::string text;
    s64 until = 0;  // clock_ms()
};
inline Toast toast;
