// The Maps page: the player's custom levels.
#include "host/files.h"
#include "launcher/disc_check.h"
#include "launcher/editor/editor.h"
#include "launcher/launcher.h"
#include "launcher/link/battle_choice.h"
#include "launcher/link/gamelink.h"
#include "launcher/maps/names.h"
#include "launcher/maps/packages.h"
#include "launcher/maps/pictures.h"
#include "launcher/pages/page.h"
#include "launcher/screenshots.h"
#include "launcher/shell.h"
#include "launcher/system.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

enum : UiId { kAdd = 861, kOpenFolder, kFirstRow = 2000 };
constexpr int kIdsPerRow = 4;
constexpr float kLeft = 288, kRowHeight = 88, kRowDistance = 96, kButtons = 132, kList = 188;

float scroll;
std::string removing;  // its file: the player is asked once more

// --- Text ----------------------------------------------------------------------------------------------

std::string size_text(u64 bytes) {
    constexpr u64 kMegabyte = 1 << 20;
    if (bytes < kMegabyte) return std::to_string((bytes + 1023) / 1024) + " KB";
    const u64 tenths = bytes * 10 / kMegabyte;
    return std::to_string(tenths / 10) + "." + std::to_string(tenths % 10) + " MB";
}

std::string title_line(const MapEntry& map) {
    return map.title + (map.version.empty() ? "" : "  " + map.version) +
           (map.author.empty() ? "" : "  ·  " + map.author);
}

// --- A row ---------------------------------------------------------------------------------------------

std::string details(const MapEntry& map) {
    if (!map.ok) return "Left out by the game: " + map.error;
    return "In place of " + map.base_name + "  ·  " + map.battle_types + "  ·  level " + size_text(map.level_bytes) +
           (map.textures ? "  ·  " + std::to_string(map.textures) + " texture pictures" : "");
}

void draw_text(const MapEntry& map, UiRect place) {
    constexpr float kTitle = 25, kThreeLines = 54;
    const std::string text = details(map);
    const float height = std::min(ui_text_height(text, kSmallText, place.width), kThreeLines);
    const float top = place.y + (place.height - kTitle - height) / 2;
    ui_draw_text(title_line(map), {place.x, top, place.width, 24}, kLargeLabelText, kText);
    ui_draw_wrapped_text(text, {place.x, top + kTitle, place.width, height + 1}, kSmallText,
                         map.ok ? kQuietText : kBad);
}

enum class Act { none, play, edit, remove };

// The buttons at the row's right end; `right` becomes the place where they begin.
Act row_buttons(const MapEntry& map, UiId id, float y, float& right) {
    Act act = Act::none;
    const bool sure = removing == map.file;
    const char* label = sure ? "Remove for good" : "Remove";
    const float width = ui_text_width(label, kLabelText) + 48;
    const UiRect remove{right - width - 16, y, width, 40};
    if (sure ? ui_button_tonal(id + 1, remove, label) : ui_button_text(id, remove, label)) act = Act::remove;
    right = remove.x;
    if (!map.ok) return act;
    const auto place = [&](float button) {
        right -= button + 8;
        return UiRect{right, y, button, 40};
    };
    const bool can_play = !game_running && chosen_disc.has_additions();
    if (ui_button_tonal(id + 2, place(104), "Play", Icon::play, can_play)) act = Act::play;
    if (ui_button_text(id + 3, place(96), "Edit", Icon::pencil, !game_running)) act = Act::edit;
    return act;
}

Act map_row(const MapEntry& map, UiId id, UiRect row) {
    ui_fill_rect(row, kCard, 12);
    const bool has_picture =
        map.ok && maps_draw_picture({row.x + 12, row.y + 10, 272 / 3.0f, 68}, maps_custom_picture_name(map.id), 8);
    const float text = row.x + (has_picture ? 120 : 20);
    float right = row.right();
    const Act act = row_buttons(map, id, row.y + 24, right);
    draw_text(map, {text, row.y, right - text - 12, row.height});
    return act;
}

void carry_out(Act act, const MapEntry map) {  // a copy: the list may be read again
    ui_request_redraw();
    switch (act) {
        case Act::play: solo_map_wanted = map.id; return gamelink_start_solo_room();
        case Act::edit: launcher_show_page(editor_page); return editor_edit_map(map.file, map.title);
        case Act::remove:
            if (std::exchange(removing, map.file) != map.file) return;
            removing.clear();
            return maps_remove_package(map);
        case Act::none: break;
    }
}

// --- The page ------------------------------------------------------------------------------------------

void look_again() {
    removing.clear();
    maps_scan_folder();
}

