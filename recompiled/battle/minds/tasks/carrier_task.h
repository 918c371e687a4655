// Who works at a task in a carrier, and with what.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/units/unit.h"

struct Ride {
    const Ptr<Task> task;
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<MapObject> carrier = unit->carrier;  // null: the unit rides in none
    const Ptr<MapObjectType> type = carrier ? carrier->type.get() : Ptr<MapObjectType>{};
    const Ptr<UnitInput> input = FIELD(unit, input);

    explicit Ride(Ptr<NestedTask> record) : task(record->middle->task) {}
    void release_throttle() const { input->buttons &= ~kButtonDrive; }
    void press_throttle() const { input->buttons |= kButtonDrive; }
    void reverse() const { input->pad_y = -kFullStick; }
    void steer(bool to_right) const { input->pad_x = to_right ? kFullStick : s16(-kFullStick); }
};

// Destroys a task of a class with this vtable: flag 2 destroys the task, flag 1 gives its element back.
template <Ptr<VirtualSlot> vtable>
void nested_task_destruct(CpuState& cpu, Ptr<NestedTask> record, u32 flags) {
    shared_task_destruct<vtable>(cpu, record->middle, flags);
}
