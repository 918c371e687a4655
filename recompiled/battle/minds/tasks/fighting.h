// Tasks that face a target and attack it, in the way that suits it.
#pragma once
#include "battle/minds/tasks/task.h"
#include "battle/units/unit.h"

// How far the weapon reaches that the unit works or has; 272 without one.
u32 game_mind_weapon_reach(Ptr<UnitMind> mind);
// 1: the target is in reach, 0: it is not, -1: it is too close. The scale counts in 16ths; 0 is all of the reach.
s32 game_mind_target_in_reach(CpuState&, Ptr<UnitMind> mind, u32 scale);
// Whether there is a target. One that hides is forgotten.
bool target_can_be_seen(CpuState&, Ptr<UnitMind> mind);

// Binds a turn to its entry; number 226 gets 15 frames.
void game_task_turn_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
// Binds a fight to its entry, sets its time and how to attack.
void game_task_fight_start(CpuState&, Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
