// What the launcher's pages share: where things lie, the page that shows, and the doors of the window. Only
// launcher_post() and launcher_redraw() may be called by any thread.
#pragma once
#include "host/types.h"
#include "launcher/pages/page.h"

#include <functional>
#include <string>
#include <string_view>

struct Launcher {
    const Page* page = &play_page;

    // Folders end with their separator.
    std::string game_folder;      // the launcher's own: the game, its maps and caches lie there too
    std::string savedata_folder;  // a folder a disc in it
    std::string memcards_folder;
    std::string version;           // of this build, "0.13.0"
    bool updated = false;          // started by an update that it has just been given
    bool taking_pictures = false;  // no window, no workers: see screenshots.h
};
inline Launcher launcher;

void launcher_show_page(const Page&);
void launcher_toast(std::string text);  // over the page for six seconds: how a failure is told

// Every change of a setting is written at once; a failure is told.
bool launcher_save_settings();

// --- Time and workers --------------------------------------------------------------------------------------
s64 launcher_unix_now();  // seconds

// Calls `tick` again and again on the interface thread. A function has one timer: starting it again sets it anew.
void launcher_start_timer(void (*tick)(), int milliseconds);
void launcher_stop_timer(void (*tick)());

// A worker reports by handing over what the interface thread shall do, in that order. Lost when there is no window.
void launcher_post(std::function<void()>);

// --- The window ----------------------------------------------------------------------------------------------
void launcher_redraw();
void launcher_close_window();    // as the user does: an install that replaces files may refuse
void launcher_destroy_window();  // ends the program
void launcher_hide_window();
void launcher_show_window();  // in front of the others
void launcher_minimise();
