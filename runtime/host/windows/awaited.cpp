#include "host/gamepads.h"
#include "host/platform.h"
#include "host/present.h"

#include <cstdlib>

std::vector<std::string> platform_arguments(int argc, char** argv) { return {argv, argv + argc}; }
void platform_open_console() {}
std::string platform_open_disc_dialog(const std::string&) { return {}; }
void platform_exit_process(int code) { std::_Exit(code); }
s64 platform_qpc_frequency() { return 1; }
s64 platform_qpc_now() { return 0; }
void platform_sleep(u32) {}
void platform_wait_us(s64) {}
s64 platform_pace_margin_us() { return 500; }
void platform_cpu_pause() {}
bool platform_create_window() { return false; }
void platform_shutdown() {}
bool platform_pump_and_poll() { return true; }
bool platform_window_active() { return true; }
Size platform_client_size() { return {}; }
void platform_set_title(const std::string&) {}
void platform_show_window() {}
void platform_hide_window() {}
void platform_toggle_fullscreen() {}
void platform_set_fullscreen(bool) {}
int platform_refresh_rate() { return 60; }
double platform_refresh_exact() { return 0; }
bool platform_key_down(int) { return false; }
bool platform_mouse_position(s32*, s32*, bool*) { return false; }
std::string platform_clipboard_text() { return {}; }
bool platform_audio_open() { return false; }
void platform_audio_close() {}
void platform_audio_submit(const s16*, u32) {}
int platform_audio_take_peak() { return 0; }
void platform_install_watchdog() {}
void platform_watchdog_beat() {}
void platform_log_stack() {}
int platform_memory_mb() { return -1; }
void discord_start() {}
void discord_frame() {}
bool gamepad_init() { return false; }
GamepadKind gamepad_poll(int) { return GamepadKind::none; }
GamepadKind gamepad_kind() { return GamepadKind::none; }
void gamepad_close_all() {}
void platform_present_pixels(const u32*, u32, u32, u32, bool) {}
void platform_present_fmv_picture(const u32*, u32, u32, u32, bool) {}
void platform_frame_without_present() {}
void platform_present_again(bool) {}
const char* platform_renderer_label() { return "DX11"; }
int platform_vram_mb() { return -1; }
int platform_gpu_time_average() { return -1; }
