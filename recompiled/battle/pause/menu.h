// The pause menu, with its pages of options and the button codes.
#pragma once
#include "console/calls.h"

struct GpuRect;

inline constexpr Ptr<Ram<s16>> menu_line{0x800BC2A0};  // selected line of the pause menu
inline constexpr Ptr<Ram<u32>> menu_page{0x800BC2A4};  // a MenuPage; online play clears both

// Opens the pause menu on its first page next time, and loads the game's texts.
void eng_pause_menu_reset(CpuState&);
// A frame of the pause menu.
void eng_pause_menu_frame(CpuState&);

// --- Drawing ---------------------------------------------------------------------------------------
// Darkens a box and gives it a shaded border.
void eng_menu_draw_box(Ptr<GpuRect> box);
// Marks the corners of the picture.
void eng_menu_draw_screen_corners(u32 colour);
// Draws a bar as long as the volume, up to 2048.
void eng_menu_draw_volume_bar(u16 x, u16 y, u16 volume);
