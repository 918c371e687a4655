/*
 * Makes the task that an entry number asks for and hangs it in the task tree as the newest child
 * of a parent. The plain route looks up the entry's task number in a table of code addresses,
 * finds the maker paired with that address and lets it construct, set the vtable and bind. Two
 * other routes serve tasks that also need a point or another unit. A created task shares its
 * parent's mind, and a null result means that nothing was hung.
 */
#include "game/tasks/building.h"
#include "game/tasks/carrier_driving.h"
#include "game/tasks/carrier_fighting.h"
#include "game/tasks/carrier_pursuit.h"
#include "game/tasks/classes.h"
#include "game/tasks/fighting.h"
#include "game/tasks/one_step.h"
#include "game/tasks/special_actions.h"
#include "game/tasks/tasks.h"
#include "game/tasks/travel.h"
#include "game/tasks/walking.h"
#include "host/log.h"

#include <algorithm>

// Puts the task in front of the parent's children. Only the first child keeps a link to the
// parent; the former first one gives it up and points back to the newcomer instead.
void task_hang(Ptr<Task> parent, Ptr<Task> task) {
    const Ptr<TreeNode> next = parent->child;
    if (next) {
        next->parent = {};
        next->previous = task;
    }
    task->parent = parent;
    task->next = next;
    parent->child = task;
}

// Aims the record's task pointer at the task embedded in the same record, then constructs that.
// Callers pass on the inner task, not the record.
Ptr<Task> shared_task_construct(Ptr<SharedTask> record) {
    record->task = FIELD(record, own_task);
    return game_task_base_construct(record->task);
}

// Does the same with one layer more: the part of the record that begins at its task field also
// serves as a SharedTask, and middle points there. So middle->task and task are the same pointer.
Ptr<Task> nested_task_construct(Ptr<NestedTask> record) {
    record->task = FIELD(record, own_task);
    record->middle = FIELD(record, task).as<SharedTask>();
    return game_task_base_construct(record->task);
}

// Valid entries run from 0 to the count less one: with 10 entries, 9 passes and 10 is refused.
// Must come before each read of task_entries.
bool is_task_entry(u16 entry) {
    if (entry < *task_entry_count) return true;
    log_once("task entry", "tasks: the level has no entry %u\n", entry);
    return false;
}

