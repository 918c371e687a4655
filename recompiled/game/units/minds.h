// How a mind decides: by its kind's decision records, the best score starts a task.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

// What a unit in a certain state can do next
struct DecisionRecord {
    Ram<u16> id;                      // read by nobody
    Ram<u16> choice_count;            // length of the three lists
    Ram<Ptr<Ram<u16>>> tasks;         // number of the TaskEntry; 0 no choice
    Ram<Ptr<Ram<u16>>> nodes;         // scoring node that rates it
    Ram<Ptr<Ram<u16>>> next_records;  // of the same bank
};
static_assert(sizeof(DecisionRecord) == 16);

// The decision records of a kind of unit
struct DecisionBank {
    DecisionRecord records[1];  // as many as decision_counts says
};

// The same as the disc has them. The choices follow, then the records
struct DecisionBankFile {
    Ram<u16> record_count, unused;
    Ram<u32> choice_count;  // of all records together
};

struct DecisionChoiceData {
    Ram<u16> node;  // scoring node that rates it
    Ram<u16> unused;
    Ram<u16> task;  // number of the TaskEntry
    Ram<u16> unused2;
    Ram<u16> next_record;  // that follows it
    Ram<u16> unused3;
};
static_assert(sizeof(DecisionChoiceData) == 12);

struct DecisionRecordData {
    Ram<u16> id;  // copied
    Ram<u16> unused;
    Ram<u32> choice_count;  // choices that belong to it, in order
};
static_assert(sizeof(DecisionRecordData) == 8);

inline constexpr Ptr<VirtualSlot> unit_mind_vtable{0x800C21D8};           // [4]
inline constexpr Ptr<Ram<Ptr<DecisionBank>>> decision_banks{0x801174D4};  // [62] by kind
inline constexpr Ptr<Ram<u16>> decision_counts{0x801175CC};               // [62] records of each bank

// Makes a mind without unit and tasks.
constexpr GameRoutine<Ptr<UnitMind>(Ptr<UnitMind> mind)> game_control_construct{0x800CA574};
// Gives the mind its unit and the first decision record.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Actor> unit)> game_control_init{0x800CA5A0};
// The base part of that.
constexpr GameRoutine<Ptr<UnitMind>(Ptr<UnitMind> mind)> game_control_base_construct{0x800CAA4C};
// Destroys a mind with its tasks.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind, u32 flags)> game_control_destruct{0x800CAAC4};
// Gives the mind a unit, a root task and, unless null, a first task.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<Actor> unit, Ptr<Task> task)> game_control_bind{0x800CAB4C};
// Makes it forget everything; registers it if it is not.
constexpr GameRoutine<void(Ptr<UnitMind> mind)> game_control_clear{0x800CAC10};
// The planned task to work at. Null: none.
constexpr GameRoutine<Ptr<Task>(Ptr<UnitMind> mind)> game_control_next_task{0x800CACF4};
// Plans the next unplanned task, unless the tree is 16 deep. False: nothing to do.
constexpr GameRoutine<bool(CpuState&, Ptr<UnitMind> mind)> game_control_poll_task{0x800CAD18};
// Whether it has any task.
constexpr GameRoutine<bool(Ptr<UnitMind> mind)> game_control_has_task{0x800CAFC8};
// Adds a task below the root.
constexpr GameRoutine<Ptr<Task>(CpuState&, Ptr<UnitMind> mind, u16 entry)> game_control_push_task{0x800CAFDC};
// Adds a task about another unit. Null: its number is not 7.
constexpr GameRoutine<Ptr<Task>(CpuState&, Ptr<UnitMind> mind, u16 entry, Ptr<Actor> other)> game_control_push_task_arg{
    0x800CB034};
// The task to plan next. Null: none.
constexpr GameRoutine<Ptr<Task>(Ptr<UnitMind> mind)> game_control_active_task{0x800CB0A0};
// Destroys all tasks but the root, and forgets the way.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind)> game_control_drop_tasks{0x800CB0C4};
// The newest task below the root. Null: none.
constexpr GameRoutine<Ptr<Task>(Ptr<UnitMind> mind)> game_control_first_task{0x800CB104};
// Releases buttons and stick of a unit that the computer controls.
constexpr GameRoutine<void(Ptr<UnitMind> mind)> game_task_unit_pose_reset{0x800CB128};
// Makes the root ready for new tasks.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind, bool is_done)> game_control_root_signal{0x800CB3A0};

// --- Decisions -------------------------------------------------------------------------------------
// Forgets all banks of decision records at match start.
constexpr GameRoutine<void()> game_anim_banks_clear{0x800C5F50};
// Builds the bank of decision records of a kind of unit.
constexpr GameRoutine<void(Ptr<DecisionBankFile> file, u32 kind)> game_anim_bank_load{0x800C5FE4};
// A frame of a mind: decides, then works at the unit's task.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind)> game_control_update{0x800CA5F4};
// Starts the task of the best choice if it scores enough; gives that score.
constexpr GameRoutine<s32(CpuState&, Ptr<UnitMind> mind)> game_control_choose{0x800CA70C};
// Goes to a decision record; 0 ends an order.
constexpr GameRoutine<void(Ptr<UnitMind> mind, u32 record, s32 threshold)> game_anim_set{0x800CA880};
// Starts a task instead of all others; 0xffff does nothing.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind, u16 entry, s32 threshold)> game_control_start_task{
    0x800CA8E0};
// The same with a unit that the task is about.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind, u16 entry, Ptr<Actor> other, s32 threshold)>
    game_control_start_task_arg{0x800CA968};
// Drops all tasks.
constexpr GameRoutine<void(CpuState&, Ptr<UnitMind> mind, bool releases_input)> game_anim_set_pose{0x800CAA00};

// --- Called by address alone -----------------------------------------------------------------------
// Forgets an object that goes away.
constexpr GameRoutine<void(Ptr<UnitMind> mind, Ptr<RegisteredObject> object)> game_control_forget_object{0x800CAD84};
