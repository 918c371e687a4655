// Tasks that give orders to other members of the team.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

// Destroys a TaskMemberBase.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_member_base_destruct{0x800D72C0};
// Another member of the team that has neither a player nor an order.
constexpr GameRoutine<Ptr<Actor>(Ptr<Task>, Ptr<Actor> unit)> game_task_other_member{0x800D7310};
// Gives an order to the chosen unit and to all who ride with it.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 order, u32 threshold)> game_task_carrier_call{0x800D74B8};
// Gives an order to all other members; a player's gets a marker.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 order, u32 threshold)> game_task_team_call{0x800D775C};
// Gives an order to all other members, without a marker.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 order, u32 threshold)> game_task_signal_group{0x800DC6D4};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a TaskPickMember.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_pick_member_destruct{0x800D7394};
// Chooses such a member, or does entry 145 when all are busy.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_pick_member{0x800D73E4};
// Destroys a TaskCarrierCall.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_carrier_call_destruct{0x800D7468};
// Gives them the entry's order.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_carrier_call_step{0x800D766C};
// Destroys a TaskTeamCall.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_member_k_destruct{0x800D76BC};
// Gives the team the entry's order.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_team_call_step{0x800D770C};
// Destroys the task that sends an order to the chosen unit.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_unit_flags_b_destruct{0x800DC54C};
// Whether a unit is chosen.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_signal_target_test{0x800DC59C};
// Lets the chosen unit take over a thing from this unit's mind.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_target_run{0x800DC5B0};
// Destroys the task of order 157.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_target_destruct{0x800DC7A4};
// Lets all members take over the unit's block (order 157).
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_group_run{0x800DC7F4};
// Destroys the task of order 159.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_159_destruct{0x800DC83C};
// Lets all members take over the unit's target (order 159).
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_159_run{0x800DC88C};
// Destroys the task of order 161.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_161_destruct{0x800DC8D4};
// Lets all members take over the unit's crate (order 161).
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_161_run{0x800DC924};
// Destroys the task of order 178.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_178_destruct{0x800DC96C};
// Lets all members take over the unit's carrier (order 178).
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_178_run{0x800DC9BC};
// Destroys the task of order 163.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_163_destruct{0x800DCA04};
// Gives all members order 163.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_163_run{0x800DCA54};
// Destroys the task of order 567.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_signal_567_destruct{0x800DCA9C};
// Lets all members take over the unit's scenery (order 567).
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_signal_567_run{0x800DCAEC};