namespace {

// --- One for each class ----------------------------------------------------------------------------

using Maker = Ptr<Task> (*)(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind);

// For classes that need no more than a vtable and their entry. The CPU state goes unused and is
// there to fit Maker.
template <Ptr<VirtualSlot> vtable>
Ptr<Task> plain(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    game_task_base_construct(record);
    record->vtable = vtable;
    game_task_bind_entry(record, entry, mind);
    return record;
}

// Task and record are separate because the vtable belongs to the inner task, while the start
// routine may want the whole SharedTask or NestedTask around it.
template <auto start, class Record>
Ptr<Task> begin(CpuState& cpu, Ptr<Task> task, Ptr<VirtualSlot> vtable, Ptr<Record> record, u16 entry,
                Ptr<UnitMind> mind) {
    task->vtable = vtable;
    // Decided at compile time: some start routines take the CPU state, as
    // game_task_object_goal_start does, others do not, as game_task_approach_start.
    if constexpr (requires { start(cpu, record, entry, mind); }) start(cpu, record, entry, mind);
    else start(record, entry, mind);
    return task;
}

template <Ptr<VirtualSlot> vtable, auto start>
Ptr<Task> started(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    // The base constructor runs as an argument, so it is finished before begin sets the vtable.
    return begin<start>(cpu, game_task_base_construct(record), vtable, record, entry, mind);
}

template <Ptr<VirtualSlot> vtable, auto start>
Ptr<Task> nested(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<NestedTask> task = record.as<NestedTask>();
    return begin<start>(cpu, nested_task_construct(task), vtable, task, entry, mind);
}

Ptr<Task> walk(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<SharedTask> task = record.as<SharedTask>();
    return begin<game_task_go_start>(cpu, shared_task_construct(task), go_task_vtable, task, entry, mind);
}

Ptr<Task> travel(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    // The constructor does the binding too; the tree needs its inner task, hence the last step.
    return game_task_travel_construct(record.as<SharedTask>(), true, entry, mind)->task;
}

Ptr<Task> without_class(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    return game_task_base_construct_bound(record, entry, mind);
}

// The game's table knows each class by the code that made it.
struct Class {
    // Serves as a search key and is not called.
    u32 code;
    Maker make;
};
// Searched from front to back, so the order is free, but each address must stand beside the maker
// of its own class.
constexpr Class kClasses[] = {
    {0x800CCE74, plain<root_task_vtable>},
    {0x800CCEA0, plain<stamp_task_vtable>},
    {0x800CCECC, started<code_action_task_vtable, game_task_code_action_start>},
    {0x800CCF08, plain<apply_order_task_vtable>},
    {0x800CCF34, plain<pick_goal_task_vtable>},
    {0x800CCF60, travel},
    {0x800CCF90, walk},
    {0x800CCFE4, started<approach_task_vtable, game_task_approach_start>},
    {0x800CD020, plain<pick_target_task_vtable>},
    {0x800CD04C, plain<pick_target_b_task_vtable>},
    {0x800CD078, plain<pick_destination_task_vtable>},
    {0x800CD0A4, plain<crate_reference_task_vtable>},
    {0x800CD0D0, plain<object_reference_task_vtable>},
    {0x800CD0FC, plain<seat_reference_task_vtable>},
    {0x800CD128, plain<signal_target_task_vtable>},
    {0x800CD154, plain<signal_157_task_vtable>},
    {0x800CD180, plain<signal_159_task_vtable>},
    {0x800CD1AC, plain<signal_161_task_vtable>},
    {0x800CD1D8, plain<signal_163_task_vtable>},
    {0x800CD204, plain<signal_567_task_vtable>},
    {0x800CD230, plain<object_pick_task_vtable>},
    {0x800CD25C, plain<take_unit_reference_task_vtable>},
    {0x800CD288, plain<take_carrier_reference_task_vtable>},
    {0x800CD2B4, plain<take_block_reference_task_vtable>},
    {0x800CD2E0, plain<take_crate_reference_task_vtable>},
    {0x800CD30C, started<object_goal_task_vtable, game_task_object_goal_start>},
    {0x800CD348, nested<carrier_drive_task_vtable, game_task_start_by_id>},
    {0x800CD44C, nested<carrier_pursue_task_vtable, game_task_start_by_id_b>},
    {0x800CD614, nested<carrier_aim_task_vtable, game_task_start_256>},
    {0x800CD7DC, nested<carrier_action_task_vtable, game_task_start_by_anim>},
    {0x800CDA80, plain<pick_member_task_vtable>},
    {0x800CDAAC, plain<carrier_call_task_vtable>},
    {0x800CDAD8, plain<team_call_task_vtable>},
    {0x800CDB04, plain<copy_order_task_vtable>},
    {0x800CDB30, plain<clear_order_task_vtable>},
    {0x800CDB5C, plain<play_animation_task_vtable>},
    {0x800CDB88, plain<unit_flags_a_task_vtable>},
    {0x800CDBB4, plain<unit_flags_b_task_vtable>},
    {0x800CDBE0, started<animation_task_vtable, game_task_start_90>},
    {0x800CDC1C, plain<unit_mode_task_vtable>},
    {0x800CDC48, plain<toggle_task_vtable>},
    {0x800CDC74, plain<unit_table_call_task_vtable>},
    {0x800CDCA0, started<coded_task_vtable, game_task_coded_start>},
    {0x800CDCDC, plain<unit_effect_task_vtable>},
    {0x800CDD18, without_class},
};

constexpr Ptr<Ram<u32>> task_class_cases{0x800C2298};  // [245] by task number - 2

Maker maker_of(u16 number) {
    constexpr u16 kFirst = 2, kLast = 246;
    // Keeps the index within the 245 cases: number 2 reads index 0, number 246 reads index 244.
    // Numbers outside get a task without a class.
    if (number < kFirst || number > kLast) return without_class;
    const u32 code = task_class_cases[number - kFirst];
    const auto found = std::ranges::find(kClasses, code, &Class::code);
    if (found != std::end(kClasses)) return found->make;
    log_once("task class", "tasks: number %u has no class (%08X)\n", number, code);
    return without_class;
}

}  // namespace

