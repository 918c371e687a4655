// Draws rings, ripples, beams and debris. Only the game's tables name most of the functions.
#pragma once
#include "sdk/drawing/geometry.h"

// Draws a ring around a point of the screen.
void eng_screen_ring_draw(s32 first_radius, s32 second_radius, u32 first_colour, u32 second_colour, u32, u32 blending,
                          s32 x, s32 y);
