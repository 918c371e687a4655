// The player set-up: who plays, for which side, how well.
#pragma once
#include "console/calls.h"

#include <array>

struct MenuPoint;

enum SetupSlotState : s16 { kSlotIsOff, kSlotIsComputer, kSlotIsHuman };

// One of the four places of the player set-up
struct MenuPlayerSlot {
    Ram<s16> x;    // on the screen
    Ram<s16> y;    // on the screen
    Ram<s16> row;  // that is edited: 0 who plays, 1 side, 2 rating
    Ram<u16> unused;
    Ram<u32> colour;      // of its picture, 0x00bbggrr; white flashes
    Ram<s16> side;        // 0 to 8; 3: nobody plays
    Ram<s16> state;       // SetupSlotState
    Ram<s16> last_state;  // at the start of this frame
    Ram<s16> rating;      // 0 to 5
    Ram<u32> unused2;
};
static_assert(sizeof(MenuPlayerSlot) == 24);

// [4] teams of the set-up screen; the online menu writes them
inline constexpr Ptr<MenuPlayerSlot> player_slots{0x800CF320};
inline constexpr Ptr<Ram<s16>> menu_slot{0x800CF380};       // that player 1 is on
inline constexpr Ptr<Ram<u32>> edits_slot{0x800CF384};      // 1 while player 1 edits it
inline constexpr Ptr<Ram<s16>> human_teams{0x800CF38C};     // mnu_setup_count_teams counts both
inline constexpr Ptr<Ram<s16>> computer_teams{0x800CF38E};  // in the set-up

// The player set-up: who plays, for which side, how well.
void mnu_setup_screen(CpuState&, bool enters);
// Puts a slot in its place, with the side and the rating that its player had last.
void reset_slot(u32 slot);
// Who plays in each of them, as well as can be; player 1 chooses his own side.
void set_slots(const std::array<SetupSlotState, 4>& states);

// --- Its own data ----------------------------------------------------------------------------------
// [16] of four pieces with four corners each, from the cursor's place
inline constexpr Ptr<MenuPoint> cursor_corners{0x800C1EB8};
inline constexpr Ptr<MenuPoint> slot_places{0x800CD1C8};  // [4] where the four places of the set-up stand