Ptr<Task> game_task_create(CpuState& cpu, Ptr<Task> parent, u16 entry) {
    cpu_enter(cpu);
    // A record is taken only for a valid entry, so a refused one uses up nothing.
    const Ptr<Task> record = is_task_entry(entry) ? game_task_new(0) : Ptr<Task>{};
    if (!record) return {};
    const Ptr<Task> task = maker_of((*task_entries)[entry].number)(cpu, record, entry, parent->mind);
    // Hangs what the maker returned, since that may be a task inside the record.
    task_hang(parent, task);
    return task;
}

// --- Those that get a point or a unit as well ------------------------------------------------------

namespace {

// Chooses the constructor by task number. A record is taken only after a list has matched, so an
// unlisted number such as 20 gives null at no cost.
Ptr<Task> make_way(u16 number, u16 entry, Ptr<UnitMind> mind, Ptr<Point> place) {
    const auto is = [&](std::initializer_list<u16> numbers) { return std::ranges::count(numbers, number) != 0; };
    const auto shared = [&](auto construct) {
        const Ptr<SharedTask> record = game_task_new(0).as<SharedTask>();
        return record ? construct(record, true, entry, mind, place)->task.get() : Ptr<Task>{};
    };
    const auto nested = [&](auto construct) {
        const Ptr<NestedTask> record = game_task_new(0).as<NestedTask>();
        // Reaches the inner task through middle, where nested_task_construct left the same
        // pointer.
        return record ? construct(record, true, entry, mind, place)->middle->task.get() : Ptr<Task>{};
    };
    if (is({19})) return shared(game_task_point_construct);
    if (is({41, 50, 51, 72, 199, 200, 201, 202, 203, 204, 205, 216})) return shared(game_task_go_construct);
    if (is({52, 114, 115, 116, 157, 206, 207, 208, 209, 223})) return nested(game_task_class_x_construct);
    if (is({210})) return nested(game_task_class_y_construct);
    return {};
}

}  // namespace

Ptr<Task> game_task_create_b(CpuState& cpu, Ptr<Task> parent, u16 entry, Ptr<Point> place, bool is_on_path) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = parent->mind;
    // Set before the constructors see the point, and changed even when the call then fails. The
    // value -1 stands for no path; the unit is read only with is_on_path.
    place->rest = is_on_path ? s16(mind->unit->way_around.point) : s16(-1);
    if (!is_task_entry(entry)) return {};
    const Ptr<Task> task = make_way((*task_entries)[entry].number, entry, mind, place);
    if (task) task_hang(parent, task);
    return task;
}

Ptr<Task> game_task_create_number_7(CpuState& cpu, Ptr<Task> parent, u16 entry, Ptr<Actor> other) {
    cpu_enter(cpu);
    constexpr u16 kCopiesReference = 7;
    // The range test stands first, so that a bad entry is not used as an index. Any number but 7
    // gives null.
    if (!is_task_entry(entry) || (*task_entries)[entry].number != kCopiesReference) return {};
    const Ptr<Task> task = game_task_new(0);
    if (!task) return {};
    game_task_base_construct(task);
    task->vtable = copy_reference_task_vtable;
    game_task_copy_ref_start(task, entry, parent->mind, other);
    task_hang(parent, task);
    return task;
}

static const TranslatedFunctions functions(kGame, {
    {0x800CCAD8, translated<game_task_create_number_7>},
    {0x800CCBBC, translated<game_task_create_b>},
    {0x800CCE04, translated<game_task_create>},
});
