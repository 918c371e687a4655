// The pages of the pause menu behind the first one. Each draws itself and does what its buttons say.
#pragma once
#include "battle/match/player.h"
#include "sdk/drawing/gpu_library.h"
#include "sys/pads.h"

enum MenuPage : u32 {
    kMainPage,
    kControllerCheckPage,  // also whenever nobody has paused
    kCameraPage,
    kLookAroundPage,
    kOptionsPage,
    kVolumePage,
    kControllerPage,
    kScreenPositionPage,
    kQuitPage,
    kCheatsPage
};

// What the pages see of a frame of the menu
struct PauseMenu {
    CpuState& cpu;
    Ptr<MatchPlayer> owner;  // whose menu it is; null: nobody's
    u16 player;              // the owner's number
    u8 pad;
    u16 held, pressed;  // PadButtons; none while a shoulder button other than R2 is held
    Ptr<GpuRect> box;

    // Lines count from the top of the box. The selected one stands out.
    void draw_line(s16 y, u32 text, bool is_selected, s16 x = 0) const;
    void draw_note(s16 y, u32 text) const;
    // Up and down go through all lines, round and round.
    void choose_line(s16 lines) const;
    static void open(MenuPage, s16 line = 0);
};

inline constexpr Ptr<Ram<u32>> menu_camera_mode{0x800C1D48};  // mode to go back to after looking around

void pause_menu_resume(CpuState&);                     // the battle goes on
void player_set_vibration(Ptr<MatchPlayer>, bool on);  // on: the pad gives a sample

void pause_menu_check_controllers(PauseMenu&);
void pause_menu_choose_camera(PauseMenu&);
bool pause_menu_look_around(PauseMenu&);  // true: start was pressed
void pause_menu_choose_options(PauseMenu&);
void pause_menu_set_volumes(PauseMenu&);
void pause_menu_set_controller(PauseMenu&);
void pause_menu_move_screen(PauseMenu&);
void pause_menu_ask_to_quit(PauseMenu&);
void pause_menu_choose_cheats(PauseMenu&);
