// The input poll, once a frame: keyboard, mouse, gamepads and test scripts become the pads; then hot keys and the
// per-frame steps of the additions.
#pragma once
#include "host/pads.h"

void platform_poll_input();
void platform_input_reset();
int platform_input_frame_count();
void platform_wheel_notch(int notches);  // from the window; positive is up
bool platform_binding_held(int binding);

// The game's start or restart runs unseen and unpaced until its main menu comes.
void platform_restart_begin();
bool platform_restart_waiting();
void platform_restart_done();

void platform_request_quit();
bool platform_quit_requested();
void platform_quit();  // does what it says when it was requested
inline void (*platform_save_cards)() = nullptr;  // what quitting waits for; the console sets it
