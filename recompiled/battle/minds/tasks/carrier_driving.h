// Tasks at the wheel: where to drive, the way there, boarding and leaving.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Binds a drive to its entry; time by the distance to the target.
void game_task_drive_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
