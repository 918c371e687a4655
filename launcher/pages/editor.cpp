#include "launcher/disc_check.h"
#include "launcher/editor/editor.h"
#include "launcher/editor/files.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/maps/chooser.h"
#include "launcher/maps/names.h"
#include "launcher/maps/packages.h"
#include "launcher/pages/page.h"
#include "launcher/screenshots.h"
#include "launcher/shell.h"
#include "launcher/updates/versions.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {

enum : UiId {
    kOpenBrowser = 880,
    kStop = 881,
    kUpdate = 882,
    kBar = 883,
    kFromMap = 884,
    kEmptyMap = 885,
    kFirstRow = 3000
};

int chosen_map = -1;  // the chooser's answer
float scroll;

// The card's inside, 24 within its edges.
constexpr float kLeft = 312;
float inside_width() { return ui_window_width - 376; }

std::string newer_version(const std::string& installed) {
    const bool newer = !installed.empty() && update_version_newer(editor.latest_version, installed);
    return newer ? editor.latest_version : "";
}

const char* invitation(const std::string& installed) {
    if (!editor_disc_supported())
        return "The editor works with the European disc (SCES-05528) for now: choose it below.";
    if (game_running) return "Close the game to make or change a map.";
    if (!installed.empty())
        return "From one of the game's maps, or from an empty one; to change one of yours, use Edit next to it below.";
    return "From one of the game's maps, or from an empty one. The first time the editor is downloaded (about 40 MB, "
           "nothing else to install).";
}

void draw_ways_in(const std::string& installed) {
    ui_draw_text("Create a new map", {kLeft, 154, inside_width(), 26}, kLargeLabelText, kText);
    ui_draw_wrapped_text(invitation(installed), {kLeft, 182, inside_width(), 40}, kBodyText, kQuietText);

    const bool enabled = editor_disc_supported() && !game_running && !editor.busy();
    float x = kLeft;
    const auto place = [&](std::string_view label) {
        const UiRect button{x, 238, ui_text_width(label, kLabelText) + 74, 40};
        x = button.right() + 12;
        return button;
    };
    const Icon first = installed.empty() ? Icon::download : Icon::pencil;
    if (ui_button_filled(kFromMap, place("From a game map"), "From a game map", first, enabled))
        maps_open_chooser(maps_game_levels(), chosen_map);
    if (ui_button_tonal(kEmptyMap, place("Empty map"), "Empty map", Icon::pencil, enabled)) editor_new_empty_map();
    const std::string newer = newer_version(installed), update = "Update to " + newer;
    if (!newer.empty() && ui_button_outlined(kUpdate, place(update), update, Icon::download, enabled)) editor_update();
}

// --- What the editor is doing --------------------------------------------------------------------------

struct Work {
    std::string text;
    float part_done = -1;
};

Work work_now() {
    Work work{editor.status};
    const u64 done = editor.progress.done, total = editor.progress.total;
    if (editor.state == EditorState::starting) {
        work.text = "Starting the editor";
    } else if (editor.state == EditorState::script && editor.part_done >= 0) {
        work = {editor.status + "  ·  the first time takes a minute", editor.part_done};
    } else if (editor.state == EditorState::fetching && editor.progress.stage == UpdateProgress::downloading && total) {
        char size[96];
        std::snprintf(size, sizeof size, "  ·  %.1f of %.1f MB", double(done) / (1 << 20), double(total) / (1 << 20));
        work = {editor.status + size, std::min(float(done) / float(total), 1.0f)};
    }
    return work;
}

// The buttons at the right end of the status line; what is left of the line is for the text.
struct StatusLine {
    float right = kLeft + inside_width();
    bool button(UiId id, std::string_view label) {
        const float width = ui_text_width(label, kLabelText) + 48;
        right -= width + 8;
        return ui_button_text(id, {right + 8, 284, width, 36}, label);
    }
    float text_width() const { return right - kLeft - 8; }
};

void draw_work() {
    StatusLine line;
    const Work work = work_now();
    if (editor.state != EditorState::fetching && line.button(kStop, "Cancel")) editor_stop();
    ui_draw_text(work.text, {kLeft, 291, line.text_width(), 22}, kBodyText, kText);
    ui_progress_bar(kBar, {kLeft, 317, line.text_width(), 4}, work.part_done, kGold);
}

void draw_running() {
    StatusLine line;
    if (line.button(kStop, "Stop")) editor_stop();
    if (line.button(kOpenBrowser, "Open in browser")) editor_open_browser();
    ui_draw_text("Open: " + editor.title + "  ·  127.0.0.1:" + std::to_string(editor.port),
                 {kLeft, 291, line.text_width(), 22}, kBodyText, kText);
}

