#include "launcher/maps/chooser.h"

#include "launcher/maps/names.h"
#include "launcher/maps/pictures.h"
#include "launcher/widgets/controls.h"

#include <algorithm>

namespace {

enum : UiId { kClose = 866, kFirstTile = 1000 };
constexpr float kGap = 14, kHeadingHeight = 22, kHeadingToTiles = 30;

struct {
    int* choice = nullptr;  // null: not open
    std::vector<int> maps;
    float scroll = 0;
} chooser;

// --- A tile --------------------------------------------------------------------------------------------

constexpr float tile_height(float width) { return 0.75f * (width - 16) + 48; }

void draw_initial(const std::string& title, UiRect place) {
    constexpr Colour kNoPicture = 0xFF1A1B21;
    ui_fill_rect(place, kNoPicture, 8);
    std::size_t letter = 1;  // its bytes
    while (letter < title.size() && (title[letter] & 0xC0) == 0x80) ++letter;
    ui_draw_text(title.substr(0, letter), place, kHeadingText, kQuietText, kCentre);
}

bool tile(int map, UiRect rect) {
    const UiId id = kFirstTile + map;
    const bool chosen = map == *chooser.choice;
    const std::string title = maps_level_name(map);
    const UiRect picture{rect.x + 8, rect.y + 8, rect.width - 16, 0.75f * (rect.width - 16)};
    ui_fill_rect(rect, chosen ? kSelected : kDialog, 12);
    ui_state_layer(rect, id, kText, 12);
    if (!maps_draw_picture(picture, maps_picture_name(map), 8)) draw_initial(title, picture);
    ui_draw_text(title, {rect.x + 10, picture.bottom() + 6, rect.width - 20, 20}, kLabelText,
                 chosen ? kOnSelected : kText, kCentre);
    return ui_widget_clicked(id, rect);
}

// --- Sections ------------------------------------------------------------------------------------------

struct Section {
    const char* heading;
    std::vector<int> maps;
};

std::vector<Section> sections() {
    std::vector<int> kinds[3];
    for (const int map : chooser.maps) kinds[int(maps_kind(map))].push_back(map);
    const auto& [battle, story, custom] = kinds;
    std::vector<Section> all{{story.empty() ? "THE GAME'S MAPS" : "BATTLE MAPS", battle},
                             {"STORY AND TUTORIAL  ·  MADE A DEATH MATCH MAP, WITHOUT THE STORY", story},
                             {"CUSTOM MAPS", custom}};
    std::erase_if(all, [](const Section& section) { return section.maps.empty(); });
    return all;
}

struct Tiles {
    UiRect area;
    int columns = std::max(int((area.width + kGap) / 164), 1);
    float width = (area.width - kGap * float(columns - 1)) / float(columns);
    float distance = tile_height(width) + kGap;

    float height(const Section& section) const {
        return kHeadingToTiles + distance * float((int(section.maps.size()) + columns - 1) / columns) + 10;
    }
    UiRect place(int index, float top) const {
        return {area.x + float(index % columns) * (width + kGap), top + float(index / columns) * distance, width,
                tile_height(width)};
    }
};

int draw_section(const Section& section, const Tiles& tiles, float top) {  // what was clicked, -1: nothing
    int clicked = -1;
    ui_draw_text(section.heading, {tiles.area.x, top, tiles.area.width, kHeadingHeight}, kCaptionText, kBlue);
    for (int i = 0; i < int(section.maps.size()); ++i) {
        const UiRect place = tiles.place(i, top + kHeadingToTiles);
        const bool visible = place.bottom() > tiles.area.y && place.y < tiles.area.bottom();
        if (visible && tile(section.maps[std::size_t(i)], place)) clicked = section.maps[std::size_t(i)];
    }
    return clicked;
}

void scroll(float content, UiRect area) {
    if (ui_hovered(area)) chooser.scroll -= ui_input.wheel * 60;
    chooser.scroll = std::clamp(chooser.scroll, 0.0f, std::max(content - area.height, 0.0f));
}

int draw_sections(UiRect area) {
    const Tiles tiles{area};
    const std::vector<Section> all = sections();
    float content = 0;
    for (const Section& section : all) content += tiles.height(section);
    scroll(content, area);

    int clicked = -1;
    float top = area.y - chooser.scroll;
    ui_push_clip(area);
    for (const Section& section : all) {
        clicked = std::max(clicked, draw_section(section, tiles, top));
        top += tiles.height(section);
    }
    ui_pop_clip();
    return clicked;
}

}  // namespace

void maps_open_chooser(const std::vector<int>& maps, int& choice) {
    chooser = {.choice = &choice, .maps = maps, .scroll = 0};
    ui_close_dropdown();
    ui_request_redraw();
}

void maps_close_chooser() {
    if (chooser.choice) ui_request_redraw();
    chooser.choice = nullptr;
}

bool maps_chooser_open() { return chooser.choice != nullptr; }

void maps_chooser() {
    if (!maps_chooser_open()) return;
    maps_want_pictures(chooser.maps);
    const UiRect panel{272, 56, ui_window_width - 296, ui_window_height - 80};
    ui_fill_rect({0, 0, ui_window_width, ui_window_height}, 0xB0000000);
    ui_fill_rect(panel, kCard, 20);
    ui_draw_text("Choose a map", {292, 76, panel.width - 120, 36}, kHeadingText, kText);
    const bool closed = ui_icon_button(kClose, {panel.right() - 60, 72, 44, 44}, Icon::close);
    const int map = draw_sections({292, 124, panel.width - 40, ui_window_height - 168});
    if (map >= 0) *chooser.choice = map;
    if (map >= 0 || closed || ui_input.escape) maps_close_chooser();
}
