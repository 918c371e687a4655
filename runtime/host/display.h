// How large the game's picture is: in the window, by the aspect setting (platform_picture_size in present.h), and
// inside, by the resolution scale.
#pragma once
#include "host/types.h"

int platform_internal_scale();  // 1 to 8
bool platform_nobody_looks();   // the window waits hidden, or the game runs to its main menu

// What follows the window's size: the automatic resolution scale, before each present, and the factor of the wider 3D
// view (16.16).
void platform_update_auto_scale(u32 client_width, u32 client_height);
s32 platform_widescreen_2d_factor(u32 client_width, u32 client_height);
