#include "launcher/pages/controls.h"

#include "host/settings.h"
#include "launcher/launcher.h"
#include "launcher/screenshots.h"
#include "launcher/settings/key_bindings.h"
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

enum : UiId { kView = 90, kModern, kClassic, kFirstSlot = 100, kFirstPadButton = 104 };
constexpr int kIdsPerAction = 8, kNone = -1;

struct {
    int action = kNone, slot = 0;
} awaited;  // whose new key is

bool shows_gamepad;

void save(const std::string& told) {
    if (launcher_save_settings()) launcher_toast(told);
    ui_request_redraw();
}

// --- The console's buttons -------------------------------------------------------------------------------

void draw_lines(float x, float y, std::initializer_list<std::pair<float, float>> points, Colour colour) {
    for (auto end = std::next(points.begin()); end != points.end(); ++end) {
        const auto start = std::prev(end);
        ui_draw_line(x + start->first, y + start->second, x + end->first, y + end->second, colour, 2);
    }
}

void draw_arrow(float x, float y, float right, float down) {
    const float tip_x = x + 7 * right, tip_y = y + 7 * down;
    ui_draw_line(x - 7 * right, y - 7 * down, tip_x, tip_y, kQuietText, 2);
    for (const float side : {-5.0f, 5.0f})
        ui_draw_line(tip_x, tip_y, tip_x - 5 * right + side * down, tip_y - 5 * down + side * right, kQuietText, 2);
}

void draw_button(int action, float x, float y) {
    constexpr Colour kCrossBlue = 0xFF8FB8F0, kCircleRed = 0xFFF0908C, kSquarePink = 0xFFE7A0DA,
                     kTriangleGreen = 0xFF7FD4B0;
    switch (action) {
        case kMoveUp: return draw_arrow(x, y, 0, -1);
        case kMoveDown: return draw_arrow(x, y, 0, 1);
        case kMoveLeft: return draw_arrow(x, y, -1, 0);
        case kMoveRight: return draw_arrow(x, y, 1, 0);
        case kJump:
            ui_draw_line(x - 6, y - 6, x + 6, y + 6, kCrossBlue, 2);
            return ui_draw_line(x - 6, y + 6, x + 6, y - 6, kCrossBlue, 2);
        case kAction: return ui_stroke_rect({x - 7, y - 7, 14, 14}, kCircleRed, 7, 2);
        case kFire: return ui_stroke_rect({x - 6, y - 6, 12, 12}, kSquarePink, 1, 2);
        case kNextGommel: return draw_lines(x, y, {{0, -7}, {7, 5}, {-7, 5}, {0, -7}}, kTriangleGreen);
        case kPause: return draw_lines(x, y, {{-5, -6}, {6, 0}, {-5, 6}, {-5, -6}}, kQuietText);
        case kRotateView: return ui_stroke_rect({x - 8, y - 3, 16, 6}, kQuietText, 3, 2);
        default:
            ui_stroke_rect({x - 12, y - 9, 24, 18}, kQuietText, 5, 1);
            ui_draw_text(binding_table[action].label, {x - 12, y - 9, 24, 18}, kCaptionText, kQuietText, kCentre);
    }
}

// --- Keyboard --------------------------------------------------------------------------------------------

void await_key(int action, int slot) {
    if (awaited.action == action && awaited.slot == slot)
        controls_capture_key(settings_key_for_mouse(kMouseKeys + kMouseLeft));
    else awaited = {action, slot};
    ui_request_redraw();
}

bool clear_cross(UiId id, UiRect slot) {  // shown where the pointer is
    if (!ui_hovered(slot)) return false;
    const UiRect box{slot.right() - 30, slot.y + (slot.height - 24) / 2, 24, 24};
    const float x = box.x + 12, y = box.y + 12;
    ui_state_layer(box, id, kText, 12);
    ui_draw_line(x - 4.5f, y - 4.5f, x + 4.5f, y + 4.5f, kQuietText, 1.5f);
    ui_draw_line(x - 4.5f, y + 4.5f, x + 4.5f, y - 4.5f, kQuietText, 1.5f);
    return ui_widget_clicked(id, box);
}

void key_text(int key, UiRect rect) {
    if (key < 0) return ui_draw_text("Add key", rect, kCaptionText, kQuietText, kCentre);
    const float cross = ui_hovered(rect) ? 18 : 0;
    ui_draw_text(key_title(key), {rect.x + 12, rect.y, rect.width - 20 - cross, rect.height}, kCaptionText, kText);
}

bool key_field(int action, int slot, UiRect rect) {  // true: clicked
    constexpr Colour kWaiting = 0xFF5A4300, kWaitingText = 0xFFFFDF93;
    const UiId id = kFirstSlot + action * kIdsPerAction + slot;
    const int key = key_slot(settings.bindings, action, slot);
    const bool waiting = awaited.action == action && awaited.slot == slot;
    if (waiting) {
        ui_fill_rect(rect, kWaiting, 8);
        ui_stroke_rect(rect, kGold, 8, 2);
        ui_draw_text("Key or click", rect, kCaptionText, kWaitingText, kCentre);
    } else {
        ui_stroke_rect(rect, key < 0 ? faded(kDivider, 0.6f) : kDivider, 8, 1);
        ui_state_layer(rect, id, kText, 8);
        key_text(key, rect);
    }
    const bool clicked = ui_widget_clicked(id, rect);
    if (!waiting && key >= 0 && clear_cross(id + 2, rect)) {  // it lies on the field, so it comes last
        save(clear_key(settings.bindings, action, slot));
        return true;
    }
    if (clicked && !ui_input.double_click) await_key(action, slot);  // or it would bind the left button
    return clicked;
}

