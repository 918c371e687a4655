#include "graphics/upscaler/upscaler_threads.h"

#include <windows.h>

void ai_yield_to_game() { SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_BELOW_NORMAL); }
