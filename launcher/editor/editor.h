// The level editor while it is used: its scripts one after the other, then its server, which the player's browser
// shows. Interface thread only.
#pragma once
#include "launcher/updates/network.h"

#include <string>
#include <vector>

enum class EditorState { idle, fetching, script, starting, running, failed };

struct Editor {
    EditorState state = EditorState::idle;
    std::string status, error;  // for the player
    float part_done = -1;       // of the script that runs; -1: it cannot be told
    UpdateProgress progress;    // of the download
    std::string title;          // the map that is being opened, or edited
    int port = 0;
    std::string latest_version;  // empty: not known

    bool busy() const {
        return state == EditorState::fetching || state == EditorState::script || state == EditorState::starting;
    }
};
inline Editor editor;

bool editor_disc_supported();

void editor_after_start();  // once, when the window shows
void editor_shutdown();     // stops what runs

void editor_new_map_from_level(int map);
void editor_new_empty_map();
void editor_edit_map(const std::string& file, const std::string& title);  // a package of the maps folder

void editor_stop();
void editor_update();          // fetches the latest release
void editor_ask_for_latest();  // once a run of the launcher
void editor_open_browser();
void editor_poll();  // five times a second while something runs

// --- What the scripts print ----------------------------------------------------------------------------
struct EditorLog {
    std::string text;  // its last line, or what the last progress line says
    float part_done = -1;
};
EditorLog editor_read_log(const std::string& path, bool with_progress);
