// Tasks that take blocks to a base and put them where they belong.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Binds it to its entry and sets its time.
void game_task_code_action_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
