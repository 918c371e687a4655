// Tasks for what only some units can do, and those that play a motion.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Binds it to its entry and sets its time.
constexpr GameRoutine<void(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind)> game_task_coded_start{0x800D5CC8};
// Binds the task that plays a motion to its entry, with 90 frames.
constexpr GameRoutine<void(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind)> game_task_start_90{0x800DED40};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a TaskCodedAction.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_coded_destruct{0x800D5C78};
// Id 268: makes the sub-tasks that suit the unit's kind.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_coded_finish{0x800D5D50};
// Whether the action is possible; id 662 works on a portal here.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_coded_valid{0x800D5E44};
// Whether the action is done.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_coded_done{0x800D6034};
// Grabs, inflates or drops a partner, or flies a carrier.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_coded_act{0x800D61A8};
// Destroys the task that plays a motion.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_seat_ref_destruct{0x800DECF0};
// Plays the entry's motion with both halves of the body.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_anim_play_begin{0x800DED6C};
// Whether the unit carries no block.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_anim_play_test{0x800DEE50};
// Whether the motion is at its end or the unit moves.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_anim_play_done{0x800DEE7C};
