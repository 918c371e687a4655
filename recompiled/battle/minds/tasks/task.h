// What a unit of the computer does: a tree of tasks, made by the level's table.
#pragma once
#include "battle/objects/pools.h"

struct TaskEntry;
struct UnitMind;

enum TaskStatus : u32 {
    kTaskIsUnplanned = 0x1,  // sub-tasks still to be made
    kTaskIsFinished = 0x2,   // the next sibling takes over
    kTaskIsLeaf = 0x4,       // its entry has no children
};
// What a unit does: a node of its mind's tree of tasks
struct Task : TreeNode {
    Ram<u16> entry_number;
    Ram<u16> slot;              // in task_pool
    Ram<Ptr<TaskEntry>> entry;  // what it does; 0 none
    Ram<u32> status;            // TaskStatus: 1, or 5 for a leaf, when it is new
    Ram<s16> time_left;         // frames; below 0 it fails; 6 when new
    Ram<u16> unused;
    Ram<Ptr<UnitMind>> mind;  // of the unit that does it
};
static_assert(offsetof(Task, entry_number) == 20 && sizeof(Task) == 40);

// A task of a class with a virtual base: a pointer, then the task
struct SharedTask {
    Ram<Ptr<Task>> task;  // its own, which follows: all handlers work on that
    Task own_task;        // missing in the one inside a NestedTask
};
static_assert(sizeof(SharedTask) == 44);

// What a unit does in a carrier: a task of a class with two virtual bases, one in the other
struct NestedTask {
    Ram<Ptr<SharedTask>> middle;  // middle->task is the task; SharedTask's handlers get this
    Task own_task;
    Ram<Ptr<Task>> task;  // first word of a SharedTask whose rest is missing
};
static_assert(sizeof(NestedTask) == 48);

// What a task does and which sub-tasks it has
struct TaskEntry {
    Ram<u16> id;           // what it does, for most classes: a TravelId, BuildingId, ...
    Ram<u16> number;       // chooses the class, and for the others what they do: a WalkNumber, DriveNumber, ...
    Ram<u16> child_count;  // 0: a leaf
    Ram<u16> unused;
    Ram<u32> parameter;           // for the class: milliseconds, order, flags, decision record, sound, mood, motion
    Ram<Ptr<Ram<u16>>> children;  // entry numbers; 0 none
    Ram<u32> second_parameter;    // 2000: not replaced when it has finished
};
static_assert(sizeof(TaskEntry) == 20);

inline constexpr Ptr<IndexPool> task_pool{0x8010C1E8};               // 960 slots; destructors give the slot back
inline constexpr Ptr<Ram<Ptr<TaskEntry>>> task_entries{0x80117648};  // first entry of the level
inline constexpr Ptr<Ram<u32>> task_entry_count{0x8011764C};         // of the level
// slot of the task being made or destroyed; interpreted code reads it
inline constexpr Ptr<Ram<u16>> task_slot{0x80117650};
inline constexpr Ptr<Ram<u32>> task_size{0x80117654};      // 48: bytes of an element
inline constexpr Ptr<Ram<u32>> task_elements{0x80117658};  // address of the 960 elements

constexpr GameMethod<void(CpuState&, Ptr<Task> task, u32 flags)> task_destroy{1};
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_act{2};   // a frame of it
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_plan{3};  // makes its sub-tasks
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_is_done{4};
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_is_valid{5};  // it still makes sense
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_is_stuck{6};
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_get_free{7};  // false: it gives up
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_prepare{8};
constexpr GameMethod<bool(CpuState&, Ptr<Task> task)> task_work{9};  // false: it failed, and all tasks go
constexpr GameMethod<bool(CpuState&, Ptr<Task> task, bool is_done)> task_end{10};
