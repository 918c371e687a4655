// Where the GPU front end calls the rooms above it with records of its own. The other calls stand in host/hooks.h.
#pragma once
#include "graphics/primitive.h"

inline void hud_keep_primitive(const Primitive&) {}  // the modern HUD draws this piece itself
