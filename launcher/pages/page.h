// How a page enters the launcher: one file here, with one record that says what the shell may call.
#pragma once
#include "launcher/widgets/icons.h"

struct Page {
    const char* name;  // in the side bar
    Icon icon;
    void (*draw)();                     // lays out, draws and handles the page: once a frame
    void (*look_again)() = nullptr;     // chosen in the side bar, or the window came to the front: the disk may differ
    void (*type)(char) = nullptr;       // a typed character, 8 for Backspace
    void (*press_enter)() = nullptr;    // without it, Enter starts the game
    void (*take_pictures)() = nullptr;  // in more than one state: launcher/screenshots.h
};
extern const Page play_page, online_page, maps_page, editor_page, settings_page, notes_page;

// In the order of the side bar.
constexpr const Page* kPages[] = {&play_page, &online_page, &maps_page, &editor_page, &settings_page, &notes_page};
