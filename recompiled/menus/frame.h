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

enum MenuState : u32 {
    kMenusStart,
    kMenusRun,
    kMenusLeaveForBattle,  // which follows a frame later
    kBattleFollows,
    kGameEnds,
    kStoryFollows,
    kDemoFollows,
    kMenusStartAgain
};
inline constexpr Ptr<Ram<u32>> menu_state{0x800CF3BC};

// Each is a function: it enters the screen, or runs a frame of it.
enum MenuScreen : u32 {
    kTitleScreen,
    kSetupScreen,
    kBattleScreen,
    kMapPictureScreen,
    kPlayersEntrance,  // enters the next one
    kPlayersScreen,
    kNameScreen,
    kStoryCountdown,
    kTrainingBattle,
    kOptionsScreen,
    kPadChoiceScreen,
    kButtonsScreen,
    kTextPageScreen
};
inline constexpr Ptr<Ram<u32>> menu_screen{0x800CF3C0};

// Whether a player has one.
bool has_pad(u32 player);
// Whether the title menu is shown.
bool mnu_title_is_shown();
// A frame of the menus. Not 0: what comes after them.
u32 mnu_frame(CpuState&);

// --- The title menu --------------------------------------------------------------------------------
// The title menu: its four choices.
void mnu_title_screen(CpuState&, bool enters);
// Draws the pulsing frame around a choice.
void mnu_title_draw_frame(Ptr<MenuPoint> place);

// --- The long text ---------------------------------------------------------------------------------
// The screen with the long text that scrolls: enters it, or runs a frame.
void mnu_text_page(CpuState&, bool enters);
// Finds the lines of that text and how high it is.
void mnu_text_page_parse();

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text menu_music_name{0x800C1DB4};
inline constexpr Ptr<MenuPoint> title_places{0x800C1E18};  // [4] of the four choices; the online menu moves them
