// Tasks for what only some units can do, and those that play a motion.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Binds it to its entry and sets its time.
void game_task_coded_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
// Binds the task that plays a motion to its entry, with 90 frames.
void game_task_start_90(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
