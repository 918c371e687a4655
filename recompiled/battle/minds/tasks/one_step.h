// Tasks that are done in a moment: say something, set a mood, take over a thought, show an icon.
#pragma once
#include "battle/minds/tasks/task.h"
#include "battle/units/unit.h"

// Binds it to its entry and remembers the unit to copy from.
void game_task_take_over_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind, Ptr<Actor> source);
