// Tasks that are done in a moment: say something, set a mood, take over a thought, show an icon.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

// Binds it to its entry and remembers the unit to copy from.
void game_task_copy_ref_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind, Ptr<Actor> source);
