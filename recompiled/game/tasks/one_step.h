// Tasks that are done in a moment: say something, set a mood, take over a thought, show an icon.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

// Binds it to its entry and remembers the unit to copy from.
constexpr GameRoutine<void(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind, Ptr<Actor> source)> game_task_copy_ref_start{
    0x800D5B0C};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys the task that notes a time.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_destruct_c{0x800CF8CC};
// Notes the time of event 6, 7 or 8 for the scoring.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_stamp_owner_time{0x800CF91C};
// Destroys a TaskCopyReference.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_copy_ref_destruct{0x800D5ABC};
// Whether there is a unit to copy from.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_copy_ref_valid{0x800D5B48};
// Takes over a block, target, carrier or point from another unit's mind.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_copy_ref_act{0x800D5B5C};
// Destroys a TaskPlayAnimation.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_play_animation_destruct{0x800D6FB8};
// Switches the unit to the entry's decision record; no animation.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_play_animation{0x800D7008};
// Destroys a TaskUnitTableCall.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_unit_table_call_destruct{0x800D7168};
// The unit says what the entry names.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_unit_table_call{0x800D71B8};
// Destroys a TaskFinishNow.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_finish_now_destruct{0x800D7234};
// Does nothing and succeeds.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_finish_now{0x800D7284};
// Destroys a TaskCopyUnitWord.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_destruct_copy_unit_word{0x800D78D0};
// Makes the current decision record the unit's order.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_copy_unit_word_step{0x800D7920};
// Destroys a TaskClearOwnerWord.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_destruct_clear_owner_word{0x800D7978};
// Clears the unit's order.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_clear_owner_word_step{0x800D79C8};
// Destroys the task that sets the unit's mood.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_anim_play_destruct{0x800DEF2C};
// Sets the unit's mood.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_set_unit_mode{0x800DEF7C};
// Destroys a task that switches state bits.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_toggle_destruct{0x800E0538};
// Switches bits of the unit's state and finishes; gives the finish call's answer.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_toggle_run{0x800E0588};
// Whether the unit has a target.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_owner_has_target{0x800E05F4};
// Destroys a task that shows an icon.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_unit_effect_destruct{0x800E0608};
// Puts an icon over the unit and finishes; gives the finish call's answer.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_unit_effect_run{0x800E0658};

// --- Its own data ----------------------------------------------------------------------------------
// [18] what units say, by the entry's parameter. Length by the next address
inline constexpr Ptr<Ram<u16>> task_sounds{0x8010C208};
