// Tasks that take blocks to a base and put them where they belong.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Binds it to its entry and sets its time.
void game_task_building_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
