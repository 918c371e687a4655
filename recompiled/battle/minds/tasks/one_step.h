// Tasks that are done in a moment: say something, set a mood, take over a thought, show an icon.
#pragma once
#include "battle/minds/tasks/task.h"
#include "battle/units/unit.h"

// Entries that a member of the team starts when another one shares a thought with it
enum TakeOverId : u16 {
    kTakesOverBlock = 157,
    kTakesOverTarget = 159,
    kTakesOverCrate = 161,
    kTakesOverNothing = 163,  // but knows who it was
    kTakesOverCarrier = 178,
    kTakesOverScenery = 567,
    kTakesOverGoalPoint = 616
};

// Binds it to its entry and remembers the unit to copy from.
void game_task_take_over_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind, Ptr<Actor> source);
