// Tasks for what only some units can do, and those that play a motion.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Binds it to its entry and sets its time.
void game_task_special_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
// Binds the task that plays a motion to its entry, with 90 frames.
void game_task_motion_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
