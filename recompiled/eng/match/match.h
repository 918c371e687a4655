// The match as a whole: its start, its frames, its end, its clock, and the order in which all modules take their turn.
#pragma once
#include "eng/match/player.h"

// How long the battle has run; it stands still in a pause
struct MatchClock {
    Ram<u32> frames;        // 30 a second
    Ram<u32> milliseconds;  // 33 a frame
};
static_assert(sizeof(MatchClock) == 8);

enum MatchOutcomeFlag : u16 {
    kMatchWinners = 0x3F,         // of these teams, signed
    kMatchPlayerLost = 0x40,      // a player's team has lost
    kMatchPlayerWon = 0x80,       // a lone player has won
    kMatchCollected = 0xF00,      // shown by labels of kind 3 without an area
    kMatchIsSilent = 0x2000,      // the one that readers test; no sound effects
    kMatchIsOver = 0x3000,        // time is up; set together
    kMatchLessonIsOver = 0x4000,  // ends a tutorial battle
};
// Who has won, and that the time is up
struct MatchOutcome {
    Ram<s16> teams[4];       // that have won; -1 none
    Ram<u16> flags;          // MatchOutcomeFlag: the game reads and writes a word and keeps its upper half
    Ram<s16> more_teams[4];  // set to -1 and read by nobody
    Ram<u16> frames_over;    // since the time ran out
};
static_assert(sizeof(MatchOutcome) == 20);

inline constexpr Ptr<Ram<u32>> result_music_start{0x800BB3E0};  // screen->all_blanks when the result music began
inline constexpr Ptr<Ram<u8>> level_music{0x800BC314};          // channel of the level's music
inline constexpr Ptr<Ram<u32>> looks_around{0x800BDF6C};  // not 0: a player looks around and the battle stands still
inline constexpr Ptr<Ram<u32>> drawn_frames{0x800BDF70};  // frames shown in the battle, also while it stands still
inline constexpr Ptr<MatchOutcome> match_outcome{0x800BDF74};
inline constexpr Ptr<Ram<u32>> paused_by_button{0x800BDF88};  // 0: the pad was lost, or the tutorial holds the battle
inline constexpr Ptr<Ram<u32>> match_state{0x800BDF8C};       // 1 runs, 2 held, 3 ends
inline constexpr Ptr<MatchClock> match_clock{0x800BDF98};     // stands still in a pause
// who has the pause menu; 0 nobody. Online play writes it
inline constexpr Ptr<Ram<Ptr<TeamInfo>>> pause_owner{0x800BDFA0};
inline constexpr Ptr<Ram<u32>> has_result_music{0x800BDFB4};  // 1 once it began
inline constexpr Ptr<Ram<u32>> state_frames{0x800BDFB8};      // in this match_state

constexpr GameRoutine<void()> eng_match_noop{0x800A4574};                                  // Nothing.
constexpr GameRoutine<void(Ptr<MatchClock> clock, u32 frames)> eng_clock_set{0x800A4DE4};  // Sets the clock.

// --- All modules -----------------------------------------------------------------------------------
// First step of every module at a match's start: its pools.
constexpr GameRoutine<void(CpuState&)> eng_modules_reset{0x800A43C4};
// Second step of every module, once the map is there.
constexpr GameRoutine<void(CpuState&)> eng_modules_init{0x800A44C0};
// A frame of every module; while a player looks around, only of units and effects.
constexpr GameRoutine<void(CpuState&)> eng_modules_update{0x800A457C};

// --- Called by address alone -----------------------------------------------------------------------
// Match state 0: loads and sets up everything. Always 0.
constexpr GameRoutine<u32(CpuState&)> eng_match_start{0x800A1FD4};
// Match state 3: clears up. Gives where the game goes next: 3, 5 or 7.
constexpr GameRoutine<u32(CpuState&)> eng_match_end{0x800A29F4};
// Match state 1: a frame of the battle. Always 0.
constexpr GameRoutine<u32(CpuState&)> eng_game_mode_frame{0x800A2B98};
// Match state 2: a frame of the pause. Always 0.
constexpr GameRoutine<u32(CpuState&)> eng_held_frame{0x800A32C8};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text special_music_file{0x80051AAC};  // music of levels 4, 14, 30 and 32
inline constexpr Text music_file{0x80051ABC};
inline constexpr Text other_music_file{0x80051ACC};  // for game_options->other_music
// [27] by level - 4: whether the map's objects are set up
inline constexpr Ptr<Ram<u32>> level_map_object_cases{0x80051AFC};
inline constexpr Text won_music_2{0x80051B68};          // beginning of a file name: team 0 has won, channels from 16 on
inline constexpr Text won_music_1{0x80051B70};          // the same, channels below 16
inline constexpr Text lost_music_2{0x80051B78};         // team 0 has not won, channels from 16 on
inline constexpr Text lost_music_1{0x80051B80};         // the same, channels below 16
inline constexpr Text team_music_2{0x80051B88};         // by the winner's side, channels from 16 on
inline constexpr Text team_music_1{0x80051B90};         // the same, channels below 16
inline constexpr Text result_music_format{0x80051B98};  // two strings
inline constexpr Text result_music_suffix_1{0x80051BA0};        // language 0
inline constexpr Text result_music_suffix_2{0x80051BA8};        // language 1
inline constexpr Text result_music_suffix_3{0x80051BB4};        // language 2
inline constexpr Ptr<Ram<u32>> result_music_cases{0x80051BC4};  // [43] by the unit's kind: which channel
inline constexpr Ptr<Ram<u32>> match_states{0x800BB3B8};        // [4]
inline constexpr Ptr<Ram<u32>> map_object_cases{0x800C4110};    // [12] by map object kind - 1
