// The pause menu, with its pages of options and the button codes.
#pragma once
#include "console/calls.h"

struct GpuRect;

inline constexpr Ptr<Ram<u32>> volume_colours{0x80051EC0};  // [6] 0x00bbggrr from left to right
inline constexpr Ptr<Ram<s16>> menu_line{0x800BC2A0};       // selected line of the pause menu
inline constexpr Ptr<Ram<u32>> menu_page{0x800BC2A4};       // 0 to 9; online play clears both
// buttons pressed in this code, newest first; the last byte is always 0
inline constexpr Text cheat_letters{0x800BC2AC};
inline constexpr Ptr<Ram<u32>> menu_camera_mode{0x800C1D48};  // mode to go back to after looking around

// Opens the pause menu on its first page next time, and loads the game's texts.
constexpr GameRoutine<void(CpuState&)> eng_pause_menu_reset{0x800ABC18};
// A frame of the pause menu.
constexpr GameRoutine<void(CpuState&)> eng_game_menu{0x800ABC44};

// --- Drawing ---------------------------------------------------------------------------------------
// Darkens a box and gives it a shaded border.
constexpr GameRoutine<void(Ptr<GpuRect> box)> eng_menu_draw_box{0x800ADFDC};
// Marks the corners of the picture.
constexpr GameRoutine<void(u32 colour)> eng_menu_draw_screen_corners{0x800AE2A4};
// Draws a bar as long as the volume, up to 2048.
constexpr GameRoutine<void(u16 x, u16 y, u16 volume)> eng_menu_draw_volume_bar{0x800AE558};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text cheat_code_1{0x80051DA8};              // 22 codes up to 0x80051E70, newest letter first
inline constexpr Text cheat_text_3{0x80051DC0};              // what code 3 shows
inline constexpr Ptr<Ram<u32>> menu_pages{0x80051E80};       // [10]
inline constexpr Ptr<Ram<u32>> main_menu_items{0x80051EA8};  // [6] by menu_line
inline constexpr Ptr<GpuRect> menu_boxes{0x800BC250};        // [10] of each page of the pause menu, x or y 0: centred
