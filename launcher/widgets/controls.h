// The controls that pages are made of. Each call draws one, and answers whether the user clicked or changed it.
#pragma once
#include "launcher/widgets/drawing.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// --- Buttons ------------------------------------------------------------------------------------------------
bool ui_button_filled(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_button_filled_large(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_button_outlined(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_button_accent(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_button_text(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_button_tonal(UiId, UiRect, std::string_view label, Icon = Icon::none, bool enabled = true);
bool ui_icon_button(UiId, UiRect, Icon, Colour hover_fill = 0);

// The tint of what is hovered or pressed, drawn over a widget.
void ui_state_layer(UiRect, UiId, Colour, float radius);
void ui_focus_ring(UiRect button);  // around the one that a key would press

// How much of some work is done, from 0 to 1; below 0: nobody knows, and the bar runs.
void ui_progress_bar(UiId, UiRect, float part, Colour);

// --- Prompts ------------------------------------------------------------------------------------------------
// A card over the dimmed page, which rises while it fades in: `shown` goes from 0 to 1.
float ui_dialog_width();
UiRect ui_dialog(float shown, float height);

// --- Values -------------------------------------------------------------------------------------------------
using UiOptions = std::vector<std::string>;

// The list opens over everything else; its choice comes back from a later call.
bool ui_dropdown(UiId, UiRect, const UiOptions&, int& index, bool enabled = true);
void ui_draw_dropdown_list();  // the shell calls this, after the page

bool ui_segmented(UiId, UiRect, const UiOptions&, int& index, bool enabled = true);  // right-aligned
float ui_segment_width(std::string_view option);
float ui_segmented_width(const UiOptions&);
bool ui_toggle(UiId, UiRect, bool& value, bool enabled = true);                           // right-aligned
bool ui_slider(UiId, UiRect, int& value, int minimum, int maximum, bool enabled = true);  // maximum > minimum

// --- Notes ----------------------------------------------------------------------------------------------------
struct NoteLine {
    enum Kind { version, heading, bullet, paragraph } kind;
    std::string text;
};
float ui_notes_height(std::span<const NoteLine>, float width);
float ui_notes_view(std::span<const NoteLine>, UiRect, float& scroll, UiId);  // the largest scroll there is
