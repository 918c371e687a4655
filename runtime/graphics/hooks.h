// Where the GPU front end calls the rooms above it with records of its own. The other calls stand in host/hooks.h.
#pragma once
#include "graphics/primitive.h"

#include <optional>

enum HudClass : u32 {  // hud_tag_classify's answers
    kHudDrawn,
    kHudDisc,  // a part of a round picture, which is drawn as one smooth disc
    kHudLeftOut,
    kHudKept
};
void hud_keep_primitive(const Primitive&);  // of a packet that is kept: it is drawn elsewhere

struct HudMargin {
    f32 x, y;  // shares of the picture's width and height
};
std::optional<HudMargin> hud_margin();  // that the modern HUD keeps to the picture's edges; none: it is not shown
