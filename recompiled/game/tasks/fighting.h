// Tasks that face a target and attack it, in the way that suits it.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

// Binds it to its entry, sets its time and how to attack.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u16 entry, Ptr<UnitMind> mind)> game_task_object_goal_start{
    0x800D6364};
// Whether the unit can hit an object from where it stands.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task, Ptr<WorldObject> object)> game_task_goal_reached{0x800D6DE0};

// --- How to attack ---------------------------------------------------------------------------------
// How far the weapon reaches that the unit works or has; 272 without one.
constexpr GameRoutine<u32(Ptr<UnitMind> mind)> game_control_reach{0x800CB194};
// Chooses how to attack the target, by what that is.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind)> game_control_pick_mode{0x800CB710};
// Presses the buttons for that: fires, weaves or jumps.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind)> game_control_drive_inputs{0x800CB864};
// Where the unit's reach is measured from. Null: it touches the target.
constexpr GameRoutine<Ptr<ShortVector>(Ptr<UnitMind>, Ptr<Actor> unit, Ptr<WorldObject> target)> game_control_aim_point{
    0x800CBA28};
// 1: the target is in reach, 0: it is not, -1: it is too close.
constexpr GameRoutine<s32(CpuState&, Ptr<UnitMind> mind, u32 scale)> game_task_ref_distance{0x800CBA88};

// --- Facing the target -----------------------------------------------------------------------------
// Binds it to its entry; number 226 gets 15 frames.
constexpr GameRoutine<void(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind)> game_task_approach_start{0x800D55F4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a TaskApproach.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_lone_destruct{0x800D55A4};
// Turns toward or away from a unit, the target or a base cell.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_approach_act{0x800D5634};
// Whether the unit looks the right way.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_approach_done{0x800D57F4};
// Whether there is something to turn to.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_approach_valid{0x800D594C};
// Number 226 counts its frames as if stuck.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_approach_stuck{0x800D59F0};
// Number 226: steps back while it keeps aiming.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_approach_unstick{0x800D5A50};
// Destroys a TaskObjectGoal.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_object_goal_destruct{0x800D6314};
// Chooses, faces or attacks the target, by the entry's number.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_goal_act{0x800D643C};
// Whether the target is reached, or beaten.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_goal_done{0x800D6850};
// Whether there is a target that the unit can fight.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_goal_valid{0x800D69E4};
// Whether unit and target stand in each other; counts for how long.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_goal_stuck{0x800D6C84};
// Steps or jumps away from the target.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_goal_unstick{0x800D6D20};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> attack_mode_cases{0x800C2198};  // [16] by attack_mode - 1
