#include "graphics/upscaler/upscaler_threads.h"

#include <sys/resource.h>

void ai_yield_to_game() { setpriority(PRIO_PROCESS, 0, 5); }  // on Linux a thread has one of its own