void add_from_file() {
    const std::string path =
        launcher_pick_file("Add a custom level (.vgmap)", "Vorn Gommels custom level (*.vgmap)", "*.vgmap");
    if (!path.empty()) maps_add_package(path);
}

void folder_buttons() {
    const auto width = [](std::string_view label) { return ui_text_width(label, kLabelText) + 74; };
    const UiRect add{kLeft, kButtons, width("Add from file"), 40};
    if (ui_button_filled(kAdd, add, "Add from file", Icon::download))
        launcher_post(add_from_file);  // its dialog waits, and this frame must not
    if (!ui_button_outlined(kOpenFolder, {add.right() + 12, kButtons, width("Open folder"), 40}, "Open folder",
                            Icon::folder))
        return;
    files_create_directories(maps_folder());
    launcher_open_folder(maps_folder());
}

void map_rows(UiRect area) {
    for (const MapEntry& map : maps_entries)
        if (map.ok) maps_want_picture(maps_custom_picture_name(map.id));
    if (ui_hovered(area)) scroll -= ui_input.wheel * 60;
    scroll = std::clamp(scroll, 0.0f, std::max(kRowDistance * float(maps_entries.size()) - area.height, 0.0f));

    Act act = Act::none;
    std::size_t acted = 0;
    ui_push_clip(area);
    for (std::size_t i = 0; i < maps_entries.size(); ++i) {
        const UiRect row{area.x, area.y + kRowDistance * float(i) - scroll, area.width, kRowHeight};
        if (row.bottom() <= area.y || row.y >= area.bottom()) continue;
        const Act wanted = map_row(maps_entries[i], kFirstRow + int(i) * kIdsPerRow, row);
        if (wanted != Act::none) act = wanted, acted = i;
    }
    ui_pop_clip();
    if (act != Act::none) carry_out(act, maps_entries[acted]);
}

void draw() {
    ui_page_header("Maps", chosen_disc.has_additions()
                               ? "Custom levels (.vgmap), after the game's maps in BATTLE SELECT, each once the map it "
                                 "stands in for is open. Play: one against the computer, at any time."
                               : "Custom levels (.vgmap). They are played with the American disc.");
    folder_buttons();
    const float width = ui_window_width - 328;
    if (maps_entries.empty())
        return ui_draw_wrapped_text(
            "No custom maps yet. Add a .vgmap file, or make one in the level editor (Export .vgmap).",
            {kLeft, kList, width, 48}, kBodyText, kQuietText);
    map_rows({kLeft, kList, width, ui_window_height - 96 - kList});
}

// --- Pictures ------------------------------------------------------------------------------------------

RgbaPicture sample_ground(double hills) {
    constexpr u32 kWidth = 160, kHeight = 120;
    RgbaPicture picture{kWidth, kHeight, std::vector<u32>(kWidth * kHeight)};
    for (u32 i = 0; i < picture.pixels.size(); ++i) {
        const double height = std::sin(i % kWidth / hills) + std::cos(i / kWidth / hills * 1.4);
        const u32 light = u32(70 + 30 * height);
        picture.pixels[i] = 0xFF000000 | (height < -0.9 ? 0xA07040u : light / 2 << 16 | (light + 40) << 8 | light);
    }
    return picture;
}

void take_pictures() {
    const std::vector<MapEntry> before = std::exchange(maps_entries, {});
    launcher_shot("maps_empty");
    MapEntry hill{"hill.vgmap", "Hill of Sheep", "Mina", "Sphinx Jinx", true};
    hill.id = "hill";
    hill.version = "1.2";
    hill.base_name = "Sphinx Jinx";
    hill.battle_types = "Death Match, Capture";
    hill.level_bytes = 812'000;
    hill.textures = 12;
    MapEntry mill = hill;
    mill.file = "mill.vgmap";
    mill.title = "Old Mill";
    mill.id = "mill";
    mill.author = mill.version = "";
    mill.battle_types = "its map's battle types";
    mill.textures = 0;
    MapEntry broken{"pond.vgmap", "pond.vgmap"};
    broken.error = "a damaged zip file";
    maps_entries = {hill, mill, broken};
    map_pictures["custom_hill"] = UiImage(sample_ground(14));
    map_pictures["cover_custom_hill"] = UiImage(sample_ground(40));
    removing = mill.file;
    launcher_shot("maps");
    removing.clear();
    map_pictures.clear();
    maps_entries = before;
}

}  // namespace

const Page maps_page{
    .name = "Maps", .icon = Icon::folder, .draw = draw, .look_again = look_again, .take_pictures = take_pictures};
