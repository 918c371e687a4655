// Tasks at the wheel: where to drive, the way there, boarding and leaving.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Destroys a NestedTask: flag 2 its base parts, flag 1 frees it.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_destruct_vbase{0x800D7A10};
// Binds it to its entry; time by the distance to the target.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_start_by_id{0x800D7B54};
// Plans the way from the unit to a point.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> point)> game_task_carrier_go_to{
    0x800D90BC};

// --- Ways ------------------------------------------------------------------------------------------
// Makes the sub-tasks that drive around obstacles. False: there is no way.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> from, Ptr<ShortVector> to,
                           Ptr<UnitMind> mind)>
    game_task_carrier_route{0x800D90F4};
// Chooses on which side to pass an obstacle. False: on neither.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<ShortVector> reference, Ptr<Point> first, Ptr<Point> second,
                           Ptr<Point> out)>
    game_task_pick_point{0x800D9750};

// --- Called by address alone -----------------------------------------------------------------------
// Chooses where to drive and plans the way.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_plan{0x800D7C88};
// A frame at the wheel: drives, brakes, boards or leaves.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_act{0x800D82D8};
// Whether the carrier has arrived and stands, or the seat is taken.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_done{0x800D8698};
// Whether there is a carrier and a place to drive to.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_ready{0x800D8A38};
// Whether a slope or scenery stops the carrier; counts for how long.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_progress{0x800D8D8C};
// Backs out of there. False: it gives up.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_unstick{0x800D8F1C};
