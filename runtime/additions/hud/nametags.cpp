#include "host/hooks.h"

void hud_draw_nametags(u32, u32, const OverlayPiece* [6]) {}