void draw_status(const std::string& installed) {
    if (editor.busy()) return draw_work();
    if (editor.state == EditorState::running) return draw_running();
    if (editor.state == EditorState::failed)
        return ui_draw_wrapped_text("It didn't work: " + editor.error, {kLeft, 291, inside_width(), 40}, kSmallText,
                                    kBad);
    if (installed.empty()) return;
    const std::string newer = newer_version(installed);
    ui_draw_text("Level editor " + installed + (newer.empty() ? "" : "  ·  version " + newer + " is out"),
                 {kLeft, 291, inside_width(), 22}, kSmallText, kQuietText);
}

// --- The player's own maps -----------------------------------------------------------------------------

void draw_map(const MapEntry& map, UiId id, UiRect row) {
    const bool open = editor.state == EditorState::running && map.title == editor.title;
    const char* label = open ? "Open" : "Edit";
    const float width = ui_text_width(label, kLabelText) + 74, text_width = row.width - width - 56;
    ui_fill_rect(row, kCard, 12);
    ui_draw_text(map.title + (map.author.empty() ? "" : "  ·  " + map.author), {row.x + 20, row.y + 6, text_width, 24},
                 kLargeLabelText, kText);
    ui_draw_text("Made from " + map.made_from_name, {row.x + 20, row.y + 30, text_width, 20}, kSmallText, kQuietText);
    if (!ui_button_tonal(id, {row.right() - width - 12, row.y + 8, width, 40}, label, open ? Icon::play : Icon::pencil,
                         !game_running && !editor.busy()))
        return;
    if (open) editor_open_browser();
    else editor_edit_map(map.file, map.title);
    ui_request_redraw();
}

void draw_maps() {
    constexpr float kDistance = 64;
    const UiRect view{288, 400, ui_window_width - 328, ui_window_height - 496};
    const char* where = editor_disc_supported() ? "  ·  played with the American disc" : "";
    ui_draw_text(std::string("Your custom maps") + where, {288, 364, view.width, 24}, kLargeLabelText, kText);
    std::vector<const MapEntry*> maps;
    for (const MapEntry& map : maps_entries)
        if (map.ok) maps.push_back(&map);
    if (maps.empty())
        return ui_draw_wrapped_text("None yet. A new map shows here and in Maps as soon as it's made.",
                                    {view.x, view.y, view.width, 48}, kBodyText, kQuietText);
    if (ui_hovered(view)) scroll -= ui_input.wheel * 60;
    scroll = std::clamp(scroll, 0.0f, std::max(kDistance * float(maps.size()) - view.height, 0.0f));
    ui_push_clip(view);
    for (std::size_t i = 0; i < maps.size(); ++i) {
        const UiRect row{view.x, view.y + kDistance * float(i) - scroll, view.width, 56};
        if (row.bottom() > view.y && row.y < view.bottom()) draw_map(*maps[i], kFirstRow + int(i), row);
    }
    ui_pop_clip();
}

void draw() {
    ui_page_header(
        "Level editor",
        "Make your own maps from the game's, in your browser. The game's maps stay as they are: what you make "
        "is a custom map (.vgmap), in Maps and BATTLE SELECT.");
    ui_fill_rect({288, 140, ui_window_width - 328, 196}, kCard, 16);
    const std::string installed = editor.state == EditorState::fetching ? "" : editor_installed_version();
    if (!installed.empty()) editor_ask_for_latest();
    if (chosen_map >= 0) editor_new_map_from_level(std::exchange(chosen_map, -1));
    draw_ways_in(installed);
    draw_status(installed);
    draw_maps();
}

void take_pictures() {
    const ChosenDisc disc = chosen_disc;
    chosen_disc = sample_disc(1);
    const auto maps = std::exchange(maps_entries, {{"hill.vgmap", "Hill of Sheep", "Mina", "Sphinx Jinx", true},
                                                   {"pond.vgmap", "Frog Pond", "", "Flog Raw", true}});
    editor.title = "Frog Pond";
    editor.status = "Downloading the level editor v0.2.1";
    editor.progress.done = 12'400'000;
    editor.progress.total = 41'800'000;
    editor.error = "couldn't reach GitHub";
    editor.port = 8790;
    constexpr std::pair<EditorState, const char*> kStates[] = {{EditorState::idle, "editor_ready"},
                                                               {EditorState::fetching, "editor_download"},
                                                               {EditorState::starting, "editor_starting"},
                                                               {EditorState::running, "editor_running"},
                                                               {EditorState::failed, "editor_failed"}};
    for (const auto& [state, name] : kStates) {
        editor.state = state;
        launcher_shot(name, 12);
    }
    editor.state = EditorState::idle;
    editor.progress.start();
    chosen_disc = disc;
    maps_entries = maps;
    launcher_shot("editor");
}

}  // namespace

const Page editor_page{.name = "Editor",
                       .icon = Icon::pencil,
                       .draw = draw,
                       .look_again = maps_scan_folder,
                       .take_pictures = take_pictures};
