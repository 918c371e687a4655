// Makes tasks by their number and takes them through their lives: planned, worked at, ended.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

struct TaskEntryData {
    Ram<u32> id;                // low half
    Ram<u32> number;            // low half
    Ram<u32> child_count;       // whole word counts
    Ram<u32> parameter;         // copied
    Ram<u32> unread;            // read by nobody
    Ram<u32> second_parameter;  // copied
};
static_assert(sizeof(TaskEntryData) == 24);

// The tasks of a level on the disc. The entries follow
struct TaskTableFile {
    Ram<u32> entry_count;  // of the entries
    Ram<u32> child_count;  // of all entries together
    Ram<u32> children[1];  // entry numbers, low half; really `child_count`
};

// Builds the level's table of tasks.
void game_task_table_load(CpuState&, Ptr<TaskTableFile> file);
// Makes all tasks free at match start.
bool game_task_pool_reset();
// Takes the memory for 960 tasks.
bool game_task_pool_init();
// Takes an element for a task. Null: all 960 are in use.
Ptr<Task> game_task_new(u32);
// Tells a task what to do and for whom.
void game_task_bind_entry(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
// Makes a task without work.
Ptr<Task> game_task_base_construct(Ptr<Task> task);
// Destroys a task; flag 1 gives its element back.
void game_task_base_destruct(CpuState&, Ptr<Task> task, u32 flags);
// Destroys a task of the class with this vtable: most classes have nothing else to do.
template <Ptr<VirtualSlot> vtable>
void task_destruct(CpuState& cpu, Ptr<Task> task, u32 flags) {
    task->vtable = vtable;
    game_task_base_destruct(cpu, task, flags);
}
// Makes a task and tells it what to do.
Ptr<Task> game_task_base_construct_bound(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind);
// Ends a task: the next sibling follows, or the parent ends too.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task, bool is_done)> game_task_tree_step{0x800CEDF8};

// --- By number -------------------------------------------------------------------------------------
// Makes a sub-task about another unit. Null: its number is not 7.
constexpr GameRoutine<Ptr<Task>(CpuState&, Ptr<Task> parent, u16 entry, Ptr<Actor> other)> game_task_create_number_7{
    0x800CCAD8};
// Makes a sub-task that leads to a place. Null: its number leads nowhere.
constexpr GameRoutine<Ptr<Task>(CpuState&, Ptr<Task> parent, u16 entry, Ptr<Point> place, bool is_on_path)>
    game_task_create_b{0x800CCBBC};
// Makes a sub-task of the class that its number stands for.
constexpr GameRoutine<Ptr<Task>(CpuState&, Ptr<Task> parent, u16 entry)> game_task_create{0x800CCE04};

// --- In the tree -----------------------------------------------------------------------------------
// Makes a task's sub-tasks in the order of its entry.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_expand_children{0x800CDFD4};
// The first unplanned task without sub-tasks. Null: none.
constexpr GameRoutine<Ptr<Task>(Ptr<Task> first)> game_task_find_active_leaf{0x800CE214};
// The first planned and unfinished task. Null: none, or others must be planned first.
constexpr GameRoutine<Ptr<Task>(Ptr<Task> first)> game_task_find_next_idle{0x800CE29C};

// --- Called by address alone -----------------------------------------------------------------------
// Plans a task: makes its sub-tasks, or gets a leaf ready.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_run_step{0x800CDD88};
// A frame's work at a task. False: it failed, and all tasks go.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_run_countdown{0x800CDE74};
// Destroys the root of a unit's tasks.
constexpr GameRoutine<void(CpuState&, Ptr<Task> task, u32 flags)> game_task_destruct_d{0x800CF9CC};
// The root has nothing to do: false.
constexpr GameRoutine<bool(Ptr<Task>)> game_task_method_zero{0x800CFA1C};
// The root never ends: it can be planned again. False.
constexpr GameRoutine<bool(Ptr<Task> task)> game_task_set_status_bit0{0x800CFA24};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Text task_section_name{0x800C2248};  // a section that begins with this text prints a message
inline constexpr Text task_section_message{0x800C2250};
inline constexpr Ptr<Ram<u32>> task_class_cases{0x800C2298};  // [245] by task number - 2
