// Boxes with which a player orders by mouse what his team builds. One opens the row of toys, one lets the team build as
// it likes.
#pragma once
#include "additions/hud/build_pictures.h"
#include "additions/hud/pad_orders.h"

struct BuildBoxes {
    enum Number { none = -1, toy, freely, first_choice };  // the toys of the open row come last
    bool is_open = false;

    BuildOrder click(int box, bool builds_freely);
};

// Where they lie in the window, by the display's unit.
struct BuildBoxLayout {
    s32 unit, left = 0, top = 0;

    s32 picture() const { return 32 * std::max((unit + 1) / 2, 1); }
    s32 box() const { return picture() + 4 * unit; }
    s32 width() const { return 7 * box() + 2 * unit; }
    s32 height(bool is_open) const { return is_open ? 2 * box() + 4 * unit : box(); }
    struct Corner {
        s32 x, y;
    };
    Corner corner(int box) const;  // from left and top on
    int box_at(s32 x, s32 y, bool is_open) const;
};

struct BuildBoxesShown {
    int toy;  // the team builds it; -1: none of these
    bool builds_freely, is_open;
    int pointed;  // the box under the pointer
    s32 unit;
    BuildPictures pictures;
    bool operator==(const BuildBoxesShown&) const = default;
};
void build_boxes_paint(OverlayCanvas&, const BuildBoxesShown&);

// --- For the rest of the display ----------------------------------------------------------------------
bool build_boxes_are_shown();
void build_boxes_beside(s32 x, s32 y);  // left of there, in the picture that comes next
