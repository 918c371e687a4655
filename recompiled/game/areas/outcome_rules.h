// The rules that end a battle, in the order in which they are looked at.
#pragma once
#include "game/areas/area.h"

struct IndexPool;
struct LevelHeader;
struct ScriptRule;

// A way to win or lose a battle: when its conditions hold, its kind decides what happens
struct OutcomeRule {
    Ram<u16> slot;  // in rule_pool
    Ram<u16> unused;
    Ram<s32> kind;                           // 5 survivors win, 6 the listed lose, 17 has finished
    Ram<u16> condition_count;                // at most 10
    Ram<s16> team_count;                     // -1: all teams; then a place in teams is the number
    Ram<Ptr<AreaCondition>> conditions[10];  // all must hold
    Ram<u16> teams[4];                       // numbers
    Ram<u16> awards[4];                      // bits of the player's unlocked words, 0 to 63
    Ram<u16> award_count;                    // at most 4
    Ram<s8> message;                         // for the winners of kind 5, text 223 + it; -1 none
    Ram<s8> note;                            // that the ROT screen shows then; -1 none
    Ram<s8> other_message;                   // for the other kinds, text 223 + it; -1 none
    Ram<u8> needed_levels[7];                // that must be won before it gives awards
    Ram<u32> needed_level_count;             // at most 7
};
static_assert(sizeof(OutcomeRule) == 84);

inline constexpr Ptr<IndexPool> rule_pool{0x80117344};          // as many slots as the level has rules
inline constexpr Ptr<Ram<Ptr<OutcomeRule>>> rules{0x8011735C};  // first record
inline constexpr Ptr<Ram<u16>> rule_count{0x80117360};          // 0: nothing decides the battle
// outcome rules of the level that count. Not 0: the HUD shows the teams' numbers
inline constexpr Ptr<Ram<u16>> counted_rules{0x80117362};
inline constexpr Ptr<Ram<u32>> match_is_decided{0x80117364};  // set to the tutorial word at level start
inline constexpr Ptr<Ram<Ptr<AreaCondition>>> time_limit_condition{0x80117368};  // 0 none

// Takes a record for a rule; there is always room.
constexpr GameRoutine<Ptr<OutcomeRule>()> game_team_entry_alloc{0x800ED95C};
// Gives a rule's record back.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule)> game_team_entry_free{0x800ED9AC};
// The newest rule. Null: there is none.
constexpr GameRoutine<Ptr<OutcomeRule>()> game_team_entry_first{0x800ED9D4};
// The next rule; after the last the first again.
constexpr GameRoutine<Ptr<OutcomeRule>(Ptr<OutcomeRule> rule)> game_team_entry_next{0x800EDA10};
// Takes memory for the level's rules; nothing is decided yet.
constexpr GameRoutine<void(u16 count)> game_team_entries_level_load{0x800EDA7C};
// Sets up the pool of rules.
constexpr GameRoutine<void(u16 capacity)> game_team_entries_reset{0x800EDB3C};
// Makes an empty rule for all teams.
constexpr GameRoutine<Ptr<OutcomeRule>(Ptr<OutcomeRule> record)> game_team_entry_construct{0x800EE1D4};
// Flag 1 gives its record back; that is all.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule, u32 flags)> game_team_entry_destruct{0x800EE204};
// Fills a rule from the level's script.
constexpr GameRoutine<Ptr<OutcomeRule>(Ptr<OutcomeRule> rule, Ptr<ScriptRule> data)> game_team_entry_create{0x800EE22C};
// Makes the rule that players without units have lost.
constexpr GameRoutine<void(CpuState&)> game_team_entries_create_players{0x800EF374};
// Sets the time limit; without counted rules makes one for it.
constexpr GameRoutine<void(CpuState&, Ptr<LevelHeader> header, u16 counted_rules)> game_team_entries_create_level{
    0x800EF430};
// The rule is fulfilled and rests.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule)> game_team_entry_finish{0x800EF5B0};

// --- Frames ----------------------------------------------------------------------------------------
// A frame of all rules, until one decides the battle.
constexpr GameRoutine<void(CpuState&)> game_teams_update{0x800EDB74};
// A last look at the rules of kind 13 when the battle ends.
constexpr GameRoutine<void(CpuState&)> game_team_entries_final_step{0x800EDC50};
// Ends the time when a team has enough points; counts it down otherwise.
constexpr GameRoutine<void()> game_teams_score_limit_step{0x800EDCF8};
// Whether the time is up.
constexpr GameRoutine<bool()> game_team_time_limit_reached{0x800EDDFC};
// When all conditions of the rule hold, does what its kind says.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule)> game_team_entry_step{0x800EE51C};
// Fulfils a rule that makes team 0 win: a cheat.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule)> game_team_entry_force{0x800EEDB4};
// Starts the rule's timers anew: a cheat.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule)> game_team_entry_timers_clear{0x800EEF10};
// Whether no player has a unit left.
constexpr GameRoutine<bool()> game_team_players_out_of_units{0x800EFDEC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> rule_cases{0x800C40C4};  // [11] by rule kind - 5
