/*
 * Builds the tasks of a unit's mind from the level's entries. An entry's index leads to a number,
 * the number to a case address, and the address to a maker that constructs the record, stores the
 * vtable and starts the task. Each creator checks the entry before it takes a record and hangs the
 * finished task under its parent last, so a failure returns null and leaves the tree unchanged.
 * Two further creators serve tasks that are also given a point or a unit.
 */
#include "battle/minds/tasks/building.h"
#include "battle/minds/tasks/carrier_driving.h"
#include "battle/minds/tasks/carrier_fighting.h"
#include "battle/minds/tasks/carrier_pursuit.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/fighting.h"
#include "battle/minds/tasks/one_step.h"
#include "battle/minds/tasks/special_actions.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/minds/tasks/travel.h"
#include "battle/minds/tasks/walking.h"
#include "console/image_tables.h"
#include "host/log.h"

#include <algorithm>

// The new task becomes the first child. The parent link belongs to the first sibling alone: with
// children A and B, hanging T gives T, A, B, where T has the parent and A has lost it. The task's
// own previous link stays as construction left it.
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

// The task lies inside the record, and the pointer to it must be set before the constructor is
// called through it. Since the record points into itself, a copy of its bytes would still refer to
// the old place.
Ptr<Task> shared_task_construct(Ptr<SharedTask> record) {
    record->task = FIELD(record, own_task);
    return game_task_construct(record->task);
}

// Here middle points at this record's own task field and reads it as a SharedTask, so
// record->middle->task leads to the same task as record->task. Both pointers must stand before
// code such as nested_task_destruct goes through middle.
Ptr<Task> nested_task_construct(Ptr<NestedTask> record) {
    record->task = FIELD(record, own_task);
    record->middle = FIELD(record, task).as<SharedTask>();
    return game_task_construct(record->task);
}

// Entries count from 0: with a count of 40, entry 39 passes and 40 is refused. It must pass before
// task_entries is indexed.
bool is_task_entry(u16 entry) {
    if (entry < *task_entry_count) return true;
    log_once("task entry", "tasks: the level has no entry %u\n", entry);
    return false;
}

