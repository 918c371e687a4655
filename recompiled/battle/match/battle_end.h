// The end of a battle: who has won, what is shown and heard, and what the players keep of it.
#pragma once
#include "console/calls.h"

struct OutcomeRule;

// Brings far units onto a circle around the level's focus point.
void game_units_gather_at_end();
// Ends the battle: who has won, who has lost, what is shown.
void game_rule_end_battle(CpuState&, Ptr<OutcomeRule> rule);
// The time is up: points decide. False: none of the rule's teams has units.
bool game_rule_decide_by_points(CpuState&, Ptr<OutcomeRule> rule);

// --- Results ---------------------------------------------------------------------------------------
// Notes a mission's result in the player's record.
void game_mission_result_store(CpuState&, Ptr<OutcomeRule> rule);
