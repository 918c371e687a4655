// Tasks that take blocks to a base and put them where they belong.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Destroys a TaskCodeAction.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_code_action_destruct{0x800D2540};
// Binds it to its entry and sets its time.
constexpr GameRoutine<void(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind)> game_task_code_action_start{0x800D2590};

// --- Called by address alone -----------------------------------------------------------------------
// Plans the way to the block or to the cell where it goes.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_plan{0x800D2624};
// Takes, puts down or throws a block, by the entry's id.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_act{0x800D2984};
// Whether the block is taken or put down.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_ready{0x800D2C5C};
// Whether the unit is stuck; counts for how long.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_progress{0x800D2E2C};
// Whether the work still makes sense: block and cell are there.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_valid{0x800D2F30};
// Gets a stuck unit free. False: it gives up.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_code_action_act_b{0x800D3094};
// Destroys the task that tells the team what to build.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_code_action_b_destruct{0x800D3224};
// Chooses what the team builds and makes the unit its builder.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_apply_order{0x800D3274};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> building_valid_cases{0x800C2960};  // [34] by entry id - 45
