// Tasks that aim and fire from a carrier, or drop bombs.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Binds an aiming to its entry, with 256 frames.
void game_task_carrier_aim_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
// Binds an attack to its entry and sets its time.
void game_task_carrier_attack_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
