// Tasks that fly or drive after something.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"
#include "game/tasks/task.h"

// Makes a drive to a point.
constexpr GameRoutine<Ptr<NestedTask>(Ptr<NestedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                      Ptr<Point> point)>
    game_task_class_x_construct{0x800DAD70};
// Adds the way point; time by the distance.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point)>
    game_task_carrier_go_to_point_start{0x800DB048};
// Destroys a TaskCarrierPursue.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_destruct_carrier_pursue{0x800DB11C};
// Binds a pursuit to its entry; time by the distance.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_start_by_id_b{0x800DB26C};
// Reverses while it turns toward the object it goes to. True.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_turn_to_ref{0x800DB5F8};
// Steers toward an object. True.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, Ptr<WorldObject> object)> game_task_carrier_pursue_object{
    0x800DB6F4};
// Steers toward the last way point. True.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_pursue_top{0x800DB764};
// Flies toward a goal: height, turning circle and bank. True.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> offset, Ptr<ShortVector> goal)>
    game_task_carrier_pursue_steer{0x800DB804};
// The same for carriers of kinds 9 and 10.
constexpr GameRoutine<void(Ptr<NestedTask> task, Ptr<ShortVector> offset)> game_task_carrier_turret_track{0x800DBC28};
// Turns the carrier to these angles. True: the yaw is right.
constexpr GameRoutine<bool(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<UnitInput> input, s16 yaw, s16 pitch)>
    game_task_carrier_turret_aim{0x800DBD08};
// Makes a flight to a point.
constexpr GameRoutine<Ptr<NestedTask>(Ptr<NestedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                      Ptr<Point> point)>
    game_task_class_y_construct{0x800DBF3C};
// Adds the way point and binds the flight to its entry.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point)>
    game_task_carrier_pursue_point_start{0x800DC2E4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a TaskCarrierGoToPoint.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_destruct_carrier_go_to_point{
    0x800DAC14};
// Takes its way point back and ends the drive.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, bool is_done)> game_task_carrier_go_to_point_finish{
    0x800DB0C4};
// Whether the unit rides and has something to pursue.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_pursue_ready{0x800DB3A8};
// A frame of the pursuit.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_pursue_run{0x800DB44C};
// Whether the carrier has come near.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_pursue_done{0x800DB51C};
// A pursuit never gives up: true.
constexpr GameRoutine<bool(Ptr<NestedTask>)> game_task_method_one{0x800DB5F0};
// Destroys a TaskCarrierPursuePoint.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_destruct_carrier_pursue_point{
    0x800DBDE0};
// A frame of the flight.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_pursue_point_run{0x800DC33C};
// Takes its way point back and ends the flight.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, bool is_done)> game_task_carrier_pursue_point_finish{
    0x800DC35C};
