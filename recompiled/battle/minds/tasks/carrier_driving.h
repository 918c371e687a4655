// Tasks at the wheel: where to drive, the way there, boarding and leaving.
#pragma once
#include "battle/minds/mind.h"
#include "battle/minds/tasks/task.h"

// Numbers of their entries
enum DriveNumber : u16 {
    kDriveToDropZone = 43,
    kDriveToTargetsDropZone = 44,  // near the building of its team
    kDriveToBlock = 48,
    kDriveToGoalPoint = 52,
    kDriveAlongRoute = 54,
    kBoardCarrier = 109,
    kChooseNearCarrier = 110,
    kBoardAsOperator = 111,
    kLeaveCarrier = 112,
    kDriveHome = 113,
    kDriveToTarget = 114,
    kBrakeAtTarget = 115,
    kDriveOutOfBase = 116,
    kDriveNowhere = 117,
    kDriveToScenery = 157,
    kDriveToPoint = 206,
    kDriveStraightToPoint = 207,
    kFlyToPoint = 208,
    kStopAtPoint = 209,
    kStopCarrier = 222,
    kDriveToOther = 223,
    kStayWithOther = 224
};

// Binds a drive to its entry; time by the distance to the target.
void game_task_drive_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind);
