// Where the GPU front end calls the rooms above it with records of its own. The other calls stand in host/hooks.h.
#pragma once
#include "graphics/primitive.h"

enum HudClass : u32 { kHudDrawn, kHudLeftOut, kHudKept };  // hud_tag_classify's answers
void hud_keep_primitive(const Primitive&);                 // of a packet that is kept: it is drawn elsewhere
