// Tasks that fly or drive after something.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"
#include "game/tasks/task.h"

// Binds a pursuit to its entry; time by the distance.
void game_task_start_by_id_b(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
// Makes a drive to a point.
Ptr<NestedTask> game_task_class_x_construct(Ptr<NestedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                            Ptr<Point> point);
// Makes a flight to a point.
Ptr<NestedTask> game_task_class_y_construct(Ptr<NestedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                            Ptr<Point> point);

// --- Toward a goal ---------------------------------------------------------------------------------
// Steers toward an object. True.
bool game_task_carrier_pursue_object(CpuState&, Ptr<NestedTask> record, Ptr<WorldObject> object);
// Steers toward the last way point. True.
bool game_task_carrier_pursue_top(CpuState&, Ptr<NestedTask> record);
// Turns an aircraft to these angles; pitch 0 keeps its own. True: the yaw is right.
bool game_task_carrier_turret_aim(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<UnitInput> input, s16 yaw, s16 pitch);
