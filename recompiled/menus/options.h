// The options: volumes, the picture's place, saving and loading.
#pragma once
#include "console/calls.h"

// 1: the options come back from the scrolling text and keep their edits
inline constexpr Ptr<Ram<u32>> options_kept{0x800CD338};
inline constexpr Ptr<Ram<s16>> option_row{0x800CD546};             // 0 to 7
inline constexpr Ptr<Ram<u32>> options_leave{0x800CD548};          // 0 no, 1 in the next frame, 2 now
inline constexpr Ptr<Ram<u16>> edited_effects_volume{0x800CF306};  // 0 to 2048
inline constexpr Ptr<Ram<u16>> old_music_volume{0x800CF308};       // comes back when the player cancels
inline constexpr Ptr<Ram<u16>> edited_speech_volume{0x800CF30A};   // 0 to 2048
inline constexpr Ptr<Ram<u16>> kept_option{0x800CF30C};            // goes back to game_options->other_music

// The options: volumes, screen position, saving and loading.
void mnu_options_screen(CpuState&, bool enters);
// Draws a volume, 0 to 2048, as a bar.
void mnu_draw_volume_bar(s16 x, s16 y, u16 volume);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> volume_bar_colours{0x800C1EA0};  // [6] 0x00bbggrr
// [9] half the width of each row of the options, of which four count
inline constexpr Ptr<Ram<s16>> option_widths{0x800C1E28};
inline constexpr Ptr<Ram<s16>> option_heights{0x800C1E3C};  // [9] y of each row
