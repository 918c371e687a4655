// How the pause menu lies in the window, and the pictures of it.
#pragma once
#include "additions/overlay/pause_rules.h"
#include "host/input.h"
#include "host/overlay_canvas.h"

#include <vector>

struct PauseBox {
    s32 x, y, width, height;
    bool holds(s32 at_x, s32 at_y) const { return at_x >= x && at_x < x + width && at_y >= y && at_y < y + height; }
    friend bool operator==(const PauseBox&, const PauseBox&) = default;
};

struct PauseLayout {
    s32 scale;
    PauseBox panel;              // in the client area
    std::vector<PauseBox> rows;  // these two inside the panel
    PauseBox track;              // of a volume; its height and place in the row are the same in all

    PausePointer pointer(const Pointer& now, const Pointer& before) const;
};
PauseLayout pause_layout(const PauseShown&, Size client);
void pause_draw_panel(OverlayCanvas&, const PauseShown&, const PauseLayout&);

// The button that opens the menu, while it is closed.
PauseBox pause_button(Size client);
void pause_draw_button(OverlayCanvas&, const PauseBox&, bool is_chosen);
