// Tasks that fly or drive after something.
#pragma once
#include "battle/map_objects/map_object.h"
#include "battle/minds/tasks/task.h"
#include "battle/units/unit.h"

// Numbers of their entries
enum PursueNumber : u16 {
    kPursueScenery = 55,
    kPursueInReverse = 181,  // turns back
    kPursueTarget = 182,
    kPursuePoint = 210,
    kPursueOther = 225
};

// Binds a pursuit to its entry; time by the distance.
void game_task_pursue_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
// Makes a drive to a point.
Ptr<NestedTask> game_task_drive_to_point_construct(Ptr<NestedTask> record, bool is_complete, u16 entry,
                                                   Ptr<UnitMind> mind, Ptr<Point> point);
// Makes a flight to a point.
Ptr<NestedTask> game_task_pursue_point_construct(Ptr<NestedTask> record, bool is_complete, u16 entry,
                                                 Ptr<UnitMind> mind, Ptr<Point> point);

// --- Toward a goal ---------------------------------------------------------------------------------
// Steers toward an object. True.
bool game_task_carrier_pursue_object(CpuState&, Ptr<NestedTask> record, Ptr<WorldObject> object);
// Steers toward the last way point. True.
bool game_task_carrier_pursue_way_point(CpuState&, Ptr<NestedTask> record);
// Turns an aircraft to these angles; pitch 0 keeps its own. True: the yaw is right.
bool game_task_aircraft_turn_to(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<UnitInput> input, s16 yaw, s16 pitch);
