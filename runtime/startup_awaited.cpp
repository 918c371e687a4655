// Stand-ins for what is still being built. A real definition anywhere wins over these, natively because these are weak, on
// Windows because this file is linked last. The last one takes the file away.
#include "graphics/renderer.h"
#include "host/input.h"
#include "host/pacing.h"
#include "host/pictures.h"
#include "host/present.h"

#ifdef _WIN32
#define AWAITED
#else
#define AWAITED __attribute__((weak))
#endif

AWAITED void platform_poll_input() {}
AWAITED void platform_input_reset() {}
AWAITED void platform_wheel_notch(int) {}
AWAITED void platform_restart_begin() {}
AWAITED void platform_request_quit() {}
AWAITED bool platform_quit_requested() { return false; }
AWAITED void platform_quit() {}
void platform_hot_key(int key, bool shift);
AWAITED void platform_hot_key(int, bool) {}
AWAITED void pace_frame_wait() {}
AWAITED AudioRegulation pace_audio_regulator(u32 queued_frames) { return {queued_frames < 5376, 0, 1}; }
AWAITED bool platform_screenshot_due() { return false; }
AWAITED void platform_save_screenshot(const void*, u32, u32, u32) {}
AWAITED PictureSize platform_picture_size(u32 width, u32 height, u32, u32) { return {double(width), double(height)}; }
AWAITED std::unique_ptr<Renderer> gpu_create_d3d_renderer() { return nullptr; }
