// Between the sound output and the system's word that a device came or went.
#pragma once

void platform_audio_device_changed();  // any thread; the next sound opens the output again
