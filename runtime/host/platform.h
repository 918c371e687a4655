// What the host system gives. windows/ does it for real; headless/ keeps the picture and the sound in memory, for tests
// and for runs without a screen.
#pragma once
#include "host/types.h"

#include <string>

std::string platform_program_path();
void platform_debug_output(const char* line);     // to an attached debugger
void platform_message_box(const char* message);  // waits for OK

// Sound, 16-bit stereo at 44100 Hz, as the sound processor mixes it.
bool platform_audio_open();
void platform_audio_close();
void platform_audio_submit(const s16* frames, u32 count);  // a frame: left, right