void use_default_keys(bool classic) {
    controls_cancel_capture();
    settings_default_keys(settings.bindings, classic);
    save(classic ? "Classic keys: the arrows, Z, X, A, S, Q, W, E, R." : "Modern keys: WASD, Space and the mouse.");
}

float default_keys_buttons(float right, float y) {  // returns where they begin
    const auto place = [&](std::string_view label) {
        const float width = ui_text_width(label, kLabelText) + 48;
        right -= width + 8;
        return UiRect{right + 8, y, width, 40};
    };
    if (ui_button_tonal(kClassic, place("Classic"), "Classic")) use_default_keys(true);
    if (ui_button_tonal(kModern, place("Modern"), "Modern")) use_default_keys(false);
    return right + 8;
}

// --- Gamepad ---------------------------------------------------------------------------------------------

void pad_button_field(int action, UiRect rect) {
    static constexpr int kOffered[] = {kNone, 0, 1, 2, 3, 9, 10, 15, 16, 7, 8, 6, 4, 11, 12, 13, 14, 5};
    static const UiOptions options = [] {
        UiOptions names;
        for (const int button : kOffered) names.push_back(button < 0 ? "None" : pad_button_table[button].label);
        return names;
    }();
    const int button = settings.bindings.pad[std::size_t(action)];
    const auto place = std::find(std::begin(kOffered), std::end(kOffered), button);
    int index = place == std::end(kOffered) ? 0 : int(place - kOffered);
    if (ui_dropdown(kFirstPadButton + action * kIdsPerAction, rect, options, index))
        save(bind_pad_button(settings.bindings, action, kOffered[index]));
}

// --- The tab ---------------------------------------------------------------------------------------------

bool action_row(int action, UiRect row) {  // true: one of its keys was clicked
    const float middle = row.y + row.height / 2;
    draw_button(action, row.x + 14, middle);
    ui_draw_text(binding_table[action].description, {row.x + 36, row.y, row.width - 36, row.height}, kBodyText, kText);
    if (shows_gamepad) {
        pad_button_field(action, {row.right() - 176, middle - 16, 176, 32});
        return false;
    }
    const bool first = key_field(action, 0, {row.right() - 202, middle - 15, 98, 30});
    return key_field(action, 1, {row.right() - 98, middle - 15, 98, 30}) || first;
}

void draw_hint(std::string_view text, UiRect place) {  // on one line or two
    const float height = ui_text_height(text, kSmallText, place.width);
    ui_draw_wrapped_text(text, {place.x, place.y + (place.height - height) / 2, place.width, height + 1}, kSmallText,
                         kQuietText);
}

bool action_rows() {
    constexpr float kTop = 256, kGap = 28;
    static const std::vector<int> columns[2] = {
        {kMoveUp, kMoveDown, kMoveLeft, kMoveRight, kJump, kAction, kFire, kNextGommel, kPause},
        {kRotateView, kOrders, kLockOn, kBuild, kBinoculars, kStickLeft, kStickRight}};
    const float width = (ui_window_width - 328 - kGap) / 2;
    const float distance = std::min(40.0f, std::floor((ui_window_height - 88 - kTop) / 9));
    bool clicked = false;
    for (int column = 0; column < 2; ++column) {
        UiRect row{288 + float(column) * (width + kGap), kTop, width, distance};
        for (const int action : columns[column]) {
            if (row.y > kTop) ui_draw_line(row.x, row.y + 0.5f, row.right(), row.y + 0.5f, kDivider, 1);
            clicked |= action_row(action, row);
            row.y += distance;
        }
    }
    return clicked;
}

}  // namespace

void controls_tab() {
    constexpr float kTop = 198;
    static const UiOptions views{"Keyboard", "Controller"};
    const float width = ui_segmented_width(views);
    int view = shows_gamepad;
    if (ui_segmented(kView, {288, kTop, width, 40}, views, view)) {
        shows_gamepad = view != 0;
        controls_cancel_capture();
        ui_request_redraw();
    }
    const float hint = 288 + width + 20, right = ui_window_width - 40;
    const float hint_end = shows_gamepad ? right - 20 : default_keys_buttons(right, kTop) - 20;
    draw_hint(shows_gamepad ? "Every controller plays with these; the left stick always walks."
                            : "Click a slot, then a key or mouse button.",
              {hint, kTop, hint_end - hint, 40});
    if (!action_rows() && ui_input.released) controls_cancel_capture();  // a click elsewhere keeps the old key
}

bool controls_capture_key(int row) {
    if (awaited.action == kNone) return false;
    if (row < 0) {
        launcher_toast(
            "That key stays the game's own (F1 to F12). Press another, or click elsewhere to keep the old one.");
        return true;
    }
    const auto [action, slot] = awaited;
    controls_cancel_capture();
    const Bindings::Keys& keys = settings.bindings.keys[std::size_t(action)];
    if (row != keys.first && row != keys.second) save(bind_key(settings.bindings, action, slot, row));
    launcher_redraw();
    return true;
}

void controls_cancel_capture() { awaited = {}; }

void controls_take_pictures() {
    launcher_shot("settings_buttons");
    awaited = {kAction, 1};
    launcher_shot("settings_buttons_wait");
    controls_cancel_capture();
    shows_gamepad = true;
    launcher_shot("settings_buttons_pad");
    launcher_shot_clicked("settings_buttons_pad_menu", kFirstPadButton + kPause * kIdsPerAction);
    shows_gamepad = false;
}
