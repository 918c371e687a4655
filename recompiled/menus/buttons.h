// Whose buttons do what, and whether the pad vibrates.
#pragma once
#include "console/calls.h"

struct MenuPoint;

// What comes before and after a row or an action of the button editor
struct RingLink {
    Ram<u16> previous;  // for up, or left
    Ram<u16> next;      // for down, or right
};
static_assert(sizeof(RingLink) == 4);

inline constexpr Ptr<Ram<u32>> pad_choice_leave{0x800CD54C};        // 0 no, 1 in the next frame, 2 now
inline constexpr Ptr<Ram<u32>> buttons_leave{0x800CD550};           // likewise
inline constexpr Ptr<Ram<s16>> edited_button{0x800CD554};           // row of the button editor
inline constexpr Ptr<Ram<s16>> swapped_button{0x800CD556};          // row that took over the edited row's action
inline constexpr Ptr<Ram<u16>> configured_player{0x800CF2DC};       // whose buttons are set, 0 to 3
inline constexpr Ptr<Ram<u16>> edited_layouts{0x800CF2E0};          // [4] button layout of each player, 3: his own
inline constexpr Ptr<Ram<u32>> edited_vibration{0x800CF2F0};        // [4] of each player
inline constexpr Ptr<Ram<u16>> pad_shake{0x800CF300};               // frames that the picture of the pad still shakes
inline constexpr Ptr<Ram<u16>> wanted_rumble_strength{0x800CF302};  // at least this, for one frame
inline constexpr Ptr<Ram<u16>> wanted_rumble_frames{0x800CF304};    // likewise
inline constexpr Ptr<Ram<u16>> pad_choice_step{0x800CF39C};         // 0 chooses, 1 flashes, 2 slides up
inline constexpr Ptr<Ram<u16>> pad_choice_flash{0x800CF39E};        // frames left
inline constexpr Ptr<Ram<u16>> player_row_y{0x800CF3A0};            // of the chosen player; 16 at the top
inline constexpr Ptr<Ram<s16>> button_row{0x800CF3A2};              // 0 layout, 1 vibration, 2 in the editor, 3 leave
inline constexpr Ptr<Ram<u32>> buttons_were_set{0x800CF3A4};        // since the title menu

// The screen that asks whose buttons are to be set.
void mnu_pad_choice_screen(CpuState&, bool enters);
// The screen where a player sets buttons and vibration.
void mnu_buttons_screen(CpuState&, bool enters);
// Runs the motors of the player's pad for a frame, or stops them.
void mnu_buttons_vibrate(bool runs);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<RingLink> button_ring{0x800C1E74};   // [11] by row and by action
inline constexpr Ptr<Ram<u32>> action_texts{0x800CD1F4};  // [11] number of each action's name
// [4] action of each row; the last is the player's own, made anew on entry
inline constexpr Ptr<Ram<u32>[11]> button_layouts = {0x800CD220};
// [12] pad button of each row; the twelfth for actions without a row
inline constexpr Ptr<Ram<u16>> button_masks{0x800CD2D0};
// [8] action of each of a player's eight buttons. For a button without action the game itself reads a ninth,
// which is button_label_places[0]
inline constexpr Ptr<Ram<u32>> action_slots{0x800CD2E8};
inline constexpr Ptr<MenuPoint> button_label_places{0x800CD308};  // [11] by row
