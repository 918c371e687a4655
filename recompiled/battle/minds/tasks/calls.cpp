// Tasks that give orders to other members of the team.
#include "battle/effects/markers.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/one_step.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/teams/statistics.h"

namespace {

// --- Who is free -----------------------------------------------------------------------------------

// Has neither a player nor an order.
Ptr<Actor> game_task_other_member(Ptr<Task>, Ptr<Actor> unit) {
    for (const Ptr<Actor> member : members_of(unit->owner))
        if (member != unit && member->controller != kControllerPlayer && !member->mind.order) return member;
    return {};
}

bool game_task_pick_member(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    constexpr u16 kAllAreBusy = 145;
    const Ptr<UnitMind> mind = task->mind;
    if (const Ptr<Actor> member = game_task_other_member(task, mind->unit)) {
        game_mind_set_other_unit(mind, member);
        return task_end(cpu, task, true);
    }
    game_task_create(cpu, task, kAllAreBusy);
    task->status |= kTaskIsUnplanned;
    return true;
}

// --- Orders ----------------------------------------------------------------------------------------

void order_members(CpuState& cpu, Ptr<Actor> unit, u32 order, u32 threshold) {
    for (const Ptr<Actor> member : members_of(unit->owner))
        if (member != unit) unit_pass_order(cpu, unit, member, u16(order), threshold);
}

// A player's order shows over its target.
void mark_order(CpuState& cpu, Ptr<UnitMind> mind, u32 order) {
    const Ptr<Actor> unit = mind->unit;
    const Ptr<Team> team = unit->owner;
    const Ptr<WorldObject> target = mind->target;
    if (unit->controller != kControllerPlayer || !target) return;
    if (team->order_marker) effect_destroy(cpu, team->order_marker, 3);
    team->order_marker = {};
    if (const Ptr<Effect> element = eng_effect_alloc())
        team->order_marker =
            eng_object_marker_construct(cpu, element, team, FIELD(target, position), -1, target, 256, s32(order));
    object_show_order(cpu, target, order, 0);
    eng_statistics_count_order(team, order);
}

void game_team_order_members(CpuState& cpu, Ptr<Task> task, u32 order, u32 threshold) {
    cpu_enter(cpu);
    mark_order(cpu, task->mind, order);
    order_members(cpu, task->mind->unit, order, threshold);
}
bool game_task_order_team(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    game_team_order_members(cpu, task, task->entry->parameter, kOrderThreshold);
    return task_end(cpu, task, true);
}

// To the chosen unit and all who ride with it.
void game_carrier_order_riders(CpuState& cpu, Ptr<Task> task, u32 order, u32 threshold) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    mark_order(cpu, mind, order);
    const Ptr<Actor> receiver = mind->other_unit;
    if (!receiver) return;
    unit_pass_order(cpu, unit, receiver, u16(order), threshold);
    const Ptr<MapObject> carrier = receiver->carrier;
    if (!carrier) return;
    for (u32 seat = 0; seat < std::size(carrier->riders); ++seat) {
        const Ptr<Actor> rider = carrier->riders[seat];
        if (rider && rider != receiver && rider != unit) unit_pass_order(cpu, unit, rider, u16(order), threshold);
    }
}
bool game_task_order_riders(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    game_carrier_order_riders(cpu, task, task->entry->parameter, kOrderThreshold);
    return task_end(cpu, task, true);
}

// --- What the others take over from the unit's mind --------------------------------------------------

void game_task_order_members(CpuState& cpu, Ptr<Task> task, u32 order, u32 threshold) {
    cpu_enter(cpu);
    order_members(cpu, task->mind->unit, order, threshold);
}

template <u16 order>
bool signal_members(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    game_task_order_members(cpu, task, order, kOrderThreshold);
    return task_end(cpu, task, true);
}

bool game_task_order_other_is_valid(Ptr<Task> task) { return bool(task->mind->other_unit); }

u16 order_of(u16 id) {
    switch (id) {
        case 131: return kTakesOverGoalPoint;
        case 156: return kTakesOverBlock;
        case 158: return kTakesOverTarget;
        case 160: return kTakesOverCrate;
        case 162: return kTakesOverNothing;
        case 176: return kTakesOverCarrier;
        case 565: return kTakesOverScenery;
    }
    return 0;
}
bool game_task_order_other(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const u16 order = order_of(task->entry->id);
    if (order && mind->other_unit) unit_pass_order(cpu, mind->unit, mind->other_unit, order, kOrderThreshold);
    return task_end(cpu, task, true);
}

const TranslatedFunctions functions(kGame, {
    {0x800D72C0, translated<task_destruct<member_task_vtable>>},
    {0x800D7310, translated<game_task_other_member>},
    {0x800D7394, translated<task_destruct<pick_member_task_vtable>>},
    {0x800D73E4, translated<game_task_pick_member>},
    {0x800D7468, translated<task_destruct<order_riders_task_vtable>>},
    {0x800D74B8, translated<game_carrier_order_riders>},
    {0x800D766C, translated<game_task_order_riders>},
    {0x800D76BC, translated<task_destruct<order_team_task_vtable>>},
    {0x800D770C, translated<game_task_order_team>},
    {0x800D775C, translated<game_team_order_members>},
    {0x800DC54C, translated<task_destruct<order_other_task_vtable>>},
    {0x800DC59C, translated<game_task_order_other_is_valid>},
    {0x800DC5B0, translated<game_task_order_other>},
    {0x800DC6D4, translated<game_task_order_members>},
    {0x800DC7A4, translated<task_destruct<share_block_task_vtable>>},
    {0x800DC7F4, translated<signal_members<kTakesOverBlock>>},
    {0x800DC83C, translated<task_destruct<share_target_task_vtable>>},
    {0x800DC88C, translated<signal_members<kTakesOverTarget>>},
    {0x800DC8D4, translated<task_destruct<share_crate_task_vtable>>},
    {0x800DC924, translated<signal_members<kTakesOverCrate>>},
    {0x800DC96C, translated<task_destruct<share_carrier_task_vtable>>},
    {0x800DC9BC, translated<signal_members<kTakesOverCarrier>>},
    {0x800DCA04, translated<task_destruct<share_itself_task_vtable>>},
    {0x800DCA54, translated<signal_members<kTakesOverNothing>>},
    {0x800DCA9C, translated<task_destruct<share_scenery_task_vtable>>},
    {0x800DCAEC, translated<signal_members<kTakesOverScenery>>},
});

}  // namespace
