// Turns a direction into what the driver of a carrier does.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"
#include "game/tasks/task.h"

// Drives to the last way point and stops there.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, bool must_stop)> game_task_carrier_brake_to_top{0x800D9984};
// Drives to an object and stops there.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, Ptr<WorldObject> object, bool must_stop)>
    game_task_carrier_brake_to_object{0x800D9A2C};
// Steers and brakes in time for the last way point.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> offset, bool must_stop)>
    game_task_carrier_brake{0x800D9AEC};
// Drives toward an object. Gives how far that lies ahead.
constexpr GameRoutine<s32(CpuState&, Ptr<NestedTask> task, Ptr<WorldObject> object)> game_task_carrier_steer_to_object{
    0x800D9D20};
// Drives toward the last way point. Gives how far that lies ahead.
constexpr GameRoutine<s32(CpuState&, Ptr<NestedTask> task)> game_task_carrier_steer_to_top{0x800D9D90};
// Steers along an offset, as the carrier's kind needs it. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<s32(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> offset)> game_task_carrier_steer{
    0x800D9E2C};
// Steers a carrier with wheels.
constexpr GameRoutine<void(Ptr<NestedTask> task, s32 side, s32 forward, Ptr<UnitInput> input, Ptr<MapObject> carrier)>
    game_task_carrier_turn_a{0x800DA098};
// Steers a carrier that turns on the spot, and stops the turn in time.
constexpr GameRoutine<void(Ptr<NestedTask>, s32 side, s32 forward, Ptr<UnitInput> input, Ptr<MapObject> carrier)>
    game_task_carrier_turn_b{0x800DA1B0};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> carrier_steer_cases{0x800C30A8};  // [11] by kind of map object - 1