namespace {

// --- One for each class ----------------------------------------------------------------------------

using Maker = Ptr<Task> (*)(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind);

template <Ptr<VirtualSlot> vtable>
Ptr<Task> plain(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    // The constructor goes first, so that nothing it writes can replace the vtable of the class.
    game_task_construct(record);
    record->vtable = vtable;
    game_task_bind_entry(record, entry, mind);
    return record;
}

// The last steps for classes with a start of their own. The callers construct the task within the
// argument list, so that is finished before the vtable is stored here, and the start finds both in
// place.
template <auto start, class Record>
Ptr<Task> begin(CpuState& cpu, Ptr<Task> task, Ptr<VirtualSlot> vtable, Ptr<Record> record, u16 entry,
                Ptr<UnitMind> mind) {
    task->vtable = vtable;
    // Decided at compile time: a start that takes the CpuState gets it, as game_task_fight_start
    // does, and game_task_turn_start is called without.
    if constexpr (requires { start(cpu, record, entry, mind); }) start(cpu, record, entry, mind);
    else start(record, entry, mind);
    return task;
}

template <Ptr<VirtualSlot> vtable, auto start>
Ptr<Task> started(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    return begin<start>(cpu, game_task_construct(record), vtable, record, entry, mind);
}

template <Ptr<VirtualSlot> vtable, auto start>
Ptr<Task> nested(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    // The start gets the whole nested record, while the tree gets the task inside it.
    const Ptr<NestedTask> task = record.as<NestedTask>();
    return begin<start>(cpu, nested_task_construct(task), vtable, task, entry, mind);
}

Ptr<Task> walk(CpuState& cpu, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<SharedTask> task = record.as<SharedTask>();
    return begin<game_task_walk_start>(cpu, shared_task_construct(task), walk_task_vtable, task, entry, mind);
}

Ptr<Task> travel(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    return game_task_travel_construct(record.as<SharedTask>(), true, entry, mind)->task;
}

// The way out for numbers outside the table or without a row in kClasses. It also has a row of its
// own, so some numbers may lead here without a log line.
Ptr<Task> without_class(CpuState&, Ptr<Task> record, u16 entry, Ptr<UnitMind> mind) {
    return game_task_construct_bound(record, entry, mind);
}

// The game's table knows each class by the code that made it.
struct Class {
    u32 code;
    Maker make;
};
// The rows are searched by address, so their order does not matter, and numbers that share an
// address share a row. Adding a class means adding the address that the case table holds for it.
constexpr Class kClasses[] = {
    {0x800CCE74_case, plain<root_task_vtable>},
    {0x800CCEA0_case, plain<note_time_task_vtable>},
    {0x800CCECC_case, started<building_task_vtable, game_task_building_start>},
    {0x800CCF08_case, plain<choose_building_task_vtable>},
    {0x800CCF34_case, plain<choose_block_task_vtable>},
    {0x800CCF60_case, travel},
    {0x800CCF90_case, walk},
    {0x800CCFE4_case, started<turn_task_vtable, game_task_turn_start>},
    {0x800CD020_case, plain<choose_other_task_vtable>},
    {0x800CD04C_case, plain<choose_target_task_vtable>},
    {0x800CD078_case, plain<choose_goal_task_vtable>},
    {0x800CD0A4_case, plain<choose_crate_task_vtable>},
    {0x800CD0D0_case, plain<choose_scenery_task_vtable>},
    {0x800CD0FC_case, plain<choose_carrier_task_vtable>},
    {0x800CD128_case, plain<order_other_task_vtable>},
    {0x800CD154_case, plain<share_block_task_vtable>},
    {0x800CD180_case, plain<share_target_task_vtable>},
    {0x800CD1AC_case, plain<share_crate_task_vtable>},
    {0x800CD1D8_case, plain<share_itself_task_vtable>},
    {0x800CD204_case, plain<share_scenery_task_vtable>},
    {0x800CD230_case, plain<choose_aimed_task_vtable>},
    {0x800CD25C_case, plain<target_unit_task_vtable>},
    {0x800CD288_case, plain<target_carrier_task_vtable>},
    {0x800CD2B4_case, plain<target_block_task_vtable>},
    {0x800CD2E0_case, plain<target_crate_task_vtable>},
    {0x800CD30C_case, started<fight_task_vtable, game_task_fight_start>},
    {0x800CD348_case, nested<drive_task_vtable, game_task_drive_start>},
    {0x800CD44C_case, nested<pursue_task_vtable, game_task_pursue_start>},
    {0x800CD614_case, nested<carrier_aim_task_vtable, game_task_carrier_aim_start>},
    {0x800CD7DC_case, nested<carrier_attack_task_vtable, game_task_carrier_attack_start>},
    {0x800CDA80_case, plain<pick_member_task_vtable>},
    {0x800CDAAC_case, plain<order_riders_task_vtable>},
    {0x800CDAD8_case, plain<order_team_task_vtable>},
    {0x800CDB04_case, plain<keep_order_task_vtable>},
    {0x800CDB30_case, plain<clear_order_task_vtable>},
    {0x800CDB5C_case, plain<set_decisions_task_vtable>},
    {0x800CDB88_case, plain<set_needs_task_vtable>},
    {0x800CDBB4_case, plain<mark_order_task_vtable>},
    {0x800CDBE0_case, started<motion_task_vtable, game_task_motion_start>},
    {0x800CDC1C_case, plain<set_mood_task_vtable>},
    {0x800CDC48_case, plain<switch_state_task_vtable>},
    {0x800CDC74_case, plain<say_task_vtable>},
    {0x800CDCA0_case, started<special_task_vtable, game_task_special_start>},
    {0x800CDCDC_case, plain<show_icon_task_vtable>},
    {0x800CDD18_case, without_class},
};

constexpr auto task_class_cases = case_table<kGame, 0x800C2298, 245>;  // by task number - 2

Maker maker_of(u16 number) {
    constexpr u16 kFirst = 2, kLast = 246;
    // The bounds keep the index within the table's 245 elements: number 2 reads element 0 and 246
    // reads element 244. Numbers outside get a task without a class and no log line, unlike an
    // address that has no row.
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
    // The entry is tested before the record is taken, so a bad index uses up none. Callers get
    // null for a bad entry as well as for a failed allocation.
    const Ptr<Task> record = is_task_entry(entry) ? game_task_alloc(0) : Ptr<Task>{};
    if (!record) return {};
    const Ptr<Task> task = maker_of((*task_entries)[entry].number)(cpu, record, entry, parent->mind);
    // What hangs in the tree is the maker's result, not the record, since the two can differ for
    // shared and nested records.
    task_hang(parent, task);
    return task;
}

// --- Those that get a point or a unit as well ------------------------------------------------------

namespace {

// Chooses by the entry's number which constructor gets the point. A record is taken only after the
// number has matched a list, so an unlisted number returns null with nothing to give back.
Ptr<Task> make_way(u16 number, u16 entry, Ptr<UnitMind> mind, Ptr<Point> place) {
    const auto is = [&](std::initializer_list<u16> numbers) { return std::ranges::count(numbers, number) != 0; };
    const auto shared = [&](auto construct) {
        const Ptr<SharedTask> record = game_task_alloc(0).as<SharedTask>();
        return record ? construct(record, true, entry, mind, place)->task.get() : Ptr<Task>{};
    };
    const auto nested = [&](auto construct) {
        const Ptr<NestedTask> record = game_task_alloc(0).as<NestedTask>();
        return record ? construct(record, true, entry, mind, place)->middle->task.get() : Ptr<Task>{};
    };
    constexpr u16 kTravels = 19;
    if (is({kTravels})) return shared(game_task_travel_to_point_construct);
    if (is({kWalkToTarget, kWalkToDropZone, kWalkToBlock, kWalkToOther, kWalkBesideTarget, kWalkIntoReach,
            kWalkNearPoint, kWalkTowardPoint, kWalkOntoPoint, kWalkToPoint, kWalkOn, kWalkToCarrier}))
        return shared(game_task_walk_to_point_construct);
    if (is({kDriveToGoalPoint, kDriveToTarget, kBrakeAtTarget, kDriveOutOfBase, kDriveToScenery, kDriveToPoint,
            kDriveStraightToPoint, kFlyToPoint, kStopAtPoint, kDriveToOther}))
        return nested(game_task_drive_to_point_construct);
    if (is({kPursuePoint})) return nested(game_task_pursue_point_construct);
    return {};
}

}  // namespace

Ptr<Task> game_task_create_at(CpuState& cpu, Ptr<Task> parent, u16 entry, Ptr<Point> place, bool is_on_path) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = parent->mind;
    // This is written before the entry is checked, so the caller's point changes even when no task
    // comes of it. A point off the path gets -1 in place of the number of a way point.
    place->rest = is_on_path ? s16(mind->unit->way_around.point) : s16(-1);
    if (!is_task_entry(entry)) return {};
    const Ptr<Task> task = make_way((*task_entries)[entry].number, entry, mind, place);
    if (task) task_hang(parent, task);
    return task;
}

Ptr<Task> game_task_create_about(CpuState& cpu, Ptr<Task> parent, u16 entry, Ptr<Actor> other) {
    cpu_enter(cpu);
    constexpr u16 kCopiesReference = 7;
    // The order of the two tests matters: the table is read only once the index is known to be
    // within it. Entries with another number than 7 are refused before a record is taken.
    if (!is_task_entry(entry) || (*task_entries)[entry].number != kCopiesReference) return {};
    const Ptr<Task> task = game_task_alloc(0);
    if (!task) return {};
    game_task_construct(task);
    task->vtable = take_over_task_vtable;
    game_task_take_over_start(task, entry, parent->mind, other);
    task_hang(parent, task);
    return task;
}

static const TranslatedFunctions functions(kGame, {
    {0x800CCAD8, translated<game_task_create_about>},
    {0x800CCBBC, translated<game_task_create_at>},
    {0x800CCE04, translated<game_task_create>},
});
