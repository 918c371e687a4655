#pragma once
#include "host/types.h"

#include <chrono>

inline s64 clock_ms() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
