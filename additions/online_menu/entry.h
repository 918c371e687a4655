// The online menu's own pictures, put together from the game's.
#pragma once
#include "console/calls.h"

void draw_online_entry(CpuState&, bool is_chosen);  // the title's fifth choice
void draw_online_badge();                           // the same, small, on every page
