/*
 * Draws the launcher's controls and answers for the user's input in the same call. The caller owns
 * each value and passes it in again; the id ties a widget's presses and animations together from
 * frame to frame. The labelled buttons share one function and differ in the colours and size they
 * give it. A disabled control is drawn paler and does not ask for clicks, so its value stays as it
 * was.
 */
#include "launcher/widgets/controls.h"

#include <algorithm>
#include <cmath>

constexpr float kPressedTint = 0.10f, kHoveredTint = 0.08f;

// The press is asked for first, so a pressed widget under the pointer gets one tint and not both.
void ui_state_layer(UiRect rect, UiId id, Colour colour, float radius) {
    if (ui_widget_pressed(id)) ui_fill_rect(rect, faded(colour, kPressedTint), radius);
    else if (ui_hovered(rect)) ui_fill_rect(rect, faded(colour, kHoveredTint), radius);
}

void ui_focus_ring(UiRect button) {
    // The ring reaches 3 pixels beyond the button and its line, 3 wide, stays inside that: it
    // fills the gap and touches the button's edge without covering it.
    const UiRect ring{button.x - 3, button.y - 3, button.width + 6, button.height + 6};
    ui_stroke_rect(ring, kFocusRing, ring.height / 2, 3);
}

void ui_progress_bar(UiId id, UiRect track, float part, Colour colour) {
    ui_fill_rect(track, faded(colour, 0.24f), track.height / 2);
    UiRect bar = track;
    if (part >= 0) {
        // At least as wide as it is high, so that both round ends fit. That would show a dot at 0,
        // which is why a part of 0 draws no bar at all further down.
        bar.width = std::max(track.width * ui_animate(id, part, 12), track.height);
    } else {
        static float way;  // of the bar along its track, every 1.4 seconds
        // Moved by the time that passed, so the speed does not hang on the frame rate; fmod takes
        // it back to the start after 1.
        way = float(std::fmod(double(way) + ui_input.frame_time / 1.4, 1));
        // On a track of 400 the bar is 100 wide and its left end runs from 0 to 300, so it stays
        // within the track.
        bar.width /= 4;
        bar.x += way * (track.width - bar.width);
        // The bar moves without any input, so each frame has to ask for the next.
        ui_request_redraw();
    }
    if (part != 0) ui_fill_rect(bar, colour, track.height / 2);
}

// --- Prompts -------------------------------------------------------------------------------------------

float ui_dialog_width() { return std::min(ui_window_width - 48, 560.0f); }

// At a `shown` of 0.5 the card lies 12 pixels below its final place and the page is dimmed by 16
// percent. The answer is the card where it lies now, so contents placed by it rise along. Whole
// pixels keep its edges sharp.
UiRect ui_dialog(float shown, float height) {
    const float width = ui_dialog_width();
    const UiRect card{std::round((ui_window_width - width) / 2),
                      std::round((ui_window_height - height) / 2 + (1 - shown) * 24), width, height};
    ui_fill_rect({0, 0, ui_window_width, ui_window_height}, faded(0xFF000000, shown * 0.32f));
    ui_fill_rect(card, kDialog, 28);
    return card;
}

// --- Buttons -------------------------------------------------------------------------------------------

struct ButtonStyle {
    Colour fill, text, border;  // 0: not drawn
    bool large = false;
};

