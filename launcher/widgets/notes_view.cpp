/*
 * Lays out and draws a scrolling list of versions, headings, bullets and paragraphs. One function
 * gives the height of a line with the gap below it, and both the total and the view add up these
 * heights, so what a page reserves agrees with what is drawn. The view measures all lines in each
 * frame, applies the wheel to the caller's scroll position, and draws only the lines that reach
 * into its rectangle.
 */
#include "launcher/widgets/controls.h"

#include <algorithm>

static float line_height(const NoteLine& line, float width) {
    switch (line.kind) {
        case NoteLine::version: return 52;
        case NoteLine::heading: return 34;
        // The 20 is the indent of the text in draw_line(): both must change together, or the text
        // wraps differently than measured.
        case NoteLine::bullet: return ui_text_height(line.text, kBodyText, width - 20) + 10;
        case NoteLine::paragraph: break;
    }
    return ui_text_height(line.text, kBodyText, width) + 10;
}

static void draw_line(const NoteLine& line, UiRect row) {
    switch (line.kind) {
        case NoteLine::version: return ui_draw_text(line.text, {row.x, row.y + 14, row.width, 32}, kHeadingText, kText);
        case NoteLine::heading: return ui_draw_text(line.text, {row.x, row.y + 8, row.width, 22}, kLabelText, kBlue);
        case NoteLine::bullet:
            ui_fill_circle(row.x + 6, row.y + 11, 2.5f, kQuietText);
            return ui_draw_wrapped_text(line.text, {row.x + 20, row.y, row.width - 20, row.height}, kBodyText, kText);
        case NoteLine::paragraph: return ui_draw_wrapped_text(line.text, row, kBodyText, kQuietText);
    }
}

float ui_notes_height(std::span<const NoteLine> lines, float width) {
    float sum = 16;
    for (const NoteLine& line : lines) sum += line_height(line, width - 24);
    return sum;
}

float ui_notes_view(std::span<const NoteLine> lines, UiRect rect, float& scroll, UiId id) {
    const float width = rect.width - 24;
    std::vector<float> heights;
    float sum = 16;
    for (const NoteLine& line : lines) sum += heights.emplace_back(line_height(line, width));
    const float most_scroll = std::max(sum - rect.height, 0.0f);
    if (ui_hovered(rect)) scroll -= ui_input.wheel * 72;
    scroll = std::clamp(scroll, 0.0f, most_scroll);
    const float shown = ui_animate(id, scroll, 20);

    ui_push_clip(rect);
    float y = rect.y - shown;
    for (std::size_t i = 0; i < lines.size(); y += heights[i++])
        if (y + heights[i] >= rect.y && y <= rect.bottom()) draw_line(lines[i], {rect.x, y, width, heights[i]});
    ui_pop_clip();
    if (most_scroll > 0) {
        // With 1600 of lines in a height of 400 the thumb is 400 * 400 / 1600 = 100 high; it never
        // gets lower than 32.
        const float thumb = std::max(rect.height * rect.height / sum, 32.0f);
        const float top = rect.y + (rect.height - thumb) * shown / most_scroll;
        ui_fill_rect({rect.right() - 4, top, 4, thumb}, faded(kQuietText, kDisabled), 2);
    }
    return most_scroll;
}
