// Turns a direction into what the driver of a carrier does.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/minds/tasks/task.h"

// Steers along an offset, as the carrier's kind needs it. Gives how far that leads ahead, 4096 all the way. The disc's
// code has a table of its own for the kinds.
constexpr GameRoutine<s32(CpuState&, Ptr<NestedTask> record, Ptr<ShortVector> offset)> game_task_carrier_steer{
    0x800D9E2C};
// The same toward an object.
s32 game_task_carrier_steer_to_object(CpuState&, Ptr<NestedTask> record, Ptr<WorldObject> object);
// The same toward the last way point.
s32 game_task_carrier_steer_to_way_point(CpuState&, Ptr<NestedTask> record);
// Drives to the last way point and brakes in time.
void game_task_carrier_brake_at_way_point(CpuState&, Ptr<NestedTask> record, bool must_stop);
// Drives to an object and brakes in time.
void game_task_carrier_brake_at_object(CpuState&, Ptr<NestedTask> record, Ptr<WorldObject> object, bool must_stop);