static bool button(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled, const ButtonStyle& style) {
    constexpr Colour kDisabledShape = faded(kText, 0.12f), kDisabledText = faded(kText, kDisabled);
    const float radius = rect.height / 2;
    // Fill and border are tested by the style even when the button is disabled, so it keeps its
    // shape and only turns grey.
    if (style.fill) ui_fill_rect(rect, enabled ? style.fill : kDisabledShape, radius);
    if (style.border) ui_stroke_rect(rect, enabled ? style.border : kDisabledShape, radius, 1);
    if (enabled) ui_state_layer(rect, id, style.text, radius);

    const TextFormatSlot slot = style.large ? kLargeLabelText : kLabelText;
    const Colour colour = enabled ? style.text : kDisabledText;
    const float icon_width = style.large ? 22 : 18, gap = 8;
    const float text_width = ui_text_width(label, slot);
    // Icon and label are centred as one: a label of 60 with a small icon takes 18 + 8 + 60 = 86,
    // and in a button 126 wide it starts 20 from the left.
    const float content = text_width + (icon == Icon::none ? 0 : icon_width + gap);
    float x = rect.x + (rect.width - content) / 2;
    if (icon != Icon::none) {
        ui_draw_icon(icon, {x, rect.y, icon_width, rect.height}, colour, style.large ? kLargeIconSize : kIconSize);
        x += icon_width + gap;
    }
    // Two pixels more than measured, because a text too long for its rectangle ends in an
    // ellipsis.
    ui_draw_text(label, {x, rect.y, text_width + 2, rect.height}, slot, colour);
    return enabled && ui_widget_clicked(id, rect);
}

bool ui_button_filled(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {kGold, kOnGold, 0});
}
bool ui_button_filled_large(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {kGold, kOnGold, 0, true});
}
bool ui_button_outlined(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {0, kGold, kOutline});
}
bool ui_button_accent(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {kBlue, kOnBlue, 0});
}
bool ui_button_text(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {0, kGold, 0});
}
bool ui_button_tonal(UiId id, UiRect rect, std::string_view label, Icon icon, bool enabled) {
    return button(id, rect, label, icon, enabled, {kSelected, kOnSelected, 0});
}

bool ui_icon_button(UiId id, UiRect rect, Icon icon, Colour hover_fill) {
    const bool filled = hover_fill && ui_hovered(rect);
    if (filled) ui_fill_rect(rect, hover_fill);
    else ui_state_layer(rect, id, kText, hover_fill ? 0 : std::min(rect.width, rect.height) / 2);
    ui_draw_icon(icon, rect, filled ? 0xFFFFFFFF : kQuietText);
    return ui_widget_clicked(id, rect);
}

// --- Segments ------------------------------------------------------------------------------------------

float ui_segment_width(std::string_view option) { return ui_text_width(option, kLabelText) + 54; }

float ui_segmented_width(const UiOptions& options) {
    float width = 0;
    for (const std::string& option : options) width += ui_segment_width(option);
    return width;
}

bool ui_segmented(UiId id, UiRect rect, const UiOptions& options, int& index, bool enabled) {
    constexpr float kHeight = 40, kRadius = kHeight / 2, kCheckWidth = 26;
    const float width = ui_segmented_width(options), opacity = enabled ? 1 : kDisabled;
    const UiRect row{rect.right() - width, rect.y + (rect.height - kHeight) / 2, width, kHeight};
    // The loop draws by this copy, since a click may change index halfway through. The new choice
    // shows at the next call.
    const int before = index;
    float x = row.x;
    for (int i = 0; i < int(options.size()); ++i) {
        const bool selected = i == before;
        // Gives each control 32 ids of its own: id 5 has 160 to 191. More options than that would
        // run into the ids of id 6.
        const UiId segment_id = id * 32 + i;
        const float text_width = ui_text_width(options[i], kLabelText);
        const UiRect segment{x, row.y, ui_segment_width(options[i]), kHeight};

        ui_push_clip(segment);  // of the whole row's shape, so that the ends are round
        if (selected) ui_fill_rect(row, faded(kSelected, opacity), kRadius);
        if (enabled && ui_widget_pressed(segment_id)) ui_fill_rect(row, faded(kText, kPressedTint), kRadius);
        else if (enabled && ui_hovered(segment)) ui_fill_rect(row, faded(kText, kHoveredTint), kRadius);
        ui_pop_clip();

        const Colour colour = faded(selected ? kOnSelected : kText, opacity);
        // A segment has room for the check whether it is selected or not, so a choice moves no
        // borders. A text of 60 makes a segment of 114: it starts at 27 without the check; with
        // it, the check starts at 14 and the text at 40.
        float text_x = x + (segment.width - text_width - (selected ? kCheckWidth : 0)) / 2;
        if (selected) {
            ui_draw_icon(Icon::check, {text_x, row.y, 18, kHeight}, colour);
            text_x += kCheckWidth;
        }
        ui_draw_text(options[i], {text_x, row.y, text_width + 2, kHeight}, kLabelText, colour);
        if (i > 0) ui_draw_line(x, row.y, x, row.bottom(), faded(kOutline, opacity), 1);
        if (enabled && ui_widget_clicked(segment_id, segment)) index = i;
        x += segment.width;
    }
    ui_stroke_rect(row, faded(kOutline, opacity), kRadius, 1);
    return index != before;
}

