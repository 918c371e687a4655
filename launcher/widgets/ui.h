// The widget kit's core. Nothing of a page outlives a frame: every paint lays out, draws and handles the whole page,
// and a widget is an id and a rectangle. Lengths are DIPs, 1/96 inch. Interface thread only.
#pragma once
#include "host/types.h"

#include <vector>

struct UiRect {
    float x = 0, y = 0, width = 0, height = 0;
    float right() const { return x + width; }
    float bottom() const { return y + height; }
};

// The pointer. The window fills it; the edges last until the end of the next frame.
struct UiInput {
    float x = -1, y = -1;  // -1: outside the window
    bool held = false, pressed = false, released = false, escape = false;
    bool double_click = false;  // this is its second: it counts for nothing but what the first was on
    float wheel = 0;            // notches, away from the user
    double frame_time = 0;      // seconds since the frame before
};
inline UiInput ui_input;
inline float ui_window_width = 1040, ui_window_height = 680;

using UiId = s32;  // chosen by the page, unique within a frame; 0: none

// --- What a page asks ----------------------------------------------------------------------------------
bool ui_widget_clicked(UiId, UiRect);  // pressed and released inside it
bool ui_hovered(UiRect);
bool ui_widget_pressed(UiId);  // the button is held that went down on it

// Follows `target` by 1 - e^(-rate * time) of the gap a frame, and keeps the frames coming until it is there. The first
// call gives the target itself.
float ui_animate(UiId, float target, float rate);
void ui_animate_from(UiId, float value);  // where the next call sets out
void ui_request_redraw();                 // another frame after this one

// --- What lies over the page ------------------------------------------------------------------------------
void ui_cover(UiRect);          // the pointer reaches nothing below it, until the next call
void ui_set_modal(bool);        // a prompt covers the page, whose widgets react no more
void ui_set_modal_layer(bool);  // the widgets drawn now belong to the prompt
bool ui_dropdown_open();
void ui_close_dropdown();

inline std::vector<UiRect> ui_clips;  // what can be seen: the pointer reaches no further. See ui_push_clip()

// --- The frame: the shell calls these --------------------------------------------------------------------
bool ui_begin_frame();  // false: there is nothing to draw on
void ui_end_frame();
void ui_begin_frame_state(double seconds, bool offscreen);  // the half of the two that is about input
bool ui_end_input_frame();                                  // true: another frame is wanted
bool ui_point_in_rect(UiRect, float x, float y);
UiRect ui_widget_rect(UiId);  // where it was drawn last
