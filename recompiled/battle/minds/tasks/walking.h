// Tasks that walk straight to a point or an object.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Binds a walk to its entry; number 220 lasts as long as that says.
void game_task_walk_start(Ptr<SharedTask> record, u16 entry, Ptr<UnitMind> mind);
// Makes a walk to a point.
Ptr<SharedTask> game_task_walk_to_point_construct(Ptr<SharedTask> record, bool is_complete, u16 entry,
                                                  Ptr<UnitMind> mind, Ptr<Point> point);
