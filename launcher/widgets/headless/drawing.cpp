// Draws nothing. Every character is half as wide as its text is high, so that layouts can be tested.
#include "launcher/widgets/drawing.h"

#include "launcher/widgets/canvas.h"

#include <algorithm>
#include <cmath>

static float text_size(TextFormatSlot slot) {
    // One size for each slot, in the order of the slots and equal to the sizes that
    // make_text_formats() uses on Windows.
    constexpr float kSizes[kTextFormatCount] = {15, 13, 14, 12, 16, 22, 30, 42, 27};
    return kSizes[slot];
}

float ui_text_width(std::string_view text, TextFormatSlot slot) { return float(text.size()) * text_size(slot) / 2; }
// Rounds the lines up and takes at least one, so empty text is still a line high. Ten characters
// of size 15 are 75 wide: in a width of 40 that makes 2 lines, 39.9 high.
float ui_text_height(std::string_view text, TextFormatSlot slot, float width) {
    return std::max(std::ceil(ui_text_width(text, slot) / width), 1.0f) * text_size(slot) * 1.33f;
}

void ui_fill_rect(UiRect, Colour, float) {}
void ui_stroke_rect(UiRect, Colour, float, float) {}
void ui_fill_circle(float, float, float, Colour) {}
void ui_draw_line(float, float, float, float, Colour, float) {}
// Kept although nothing is drawn: ui_hovered() tests the pointer against the clips.
void ui_push_clip(UiRect rect) { ui_clips.push_back(rect); }
void ui_pop_clip() { ui_clips.pop_back(); }
void ui_draw_text(std::string_view, UiRect, TextFormatSlot, Colour, TextAlign) {}
void ui_draw_wrapped_text(std::string_view, UiRect, TextFormatSlot, Colour, TextAlign) {}
void ui_draw_icon(Icon, UiRect, Colour, float) {}
void ui_draw_image(const UiImage&, UiRect, float) {}

bool ui_begin_frame() {
    // Each frame counts as a whole second, so an animation is practically at its target after one.
    ui_begin_frame_state(1, false);
    return true;
}
void ui_end_frame() { ui_end_input_frame(); }

bool ui_save_png(const std::string&, void (*frame)(), int count) {
    for (int i = 0; i < count; ++i) frame();
    return false;
}
