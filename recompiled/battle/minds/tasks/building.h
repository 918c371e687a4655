// Tasks that take blocks to a base and put them where they belong.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

constexpr u16 kDropsLoad = 612;  // an entry, for who needs free hands

// Binds it to its entry and sets its time.
void game_task_building_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
