#include "host/platform.h"

bool platform_audio_open() { return true; }
void platform_audio_close() {}
void platform_audio_submit(const s16*, u32) {}
