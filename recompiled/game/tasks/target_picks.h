// Tasks that choose whom to attack, which block to take, and where to go.
#pragma once
#include "game/areas/area.h"
#include "game/tasks/task.h"
#include "game/units/mind.h"

// --- Destinations ----------------------------------------------------------------------------------
// Goes to the spot of level section 60 nearest to the base that nobody has.
constexpr GameRoutine<void(Ptr<Task>, Ptr<UnitMind> mind)> game_task_pick_spot_a{0x800DD7B0};
// The same with section 56.
constexpr GameRoutine<void(Ptr<Task>, Ptr<UnitMind> mind)> game_task_pick_spot_b{0x800DD924};
// The middle of the nearest goal area of another team.
constexpr GameRoutine<void(Ptr<Task>, Ptr<ShortVector> position, s32 spared_team, Ptr<ShortVector> out)>
    game_task_obj164_point{0x800DDA98};
// Goes to the nearest area of a kind; null: there is none.
constexpr GameRoutine<Ptr<Area>(Ptr<Task> task, Ptr<ShortVector> position, s32 kind, s32 spared_team, s32 wanted_team)>
    game_task_obj164_goal{0x800DDAE8};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys the task that chooses a block.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_order_destruct{0x800D340C};
// Choosing a block needs no plan: it can act at once. True.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_end_ok{0x800D345C};
// Choosing a block is never done before it acts: false.
constexpr GameRoutine<bool(Ptr<Task>)> game_task_never{0x800D3474};
// Chooses the block that the unit goes for.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_goal{0x800D347C};
// Whether there is a block to choose.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_goal_available{0x800D3640};
// Destroys the task of game_task_pick_target_run.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pick_unit_destruct{0x800DCEC4};
// Chooses another unit, by the entry's number.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_target_run{0x800DCF14};
// Number 84: whether the unit's team has a base.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_target_test{0x800DD1D0};
// Destroys the task of game_task_pick_target_b_run.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pick_target_destruct{0x800DD270};
// Chooses the target, by the entry's number.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_target_b_run{0x800DD2C0};
// Number 155: whether the target's team has a building.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_target_b_test{0x800DD6B0};
// Destroys the task that chooses a point to go to.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pick_target_b_destruct{0x800DD760};
// Whether the level has such a place.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_pick_destination_test{0x800DDB64};
// Chooses the point to go to, by the entry's id.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_destination_run{0x800DDD10};
// Destroys the task of game_task_object_pick_run.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pointed_pick_destruct{0x800DE8E0};
// Chooses what the unit aims at, the player points at or lies ahead.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_pick_run{0x800DE930};
