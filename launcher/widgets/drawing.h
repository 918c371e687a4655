// What the widget kit draws with. Text is UTF-8.
#pragma once
#include "launcher/widgets/colours.h"
#include "launcher/widgets/icons.h"
#include "launcher/widgets/ui.h"
#include "levels/png.h"

#include <string>
#include <string_view>

enum TextFormatSlot {
    kBodyText,        // 15
    kSmallText,       // 13
    kLabelText,       // 14, semibold: buttons, sub-headings
    kCaptionText,     // 12, semibold: "WHO'S PLAYING"
    kLargeLabelText,  // 16, semibold
    kHeadingText,     // 22
    kPageTitleText,   // 30
    kStatusText,      // 42: the Play page speaks
    kLogoText,        // 27, black
    kTextFormatCount
};
enum TextAlign { kLeft, kCentre, kRight };

void ui_fill_rect(UiRect, Colour, float radius = 0);
void ui_stroke_rect(UiRect, Colour, float radius, float width);  // the line stays inside
void ui_fill_circle(float x, float y, float radius, Colour);
void ui_draw_line(float x1, float y1, float x2, float y2, Colour, float width);
void ui_push_clip(UiRect);  // what lies outside is neither seen nor clicked
void ui_pop_clip();

// One line in the middle of the rectangle's height; what is too long ends in an ellipsis.
void ui_draw_text(std::string_view, UiRect, TextFormatSlot, Colour, TextAlign = kLeft);
// Wrapped at words, from the top; what does not fit is cut.
void ui_draw_wrapped_text(std::string_view, UiRect, TextFormatSlot, Colour, TextAlign = kLeft);
float ui_text_width(std::string_view, TextFormatSlot);  // on one line
float ui_text_height(std::string_view, TextFormatSlot, float width);

// In the middle of the rectangle.
constexpr float kIconSize = 16, kLargeIconSize = 20;
void ui_draw_icon(Icon, UiRect, Colour, float size = kIconSize);

// A picture to draw. Its number says which pixels these are: a changed picture is a new UiImage.
struct UiImage {
    UiImage() = default;
    explicit UiImage(RgbaPicture);
    RgbaPicture picture;
    u64 number = 0;
};
void ui_draw_image(const UiImage&, UiRect, float radius = 0);

Colour ui_lerp_colour(Colour from, Colour to, float part);
