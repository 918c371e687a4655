// The three players of the story: chosen, named, erased.
#pragma once
#include "console/calls.h"

inline constexpr Ptr<Ram<s16>> record_row{0x800CD520};         // chosen line of the players' list
inline constexpr Ptr<Ram<s16>> record_action{0x800CD522};      // 0 play, 1 rename, 2 erase
inline constexpr Ptr<Ram<s16>> record_step{0x800CD524};        // 0 chooses a player, 1 what to do
inline constexpr Text edited_name{0x800CD530};                 // name that is being entered
inline constexpr Ptr<Ram<u16>> mission_countdown{0x800CD544};  // frames until the one-player game starts
inline constexpr Ptr<Ram<s16>> name_repeat{0x800CD560};        // [4] frames that a player has held a button

// Whose record counts from now on.
void choose_player(u32 player);
// The screen where a player is chosen, renamed or erased.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_players_screen{0x800C3EAC};
// The screen where a player's name is entered.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_name_entry_screen{0x800C4688};
// Ten frames, then the one-player game starts.
constexpr GameRoutine<void(CpuState&, bool enters)> mnu_game_countdown_screen{0x800C4DC0};
// Prepares a battle on level 32.
void mnu_training_battle_start(CpuState&, bool enters);
// A frame of editing a name of up to 8 letters.
void mnu_name_entry(Text name, u32 player);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text name_characters{0x800CD350};  // in this order
