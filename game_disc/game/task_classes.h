// How the vtables of task classes are laid: most methods are those of every task.
#pragma once
#include "game_disc/data.h"

struct TaskMethods {
    u32 destroy;
    u32 act = 0x800CCAD0;
    u32 plan = 0x800CCAB8;
    u32 is_done = 0x800CCAB0;
    u32 is_valid = 0x800CCAA8;
    u32 is_stuck = 0x800CCAA0;
    u32 get_free = 0x800CE050;
    u32 end = 0x800CEDF8;
};

// The same for tasks that lie behind a pointer: the class's own methods get that.
void disc_shared_task_class(Ptr<VirtualSlot> vtable, const TaskMethods&);
