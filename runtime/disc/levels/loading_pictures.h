// The picture that the game shows while it loads a map, for maps that it does not know. A custom level brings its own,
// which the game reads as if it were its file; for an extra map one is drawn, and only the renderer sees it.
#pragma once
#include "host/types.h"

void disc_expect_loading_picture(bool custom_level);  // a map was picked
void disc_undo_loading_picture();
void disc_forget_loading_picture();  // the same where the game's table is gone

// What the renderer draws in the place of an upload into video memory.
const u16* disc_replace_loading_picture(s32 x, s32 y, s32 width, s32 height, const u16* pixels);
