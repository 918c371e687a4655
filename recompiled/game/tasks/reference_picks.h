// Tasks that choose a crate, scenery or a carrier, or make the target what was chosen.
#pragma once
#include "game/tasks/task.h"

// --- Called by address alone -----------------------------------------------------------------------
// Destroys the task that chooses a crate with an effect.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pick_destination_destruct{0x800DE0EC};
// Whether crates fall on this level.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_crate_ref_test{0x800DE13C};
// Chooses the nearest crate with an effect.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_crate_ref_run{0x800DE168};
// Destroys the task that chooses scenery.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_crate_ref_destruct{0x800DE1DC};
// Whether there is a building to choose.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_ref_test{0x800DE22C};
// Chooses scenery or a base's building.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_object_ref_run{0x800DE340};
// Destroys the task that makes the target the chosen unit.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_object_ref_destruct{0x800DE4F0};
// Makes the target the chosen unit.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_run{0x800DE540};
// Whether the target is a unit.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_test{0x800DE590};
// Destroys the task that makes it the chosen crate.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_ref_copy_destruct{0x800DE604};
// Makes the target the chosen crate.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_crate_run{0x800DE654};
// Whether the target is a crate.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_crate_test{0x800DE6A4};
// Destroys the task that makes it the chosen block.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_ref_copy_block_destruct{0x800DE6F8};
// Makes the target the chosen block.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_block_run{0x800DE748};
// Whether the target is a block.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_block_test{0x800DE798};
// Destroys the task that makes it the chosen carrier.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_ref_copy_carrier_destruct{0x800DE7EC};
// Makes the target the chosen carrier.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_carrier_run{0x800DE83C};
// Whether the target is a map object.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_ref_copy_carrier_test{0x800DE88C};
// Destroys the task that chooses a carrier.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_object_pick_destruct{0x800DEAB4};
// Id 181: whether the target is a map object.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_seat_ref_test{0x800DEB04};
// Chooses the nearest free carrier of some kinds.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_seat_ref_run{0x800DEB7C};
