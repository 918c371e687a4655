// The player set-up: who plays, for which side, how well.
#pragma once
#include "console/calls.h"

struct MenuPoint;

// One of the four places of the player set-up
struct MenuPlayerSlot {
    Ram<s16> x;    // on the screen
    Ram<s16> y;    // on the screen
    Ram<s16> row;  // that is edited: 0 who plays, 1 side, 2 rating
    Ram<u16> unused;
    Ram<u32> colour;      // of its picture, 0x00bbggrr; white flashes
    Ram<s16> side;        // 0 to 8; 3: nobody plays
    Ram<s16> state;       // 0 off, 1 the computer, 2 a human
    Ram<s16> last_state;  // at the start of this frame
    Ram<s16> rating;      // 0 to 5
    Ram<u32> unused2;
};
static_assert(sizeof(MenuPlayerSlot) == 24);

// [4] teams of the set-up screen; the online menu writes them
inline constexpr Ptr<MenuPlayerSlot> player_slots{0x800CF320};
inline constexpr Ptr<Ram<s16>> menu_slot{0x800CF380};       // that player 1 is on
inline constexpr Ptr<Ram<u32>> edits_slot{0x800CF384};      // 1 while player 1 edits it
inline constexpr Ptr<Ram<s16>> human_teams{0x800CF38C};     // mnu_count_players counts both
inline constexpr Ptr<Ram<s16>> computer_teams{0x800CF38E};  // in the set-up

// The player set-up: who plays, for which side, how well.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_setup_screen{0x800C76A0};
// Draws a player's rating; nothing in online play.
constexpr GameRoutine<void(u32 slot)> mnu_setup_draw_rating{0x800C8B14};
// Asks whoever has the slot's pad to join in.
constexpr GameRoutine<void(u32 slot)> mnu_setup_draw_join_prompt{0x800C8C74};
// Draws the pulsing frame around a slot.
constexpr GameRoutine<void(s16 x, s16 y)> mnu_setup_draw_cursor{0x800C8DA0};
// Gives a slot the next side that no other has.
constexpr GameRoutine<void(u32 slot)> mnu_setup_next_free_choice{0x800C8FFC};

// --- Its own data ----------------------------------------------------------------------------------
// [16] of four pieces with four corners each, from the cursor's place
inline constexpr Ptr<MenuPoint> cursor_corners{0x800C1EB8};
inline constexpr Ptr<MenuPoint> slot_places{0x800CD1C8};  // [4] where the four places of the set-up stand
