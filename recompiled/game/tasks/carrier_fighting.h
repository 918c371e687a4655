// Tasks that aim and fire from a carrier, or drop bombs.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Binds an aiming to its entry, with 256 frames.
void game_task_start_256(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
// Binds an attack to its entry and sets its time.
void game_task_start_by_anim(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
