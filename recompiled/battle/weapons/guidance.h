// How shots find a target and turn toward it.
#pragma once
#include "battle/weapons/shot.h"

// Looks for a target and refers to it. Null: none.
Ptr<WorldObject> game_shot_pick_target(CpuState&, Ptr<Shot> shot);
// The best target of a list and of what was found before.
Ptr<WorldObject> game_shot_best_of_list(CpuState&, Ptr<Shot> shot, Ptr<WorldObject> first, Ptr<WorldObject> best,
                                        Ptr<Ram<u32>> score);
// Turns a homing shot toward its target, and looks for a new one.
void game_shot_homing(CpuState&, Ptr<Shot> shot);
