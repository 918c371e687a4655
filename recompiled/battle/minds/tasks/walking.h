// Tasks that walk straight to a point or an object.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Numbers of their entries
enum WalkNumber : u16 {
    kWalkToTarget = 41,
    kWalkByJump = 49,
    kWalkToDropZone = 50,
    kWalkToBlock = 51,
    kWalkToGoalPoint = 53,  // as long as nobody else of the team goes there
    kWalkAStep = 71,
    kWalkToOther = 72,
    kWalkBesideTarget = 199,
    kWalkIntoReach = 200,  // the way point is a direction
    kWalkNearPoint = 201,
    kWalkTowardPoint = 202,  // as near as will do
    kWalkOntoPoint = 203,
    kWalkToPoint = 204,
    kWalkOn = 205,
    kWalkToCarrier = 216,
    kWander = 220
};

// Binds a walk to its entry; kWander lasts as long as that says.
void game_task_walk_start(Ptr<SharedTask> record, u16 entry, Ptr<UnitMind> mind);
// Makes a walk to a point.
Ptr<SharedTask> game_task_walk_to_point_construct(Ptr<SharedTask> record, bool is_complete, u16 entry,
                                                  Ptr<UnitMind> mind, Ptr<Point> point);
// Whether the unit touches what lies at the point: a walk there is over.
bool touches_thing_at(Ptr<Actor> unit, Ptr<ShortVector> point);
