#pragma once

void platform_audio_device_changed();  // any thread; the next sound opens the output again
