/*
 * Keeps what has to outlast a frame: the widget the button went down on, where widgets were drawn,
 * and their animated values. The start of a frame sets the time step and clears the wishes for a
 * redraw; widgets then test the pointer and move their animations on; the end clears the input's
 * edges and tells whether another frame is wanted. A press and its release may be frames apart, so
 * the pressed widget is remembered until the frame of the release ends.
 */
#include "launcher/widgets/ui.h"

#include "launcher/widgets/dropdown.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace {

bool animating, redraw_wanted, modal, modal_layer;
UiId active;        // where the button went down
UiId last_pressed;  // the same, also after its release
UiRect cover;
std::unordered_map<UiId, UiRect> rectangles;
std::unordered_map<UiId, float> animated;

}  // namespace

bool ui_point_in_rect(UiRect rect, float x, float y) {
    return x >= rect.x && y >= rect.y && x < rect.right() && y < rect.bottom();
}

UiRect ui_widget_rect(UiId id) {
    const auto found = rectangles.find(id);
    return found == rectangles.end() ? UiRect{} : found->second;
}

// --- Pointer -------------------------------------------------------------------------------------------

void ui_cover(UiRect rect) { cover = rect; }
void ui_set_modal(bool on) { modal = on; }
void ui_set_modal_layer(bool on) { modal_layer = on; }

// An open list blocks all but itself, a prompt all but its own layer.
static bool is_blocked() { return (ui_dropdown_open() && !open_dropdown.drawing) || (modal && !modal_layer); }

bool ui_hovered(UiRect rect) {
    const auto there = [](UiRect place) { return ui_point_in_rect(place, ui_input.x, ui_input.y); };
    return !is_blocked() && there(rect) && !there(cover) && std::ranges::all_of(ui_clips, there);
}

bool ui_widget_pressed(UiId id) { return ui_input.held && active == id; }

bool ui_widget_clicked(UiId id, UiRect rect) {
    rectangles[id] = rect;
    if (!ui_hovered(rect)) return false;
    if (ui_input.pressed && (!ui_input.double_click || last_pressed == id)) active = last_pressed = id;
    if (!ui_input.released || active != id) return false;
    redraw_wanted = true;  // what it changes may be drawn already
    return true;
}

// --- Animation -----------------------------------------------------------------------------------------

float ui_animate(UiId id, float target, float rate) {
    constexpr float kThere = 0.002f;
    const auto [entry, first] = animated.try_emplace(id, target);
    float& value = entry->second;
    // Depends on time, not on the number of frames: at a rate of 20, a frame of 0.016 s closes 1 -
    // e^-0.32, or 27%, of the gap.
    value += float((1 - std::exp(-rate * ui_input.frame_time)) * (target - value));
    if (std::abs(target - value) < kThere) value = target;
    else animating = true;
    return value;
}

void ui_animate_from(UiId id, float value) { animated[id] = value; }
void ui_request_redraw() { redraw_wanted = true; }

// --- The frame -----------------------------------------------------------------------------------------

void ui_begin_frame_state(double seconds, bool offscreen) {
    ui_input.frame_time = seconds;
    animating = redraw_wanted = false;
    // Before any widget sees the press: if it hits none, the second click finds 0 and hits none
    // either.
    if (ui_input.pressed && !ui_input.double_click) last_pressed = 0;
    if (!offscreen && ui_input.escape) ui_close_dropdown();
}

bool ui_end_input_frame() {
    if (ui_input.released) active = 0, ui_input.double_click = false;
    ui_input.pressed = ui_input.released = ui_input.escape = false;
    ui_input.wheel = 0;
    return animating || redraw_wanted;
}