// --- Switch and slider ---------------------------------------------------------------------------------

bool ui_toggle(UiId id, UiRect rect, bool& value, bool enabled) {
    constexpr float kWidth = 52, kHeight = 32, kRadius = kHeight / 2;
    const UiRect track{rect.right() - kWidth, rect.y + (rect.height - kHeight) / 2, kWidth, kHeight};
    // One number from 0 to 1 drives colour, outline, knob and check, so they move together. It
    // follows the value, which a click changes only at the end of this call.
    const float opacity = enabled ? 1 : kDisabled, on = ui_animate(id, value, 16);
    ui_fill_rect(track, faded(ui_lerp_colour(kRaised, kGold, on), opacity), kRadius);
    if (on < 0.999f) ui_stroke_rect(track, faded(kOutline, (1 - on) * opacity), kRadius, 2);

    // The knob's centre travels 20 pixels, from 16 to 36 within the track.
    const float x = track.x + kRadius + (kWidth - kHeight) * on, y = track.y + kRadius;
    const bool pressed = enabled && ui_widget_pressed(id);
    if (enabled && ui_hovered(track)) ui_fill_circle(x, y, 20, faded(value ? kGold : kText, kHoveredTint));
    ui_fill_circle(x, y, pressed ? 14 : 8 + 4 * on, faded(ui_lerp_colour(kOutline, kOnGold, on), opacity));
    if (on > 0.5f) {
        constexpr Colour kCheck = 0xFFFFDF93;
        // The check fades in over the second half of the way: at 0.75 it has half its opacity.
        ui_draw_icon(Icon::check, {x - 8, y - 8, 16, 16}, faded(kCheck, (on - 0.5f) * 2 * opacity), 14);
    }
    const bool clicked = enabled && ui_widget_clicked(id, {track.x - 4, track.y - 4, kWidth + 8, kHeight + 8});
    if (clicked) value = !value;
    return clicked;
}

bool ui_slider(UiId id, UiRect rect, int& value, int minimum, int maximum, bool enabled) {
    const int before = value;
    const float y = rect.y + rect.height / 2, opacity = enabled ? 1 : kDisabled;
    const UiRect reach{rect.x - 10, y - 20, rect.width + 20, 40};
    // The answer is not used, since a slider follows the press and not the finished click.
    if (enabled) ui_widget_clicked(id, reach);
    const bool dragged = enabled && ui_widget_pressed(id);
    if (dragged) {
        const float part = std::clamp((ui_input.x - rect.x) / rect.width, 0.0f, 1.0f);
        // Rounded to the nearest step: from 10 to 20, a pointer at 0.26 of the width gives 10 + 3
        // = 13.
        value = minimum + int(std::lround(float(maximum - minimum) * part));
    }
    // Placed by the value and not by the pointer, so the knob moves in whole steps. A value
    // outside the range shows at the nearer end, and is not changed until the user drags.
    const float knob = rect.x + std::clamp(float(value - minimum) / float(maximum - minimum), 0.0f, 1.0f) * rect.width;
    ui_fill_rect({rect.x, y - 2, rect.width, 4}, faded(kSelected, opacity), 2);
    ui_fill_rect({rect.x, y - 2, knob - rect.x, 4}, faded(kGold, opacity), 2);
    if (dragged || (enabled && ui_hovered(reach))) ui_fill_circle(knob, y, 20, faded(kGold, dragged ? 0.12f : 0.08f));
    ui_fill_circle(knob, y, 10, faded(kGold, opacity));
    return value != before;
}
