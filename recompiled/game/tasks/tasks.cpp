#include "game/tasks/tasks.h"

#include "game/tasks/classes.h"
#include "host/log.h"
#include "main/constructors.h"
#include "main/memory.h"
#include "main/print.h"
#include "main/text.h"
#include "sys/heap.h"

#include <algorithm>

// --- The level's table -----------------------------------------------------------------------------

void game_task_table_load(CpuState& cpu, Ptr<TaskTableFile> file) {
    if (sdk_strcmp({file.address}, task_section_name) == 0) sdk_printf(cpu, task_section_message);
    const u32 count = file->entry_count, most_children = file->child_count;
    *task_entry_count = count;
    const Ptr<TaskEntry> entries{sys_heap_alloc(count * sizeof(TaskEntry), kHeapBottom, {})};
    *task_entries = entries;
    Ptr<Ram<u16>> child{sys_heap_alloc(most_children * sizeof(u16), kHeapBottom, {})};
    if ((count && !entries) || (most_children && !child)) {
        log_printf("tasks: no memory for %u entries\n", count);
        *task_entry_count = 0;
        return;
    }

    Ptr<Ram<u32>> number = FIELD(file, children);
    Ptr<TaskEntryData> data{(number + most_children).address};
    u32 children_left = most_children;
    for (u32 i = 0; i < count; ++i, data = data + 1) {
        TaskEntry& entry = entries[i];
        const u32 children = std::min<u32>(data->child_count, children_left);
        entry.id = u16(data->id);
        entry.number = u16(data->number);
        entry.child_count = u16(children);
        entry.second_parameter = data->second_parameter;
        entry.parameter = data->parameter;
        entry.children = children ? child : Ptr<Ram<u16>>{};
        for (u32 c = 0; c < children; ++c, child = child + 1, number = number + 1) *child = u16(*number);
        children_left -= children;
    }
}

// --- Memory ----------------------------------------------------------------------------------------

namespace {

constexpr u32 kMostTasks = 960, kLargestTask = sizeof(NestedTask);

void game_task_pool_statics(CpuState& cpu, bool constructs, u32 priority) {
    if (priority != kStaticsPriority) return;
    if (constructs) eng_pool_construct(task_pool);
    else eng_pool_destruct(cpu, task_pool, 2);
}

}  // namespace

bool game_task_pool_reset() {
    eng_pool_init(task_pool, kMostTasks);
    return true;
}

bool game_task_pool_init() {
    *task_size = kLargestTask;
    *task_elements = sys_heap_alloc(kMostTasks * kLargestTask, kHeapBottom, {});
    return true;
}

Ptr<Task> game_task_new(u32) {
    const u32 slot = eng_pool_alloc(task_pool);
    if (slot == IndexPool::kNone) return {};
    *task_slot = u16(slot);
    return {*task_elements + slot * *task_size};
}

// --- A task ----------------------------------------------------------------------------------------

void game_task_bind_entry(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    task->time_left = 6;
    task->mind = mind;
    task->entry_number = entry;
    task->entry = *task_entries + entry;
    task->status = task->entry && task->entry->child_count ? kTaskIsUnplanned : kTaskIsUnplanned | kTaskIsLeaf;
    task->slot = *task_slot;
}

Ptr<Task> game_task_base_construct(Ptr<Task> task) {
    eng_tree_node_ctor(task);
    task->vtable = task_vtable;
    task->slot = *task_slot;
    return task;
}

Ptr<Task> game_task_base_construct_bound(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    eng_tree_node_ctor(task);
    task->vtable = task_vtable;
    game_task_bind_entry(task, entry, mind);
    return task;
}

void game_task_base_destruct(CpuState& cpu, Ptr<Task> task, u32 flags) {
    task->vtable = task_vtable;
    *task_slot = task->slot;
    eng_tree_node_dtor(cpu, task, 0);
    if (flags & 1) eng_pool_free(task_pool, *task_slot);
}

namespace {

bool game_task_default_false_a(Ptr<Task>) { return false; }
bool game_task_default_true_a(Ptr<Task>) { return true; }
bool game_task_default_false_b(Ptr<Task>) { return false; }
bool game_task_default_true_b(Ptr<Task>) { return true; }
bool game_task_clear_active(Ptr<Task> task) {
    task->status &= ~kTaskIsUnplanned;
    return true;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800CC63C, translated<game_task_table_load>},
    {0x800CC7BC, translated<game_task_pool_reset>},
    {0x800CC7E4, translated<game_task_pool_init>},
    {0x800CC85C, translated<game_task_new>},
    {0x800CC8A4, translated<game_task_pool_statics>},
    {0x800CC8E8, construct_statics<game_task_pool_statics>},
    {0x800CC90C, destroy_statics<game_task_pool_statics>},
    {0x800CC930, translated<game_task_bind_entry>},
    {0x800CC99C, translated<game_task_base_construct>},
    {0x800CC9DC, translated<game_task_base_destruct>},
    {0x800CCA44, translated<game_task_base_construct_bound>},
    {0x800CCAA0, translated<game_task_default_false_a>},
    {0x800CCAA8, translated<game_task_default_true_a>},
    {0x800CCAB0, translated<game_task_default_false_b>},
    {0x800CCAB8, translated<game_task_clear_active>},
    {0x800CCAD0, translated<game_task_default_true_b>},
});
