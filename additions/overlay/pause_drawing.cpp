#include "additions/overlay/pause_drawing.h"

#include "additions/hud/picture_corners.h"

#include <algorithm>
#include <cmath>

// All lengths are pixels of the letters, and grow with the menu's scale.
namespace {

constexpr s32 kSide = 10, kTitle = 10, kSubtitle = 24, kFirstRow = 41, kRowPitch = 15, kRowHeight = 13, kBelow = 8;
constexpr s32 kInset = 4, kTextTop = 2;  // of a row's text
constexpr s32 kTrackWidth = 64, kTrackHeight = 3, kKnob = 7, kNumberWidth = 31;
constexpr u32 kGold = 0xFFD23C, kDark = 0x141414;

s32 width_of(std::string_view text) { return s32(display_letters.width(text)); }

struct Drawing {
    OverlayCanvas& canvas;
    s32 scale;

    void box(const PauseBox& at, f32 radius, u32 colour) {
        canvas.box(at.x, at.y, at.width, at.height, radius * f32(scale), colour);
    }
    void write(std::string_view text, s32 x, s32 y, u32 rgb) {
        canvas.write(display_letters, text, x, y, u32(scale), premultiplied(rgb));
    }
    void write_centred(std::string_view text, s32 width, s32 y, u32 rgb) {
        write(text, (width - width_of(text) * scale) / 2, y, rgb);
    }

    void volume(const PauseBox& row, const PauseBox& track, int percent, bool is_chosen) {
        const s32 filled = track.width * percent / 100, knob = kKnob * scale;
        PauseBox bar{track.x, row.y + (row.height - track.height) / 2, track.width, track.height};
        box(bar, 1.5f, is_chosen ? premultiplied(0x080808, 0x6E) : premultiplied(0xFFFFFF, 0x3C));
        bar.width = filled;
        if (filled > 0) box(bar, 1.5f, premultiplied(is_chosen ? kDark : kGold));
        box({track.x + filled - knob / 2, row.y + (row.height - knob) / 2, knob, knob}, kKnob / 2.f,
            premultiplied(is_chosen ? kDark : 0xFFFFFF));
    }
};

}  // namespace

PauseLayout pause_layout(const PauseShown& shown, Size client) {
    s32 width = 170;
    for (const char* title : shown.titles()) width = std::max(width, width_of(title));
    for (const PauseItem item : shown.items()) width = std::max(width, width_of(pause_label(item)) + 20);
    width += 2 * kSide;
    const s32 rows = s32(shown.items().size()), height = kFirstRow + rows * kRowPitch + kBelow;
    const s32 client_width = s32(client.width), client_height = s32(client.height);

    s32 scale = std::max((client_height + 120) / 270, 2);
    while (scale > 1 && (width * scale > client_width * 9 / 10 || height * scale > client_height * 9 / 10)) --scale;

    PauseLayout layout{scale, {0, 0, width * scale, height * scale}, {}, {}};
    layout.panel.x = (client_width - layout.panel.width) / 2;
    layout.panel.y = (client_height - layout.panel.height) / 2;
    for (s32 i = 0; i < rows; ++i)
        layout.rows.push_back(
            {kSide * scale, (kFirstRow + i * kRowPitch) * scale, (width - 2 * kSide) * scale, kRowHeight * scale});
    layout.track = {(width - kSide - kNumberWidth - kTrackWidth) * scale, 0, kTrackWidth * scale, kTrackHeight * scale};
    return layout;
}

PausePointer PauseLayout::pointer(const Pointer& now, const Pointer& before) const {
    PausePointer pointer{.has_moved = now.x != before.x || now.y != before.y,
                         .is_down = now.is_down,
                         .is_clicked = now.is_down && !before.is_down};
    if (!panel.holds(now.x, now.y)) pointer.line = PausePointer::outside;
    const s32 x = now.x - panel.x, y = now.y - panel.y;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const PauseBox& row = rows[i];
        const PauseBox with_gaps{row.x, row.y - scale, row.width, row.height + 2 * scale};
        if (with_gaps.holds(x, y)) pointer.line = int(i);
    }
    pointer.percent = int(std::lround(100.0 * (x - track.x) / std::max(track.width, 1)));
    return pointer;
}

void pause_draw_panel(OverlayCanvas& canvas, const PauseShown& shown, const PauseLayout& layout) {
    const auto [x, y, width, height] = layout.panel;
    const s32 scale = layout.scale;
    canvas.begin(u32(width), u32(height));
    canvas.piece.x = x;
    canvas.piece.y = y;
    Drawing drawing{canvas, scale};
    drawing.box({0, 0, width, height}, 5, premultiplied(0x0D0D0D, 0xDC));
    const auto [title, subtitle] = shown.titles();
    drawing.write_centred(title, width, kTitle * scale, 0xFFFFFF);
    drawing.write_centred(subtitle, width, kSubtitle * scale, 0x969696);

    for (std::size_t i = 0; i < layout.rows.size(); ++i) {
        const PauseBox& row = layout.rows[i];
        const PauseItem item = shown.items()[i];
        const bool is_chosen = i == shown.line;
        const u32 colour = is_chosen ? kDark : 0xEBEBEB;
        const s32 text_y = row.y + kTextTop * scale;
        if (is_chosen) drawing.box(row, 3, premultiplied(kGold, 0xE6));
        if (!pause_is_volume(item) && !pause_is_choice(item)) {
            drawing.write_centred(pause_label(item), width, text_y, colour);
            continue;
        }
        drawing.write(pause_label(item), row.x + kInset * scale, text_y, colour);
        if (pause_is_volume(item)) drawing.volume(row, layout.track, shown.values[item], is_chosen);
        const std::string value = pause_value_text(item, shown.values[item]);
        drawing.write(value, row.x + row.width - (width_of(value) + kInset) * scale, text_y, colour);
    }
}

// --- The button -------------------------------------------------------------------------------------------

static constexpr std::string_view kButton = "MENU";
static constexpr s32 kButtonHeight = 17;

PauseBox pause_button(Size client) {
    const PictureCorners corners(client);
    const s32 unit = corners.unit, height = kButtonHeight * unit;
    return {corners.left + 10 * unit, corners.bottom - 82 * unit - height, (width_of(kButton) + 12) * unit,
            height};  // over the display's numbers
}

void pause_draw_button(OverlayCanvas& canvas, const PauseBox& button, bool is_chosen) {
    const s32 unit = button.height / kButtonHeight;
    canvas.begin(u32(button.width), u32(button.height));
    canvas.piece.x = button.x;
    canvas.piece.y = button.y;
    Drawing drawing{canvas, unit};
    drawing.box({0, 0, button.width, button.height}, 6, premultiplied(0, is_chosen ? 0x8C : 0x50));
    drawing.write(kButton, 6 * unit, 4 * unit, is_chosen ? 0xFFD84A : 0xFFFFFF);
}
