/*
 * Draws a dropdown in two steps: its box with the page, and the open list after it, so that the
 * list lies on top. Both work on open_dropdown, which holds one list at a time. A click on the box
 * puts its rectangle, options and selection there; a click on a row leaves the choice there under
 * the owner's id. The owner's next call takes it into its index and reports the change.
 */
#include "launcher/widgets/dropdown.h"

#include "launcher/widgets/controls.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float kRowHeight = 40, kMargin = 8;  // above the first row, and to the window's edges
constexpr UiId kRowId = 0x7FFE0000;
// A second id for the same dropdown: its own id already animates the arrow, and this one the
// opening of the list.
UiId opening_of(UiId owner) { return UiId(u32(owner) + 0x7FFF0000); }

struct ListPlace {
    UiRect panel;
    float content, most_scroll;
};

ListPlace place_list(const OpenDropdown& list) {
    float width = 0;
    for (const std::string& option : list.options) width = std::max(width, ui_text_width(option, kBodyText));
    // The 64 hold the 44 before a row's text and the 12 after it, with 8 to spare. A list wider
    // than its box grows to the left, as their right edges meet.
    width = std::max(list.anchor.width, width + 64);
    const float content = float(list.options.size()) * kRowHeight + 2 * kMargin;
    const float height = std::min(ui_window_height - 2 * kMargin, content);
    float top = list.anchor.bottom() + 4;
    const float lowest = ui_window_height - kMargin - height;
    // In a window 600 high, five options need 216. Under a box from 500 to 540 the list would
    // start at 544, but 376 is the lowest place that fits, so it goes above, to 280.
    if (top > lowest) top = list.anchor.y - 4 - height;
    if (top < kMargin) top = lowest;  // neither below nor above: as far down as it goes
    return {{list.anchor.right() - width, top, width, height}, content, content - height};
}

void scroll_list(OpenDropdown& list, const ListPlace& place) {
    // Below 0 the list has not been placed yet, and the selected row goes to the middle of the
    // panel. The clamp leaves 0 or more, so this happens once and the wheel has its say from then
    // on.
    if (list.scroll < 0)
        list.scroll = float(list.selected) * kRowHeight + kMargin + kRowHeight / 2 - place.panel.height / 2;
    else if (ui_hovered(place.panel)) list.scroll -= ui_input.wheel * 2 * kRowHeight;
    list.scroll = std::clamp(list.scroll, 0.0f, place.most_scroll);
}

void draw_panel(UiRect panel, float opened) {
    ui_fill_rect({panel.x, panel.y + 2, panel.width, panel.height}, 0x40000000, 12);
    ui_fill_rect({panel.x - 1, panel.y + 1, panel.width + 2, panel.height + 3}, 0x26000000, 13);
    // Only the background grows, from 85 percent of its height; the rows lie in their final places
    // from the start.
    ui_fill_rect({panel.x, panel.y, panel.width, panel.height * (0.85f + 0.15f * opened)}, kCard, 12);
}

bool list_row(const OpenDropdown& list, int row, UiRect rect, UiRect panel) {
    const UiId id = kRowId + row;
    const bool selected = row == list.selected;
    // A row cut off by the panel's edge is hovered and clicked only where it can be seen.
    const float top = std::max(rect.y, panel.y), bottom = std::min(rect.bottom(), panel.bottom());
    const UiRect visible{rect.x, top, rect.width, bottom - top};
    if (selected) {
        ui_fill_rect(rect, kSelected);
        ui_draw_icon(Icon::check, {rect.x + 12, rect.y, 20, rect.height}, kOnSelected);
    }
    ui_state_layer(visible, id, kText, 0);
    ui_draw_text(list.options[row], {rect.x + 44, rect.y, rect.width - 56, rect.height}, kBodyText,
                 selected ? kOnSelected : kText);
    return ui_widget_clicked(id, visible);
}

}  // namespace

bool ui_dropdown_open() { return open_dropdown.owner != 0; }

void ui_close_dropdown() {
    if (!ui_dropdown_open()) return;
    open_dropdown.owner = 0;
    ui_request_redraw();
}

bool ui_dropdown(UiId id, UiRect rect, const UiOptions& options, int& index, bool enabled) {
    OpenDropdown& list = open_dropdown;
    const int before = index;
    // Taken before anything is drawn, so the box shows the new text in this call. The options may
    // be fewer by now than when the list opened; a choice beyond them is dropped. Clearing
    // chosen_by makes it count once.
    if (list.chosen_by == id) {
        if (list.chosen < int(options.size())) index = list.chosen;
        list.chosen_by = 0;
    }
    const bool open = list.owner == id;
    const float opacity = enabled ? 1 : kDisabled;
    ui_stroke_rect(rect, faded(open ? kGold : kOutline, opacity), 8, open ? 2 : 1);
    if (enabled && !open) ui_state_layer(rect, id, kText, 8);
    const std::string_view text = index >= 0 && index < int(options.size()) ? options[index] : std::string_view{};
    ui_draw_text(text, {rect.x + 14, rect.y, rect.width - 48, rect.height}, kBodyText, faded(kText, opacity));
    ui_draw_icon(ui_animate(id, open, 22) > 0.5f ? Icon::chevron_up : Icon::chevron_down,
                 {rect.right() - 36, rect.y, 24, rect.height}, faded(kQuietText, opacity));

    if (enabled && ui_widget_clicked(id, rect)) {
        // Replaces the whole state, so nothing of an earlier list, such as its scroll, carries
        // over.
        list = {.owner = id, .anchor = rect, .options = options, .selected = index, .just_opened = true};
        ui_animate_from(opening_of(id), 0);
        ui_request_redraw();
    }
    return index != before;
}

void ui_draw_dropdown_list() {
    OpenDropdown& list = open_dropdown;
    if (!ui_dropdown_open()) return;
    // The click that opened the list can still be there when the list is first drawn; it must
    // neither choose a row nor close the list.
    const bool just_opened = std::exchange(list.just_opened, false);
    list.drawing = true;
    const ListPlace place = place_list(list);
    const UiRect panel = place.panel;
    scroll_list(list, place);
    draw_panel(panel, ui_animate(opening_of(list.owner), 1, 24));

    int chosen = -1;
    ui_push_clip(panel);
    for (int i = 0; i < int(list.options.size()); ++i) {
        const UiRect row{panel.x, panel.y + kMargin + float(i) * kRowHeight - list.scroll, panel.width, kRowHeight};
        if (row.bottom() <= panel.y || row.y >= panel.bottom()) continue;
        if (list_row(list, i, row, panel) && !just_opened) chosen = i;
    }
    ui_pop_clip();
    if (place.most_scroll > 0) {
        // A panel of 300 over a content of 600 gives a thumb of 150. It keeps at least 32, less
        // the 4 pixels left free at each end.
        const float thumb = std::max(panel.height * panel.height / place.content, 32.0f);
        const float top = panel.y + 4 + (panel.height - thumb) * list.scroll / place.most_scroll;
        ui_fill_rect({panel.right() - 6, top, 4, thumb - 8}, faded(kQuietText, kDisabled), 2);
    }
    list.drawing = false;

    // Has to come before the list closes, because closing sets the owner to 0.
    if (chosen >= 0) {
        list.chosen_by = list.owner;
        list.chosen = chosen;
    }
    const bool pressed_beside =
        ui_input.pressed && !ui_input.double_click && !ui_point_in_rect(panel, ui_input.x, ui_input.y);
    if (chosen >= 0 || (pressed_beside && !just_opened)) ui_close_dropdown();
}
