// Draws one of the game's frames again, a part of the way back to the frame before it.
#pragma once
#include "graphics/in_between/interp_records.h"

// `t` of the way has been done. `display` is the corner in VRAM of the picture that is shown.
void interp_draw(const InterpFrame&, Offset display, f32 t);
