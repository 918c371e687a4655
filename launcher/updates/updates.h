// Newer releases: asking for them, telling the player, installing them.
#pragma once
#include <atomic>

enum class UpdateState { idle, checking, latest, available, check_failed, installing, install_failed, restarting };
inline UpdateState update_state = UpdateState::idle;
inline bool update_replaces_programs() {
    return update_state == UpdateState::installing || update_state == UpdateState::restarting;
}

// The window closes or the install replaces files, never both: who changes it from `free` has the right.
enum class InstallGate { free, closing, replacing };
inline std::atomic<InstallGate> install_gate = InstallGate::free;

void update_after_start();  // once, when the window shows: settles the last update, asks for the next one
void update_panel();        // draws and handles the side bar's entry
void update_prompt();       // and the prompt while it is open
bool update_prompt_open();
void update_press_enter();    // while the prompt is open
void update_take_pictures();  // launcher/screenshots.h
