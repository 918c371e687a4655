// Goes with startup_awaited.cpp: away with it as soon as pacing and input are there.
#include "host/input.h"
#include "host/pacing.h"

#ifdef _WIN32
#define AWAITED
#else
#define AWAITED __attribute__((weak))
#endif

AWAITED bool pace_skip_present() { return false; }
AWAITED bool platform_restart_waiting() { return false; }
