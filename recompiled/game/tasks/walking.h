// Tasks that walk straight to a point or an object.
#pragma once
#include "game/tasks/task.h"
#include "game/units/mind.h"

inline constexpr Ptr<Ram<u32>> too_close_to_target{0x8010C204};  // shared by the number 41 walks of all units

// Destroys a TaskGoBase: flag 2 its Task, flag 1 frees it.
constexpr GameRoutine<void(CpuState&, Ptr<SharedTask> task, u32 flags)> game_task_go_base_destruct{0x800D3C80};
// Whether the unit stands on the block that it goes for.
constexpr GameRoutine<bool(Ptr<SharedTask> task)> game_task_on_ref_object{0x800D3D8C};
// Turns the stick by the unit's heading and holds the aim button.
constexpr GameRoutine<void(Ptr<SharedTask> task)> game_task_stick_to_unit_frame{0x800D3DFC};
// Walks toward an object.
constexpr GameRoutine<void(Ptr<SharedTask> task, Ptr<WorldObject> object)> game_task_drive_to_object{0x800D3E98};
// Walks toward the last way point.
constexpr GameRoutine<void(Ptr<SharedTask> task)> game_task_drive_to_stack_top{0x800D3F00};
// Binds a walk to its entry; number 220 lasts as long as that says.
constexpr GameRoutine<void(Ptr<SharedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_go_start{0x800D3F8C};
// Pushes the stick along an offset and jumps where the ground asks for it.
constexpr GameRoutine<void(Ptr<SharedTask> task, Ptr<ShortVector> offset)> game_task_drive_toward{0x800D4D8C};
// Whether something, or the map's edge, blocks the first eighth of a way.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, Ptr<ShortVector> offset)> game_task_way_blocked{0x800D5040};
// Makes a walk to a point.
constexpr GameRoutine<Ptr<SharedTask>(Ptr<SharedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                      Ptr<Point> point)>
    game_task_go_construct{0x800D5280};
// Adds the way point; time to get there by the unit's speed.
constexpr GameRoutine<void(Ptr<SharedTask> task, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point)>
    game_task_go_start_point{0x800D5498};

// --- Called by address alone -----------------------------------------------------------------------
// A riding unit does entry 214 first; on foot the walk begins.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_go_board_check{0x800D3FFC};
// A frame of the walk, by the entry's number.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_go_drive{0x800D405C};
// Whether the unit has arrived, by the entry's number.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_go_done{0x800D4574};
// Whether the unit hardly moves; counts for how long.
constexpr GameRoutine<bool(Ptr<SharedTask> task)> game_task_stuck_check{0x800D4A30};
// Whether there still is a place to walk to.
constexpr GameRoutine<bool(Ptr<SharedTask> task)> game_task_go_valid{0x800D4B28};
// Destroys a SharedTask.
constexpr GameRoutine<void(CpuState&, Ptr<SharedTask> task, u32 flags)> game_task_go_destruct{0x800D5154};
// Takes its way point back and ends the walk.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, bool is_done)> game_task_go_pop_step{0x800D5450};
