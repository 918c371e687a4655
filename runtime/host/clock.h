// Time for who waits for other machines, programs or people. The game's own is the instruction counter (console/cpu.h),
// a picture's is host/pacing.h.
#pragma once
#include "host/types.h"

#include <chrono>

inline s64 clock_ms() {  // since some start
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
