// The menus from start to end: a frame, the pads, the title, the long text.
#pragma once
#include "console/calls.h"

struct MenuPoint;

inline constexpr Ptr<Ram<u16>> title_choice{0x800CD334};      // 0 to 3 in two rows; 4 the online menu's
inline constexpr Ptr<Ram<u16>> text_page_scroll{0x800CD55A};  // in half pixels
inline constexpr Ptr<Ram<Text>> text_page_text{0x800CD568};   // 0 stands behind each line
inline constexpr Ptr<Ram<Text>> text_page_lines{0x800CD570};  // [400] the first letter of each tells font and height
inline constexpr Ptr<Ram<s16>> text_page_height{0x800CDBB0};  // in pixels
inline constexpr Ptr<Ram<u16>> found_pad_count{0x800CF254};   // 0 to 4
inline constexpr Ptr<Ram<u8>> found_pads{0x800CF258};  // [4] their numbers; name entry takes the player's from here
inline constexpr Ptr<Ram<u16>> last_found_pad_count{0x800CF25C};  // in the frame before
inline constexpr Ptr<Ram<u16>> menu_unread{0x800CF2D8};           // [2] cleared by start-up
inline constexpr Ptr<Ram<u32>> menu_unread2{0x800CF388};          // set to 1 by start-up
inline constexpr Ptr<Ram<u32>> menu_frames{0x800CF3B8};           // since the menus began; things pulse by it
inline constexpr Ptr<Ram<u32>> menu_state{0x800CF3BC};            // 0 starts, 1 runs, others leave
// 0 title, 1 set-up, 2 battle, 3 map picture, 4 to 7 players, 9 options, 10 and 11 buttons, 12 scrolling text
inline constexpr Ptr<Ram<u32>> menu_screen{0x800CF3C0};

// Gives the four players the pads that are there.
constexpr GameRoutine<void(CpuState&)> mnu_assign_pads{0x800C3048};
// Builds the menus: fonts, pictures, music, and the first screen.
constexpr GameRoutine<void(CpuState&)> mnu_start_up{0x800C317C};
// Ends the menus and gives their memory back.
constexpr GameRoutine<void(CpuState&)> mnu_leave{0x800C3550};
// A frame of the menus. Not 0: what comes after them.
constexpr GameRoutine<u32(CpuState&)> mnu_frame{0x800C35B4};
// Reads the pads, runs the current screen and shows it.
constexpr GameRoutine<void(CpuState&)> mnu_screen_runner{0x800C3694};
// Shows a message until there is a pad in port 1.
constexpr GameRoutine<void(CpuState&)> mnu_wait_pad_port1{0x800CCA88};

// --- The title menu --------------------------------------------------------------------------------
// The title menu: its four choices.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_screen_dispatch{0x800C38B4};
// Draws the pulsing frame around a choice.
constexpr GameRoutine<void(Ptr<MenuPoint> place)> mnu_draw_sprite_list{0x800C3C98};

// --- The long text ---------------------------------------------------------------------------------
// The screen with the long text that scrolls: enters it, or runs a frame.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_text_page{0x800CA768};
// Finds the lines of that text and how high it is.
constexpr GameRoutine<void()> mnu_text_page_parse{0x800CA9E4};

// --- Called by address alone -----------------------------------------------------------------------
constexpr GameRoutine<bool()> mnu_screen_word_clear{0x800CB014};  // Whether the title menu is shown.

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text menu_music_name{0x800C1DB4};
inline constexpr Ptr<MenuPoint> title_places{0x800C1E18};  // [4] of the four choices; the online menu moves them
