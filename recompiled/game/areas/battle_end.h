// The end of a battle: who has won, what is shown and heard, and what the players keep of it.
#pragma once
#include "console/calls.h"

struct OutcomeRule;
struct PlayerRecord;

// Brings far units onto a circle around the level's focus point.
constexpr GameRoutine<void()> game_units_gather_at_end{0x800EDE38};
// Ends the battle: who has won, who has lost, what is shown.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule)> game_team_battle_end{0x800EE6E0};
// Notes and shows the winners.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule, Ptr<Ram<u32>> teams, u32 count)> game_team_winners_declare{
    0x800EEA7C};
// Shows a player that he has lost.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule, u32 team)> game_team_loser_declare{0x800EEC84};
// Starts the music, by whether one of these teams is a player's.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule>, u32 teams)> game_team_end_music{0x800EEF9C};
// Of these teams, players without units look at the winner or the focus point.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule>, u32 teams)> game_team_views_follow_winner{0x800EF060};
// The time is up: points decide, unless no listed team has units.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule)> game_team_time_up{0x800EF96C};

// --- Results ---------------------------------------------------------------------------------------
// Notes a mission's result in the player's record.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule> rule)> game_team_results_record{0x800EF5BC};
// Gives the player what the rule unlocks, and its texts to the ROT screen.
constexpr GameRoutine<void(Ptr<OutcomeRule> rule, Ptr<PlayerRecord> player)> game_team_entry_awards{0x800EF7B4};
// Notes statistics and time of the battle.
constexpr GameRoutine<void(CpuState&, Ptr<OutcomeRule>)> game_team_level_stats_store{0x800EFBFC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text end_music_name{0x800C40F0};  // name of an XA file
