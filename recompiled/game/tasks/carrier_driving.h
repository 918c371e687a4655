// Tasks at the wheel: where to drive, the way there, boarding and leaving.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Binds a drive to its entry; time by the distance to the target.
void game_task_start_by_id(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
