/*
 * Task bodies that do their work in a single run. Most are a small act on the task's mind or unit,
 * wrapped by at_once, which runs the act and then ends the task. The entry bound to the task
 * steers them: its id chooses a slot or a thought to copy, and its parameter carries a record,
 * state bits, a mood, a sound or an icon. Taking over a thought also needs the start function,
 * because it stores the unit that the validity check and the copy both read.
 */
#include "battle/minds/tasks/one_step.h"

#include "battle/effects/markers.h"
#include "battle/match/match.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/units/voices.h"

void game_task_take_over_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind, Ptr<Actor> source) {
    game_task_bind_entry(task, entry, mind);
    game_mind_set_other_unit(mind, source);
}

namespace {

// Does one thing and ends.
template <auto act>
bool at_once(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    // An act may take the CPU state or the task alone; the form that compiles is chosen here, so
    // acts that just change data need no unused parameter.
    if constexpr (requires { act(cpu, task); }) act(cpu, task);
    else act(task);
    // Acts return nothing, so the task ends the same way even when the act found nothing to do.
    return task_end(cpu, task, true);
}
void nothing(Ptr<Task>) {}
constexpr auto game_task_finish_now = at_once<nothing>;

// --- Thoughts --------------------------------------------------------------------------------------

void note_time(Ptr<Task> task) {
    constexpr u16 kFirst = 6;
    // The subtraction is unsigned, so one bound check rejects ids on both sides: id 8 gives slot
    // 2, while id 5 gives 0xFFFFFFFF and stores no time.
    const u32 number = u32(task->entry->id - kFirst);
    if (number < std::size(task->mind->task_times)) task->mind->task_times[number] = match_clock->milliseconds;
}
constexpr auto game_task_note_time = at_once<note_time>;

// take_over_thought follows other_unit without a test of its own, so this must hold before it
// runs.
bool game_task_take_over_is_valid(Ptr<Task> task) { return bool(task->mind->other_unit); }

void take_over_thought(Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    const UnitMind& other = mind->other_unit->mind;
    // Ids without a case, such as kTakesOverNothing, copy nothing; other_unit stays as the start
    // function set it.
    switch (task->entry->id) {
        case kTakesOverBlock: return game_mind_set_wanted_block(mind, other.wanted_block);
        case kTakesOverTarget: return game_mind_set_target(mind, other.target);
        case kTakesOverCrate: return game_mind_set_wanted_crate(mind, other.wanted_crate);
        case kTakesOverCarrier: return game_mind_set_wanted_carrier(mind, other.wanted_carrier);
        case kTakesOverScenery: return game_mind_set_scenery(mind, other.chosen_scenery);
        case kTakesOverGoalPoint: return game_mind_set_goal_point(mind, FIELD(mind->other_unit.get(), mind.goal_point));
    }
}
constexpr auto game_task_take_over = at_once<take_over_thought>;

// Stores the unit's current decision number as the order; 0 is the value that drops an order, in
// end_order and in go_to_record.
void order_itself(Ptr<Task> task) { task->mind->order = task->mind->unit->mind.decision_number; }
void end_order(Ptr<Task> task) { task->mind->order = 0; }
constexpr auto game_task_keep_order = at_once<order_itself>;
constexpr auto game_task_clear_order = at_once<end_order>;

// Turns a record into its bit of the unit's state. Records not listed give 0, which leaves the
// field empty.
u32 ordered_task(u32 record) {
    switch (record) {
        case 45: return 0x100000;
        case 46:
        case 112:
        case 113:
        case 115:
        case 131: return 0x80000;
        case 75: return 0x400000;
        case 106: return 0x200000;
    }
    return 0;
}
void go_to_record(Ptr<Task> task) {
    const u32 record = task->entry->parameter;
    const Ptr<Actor> unit = task->mind->unit;
    unit->mood = 0;
    // Cleared before the new bit goes in, or the bit of an earlier record would stay set beside
    // it.
    unit->state &= ~u32(kActorOrderedTask);
    unit->state |= ordered_task(record);
    task->mind->order = 0;
    game_mind_set_decisions(FIELD(unit, mind), record, kOrderThreshold);
}
constexpr auto game_task_set_decisions = at_once<go_to_record>;

// --- What the unit's state says ----------------------------------------------------------------------

constexpr u32 kActorNeeds = 0x70000;

// The entry's bits take the place of a field of the state.
template <u32 field>
void set_state(Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    // With kActorNeeds, state 0x30001 and parameter 0x40000 give 0x40001: the old field goes and
    // the other bits stay. The parameter is not masked, so its bits have to lie within the field.
    unit->state &= ~field;
    unit->state |= task->entry->parameter;
}
constexpr auto game_task_set_needs = at_once<set_state<kActorNeeds>>;
constexpr auto game_task_mark_order = at_once<set_state<kActorOrderedTask>>;

// One bit that is set is enough to clear them all.
void switch_state(Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    const u32 bits = task->entry->parameter;
    // With parameter 6, a state of 2 becomes 0 and the next run makes it 6; the bits are not
    // flipped one by one.
    if (unit->state & bits) unit->state &= ~bits;
    else unit->state |= bits;
}
constexpr auto game_task_switch_state = at_once<switch_state>;
bool game_task_owner_has_target(Ptr<Task> task) { return bool(task->mind->target); }

void set_mood(Ptr<Task> task) { task->mind->unit->mood = u16(task->entry->parameter); }
constexpr auto game_task_set_mood = at_once<set_mood>;

// --- What others see and hear ------------------------------------------------------------------------

constexpr Ptr<Ram<u16>> task_sounds{0x8010C208};  // [18] by the entry's parameter

void say(CpuState& cpu, Ptr<Task> task) {
    // The table is read without a bound check, so the low 16 bits of the parameter must be 0 to
    // 17.
    const u16 sound = task_sounds[u16(task->entry->parameter)];
    unit_says(cpu, task->mind->unit, s16(sound));
}
constexpr auto game_task_say = at_once<say>;

void show_icon(CpuState& cpu, Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    // A marker that the unit already has is kept, and the task still ends.
    if (unit->marker) return;
    // Without a free effect no icon appears and nothing is tried again. The parameter is passed on
    // negated: 5 arrives as -5.
    if (const Ptr<Effect> element = eng_effect_alloc())
        eng_object_marker_construct(cpu, element, {}, FIELD(unit, position), -1, unit, 256,
                                    -s32(task->entry->parameter));
}
constexpr auto game_task_show_icon = at_once<show_icon>;

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800CF8CC, translated<task_destruct<note_time_task_vtable>>},
    {0x800CF91C, translated<game_task_note_time>},
    {0x800D5ABC, translated<task_destruct<take_over_task_vtable>>},
    {0x800D5B0C, translated<game_task_take_over_start>},
    {0x800D5B48, translated<game_task_take_over_is_valid>},
    {0x800D5B5C, translated<game_task_take_over>},
    {0x800D6FB8, translated<task_destruct<set_decisions_task_vtable>>},
    {0x800D7008, translated<game_task_set_decisions>},
    {0x800D7168, translated<task_destruct<say_task_vtable>>},
    {0x800D71B8, translated<game_task_say>},
    {0x800D7234, translated<task_destruct<finish_now_task_vtable>>},
    {0x800D7284, translated<game_task_finish_now>},
    {0x800D78D0, translated<task_destruct<keep_order_task_vtable>>},
    {0x800D7920, translated<game_task_keep_order>},
    {0x800D7978, translated<task_destruct<clear_order_task_vtable>>},
    {0x800D79C8, translated<game_task_clear_order>},
    {0x800DC3B4, translated<task_destruct<set_needs_task_vtable>>},
    {0x800DC404, translated<game_task_set_needs>},
    {0x800DC480, translated<task_destruct<mark_order_task_vtable>>},
    {0x800DC4D0, translated<game_task_mark_order>},
    {0x800DEF2C, translated<task_destruct<set_mood_task_vtable>>},
    {0x800DEF7C, translated<game_task_set_mood>},
    {0x800E0538, translated<task_destruct<switch_state_task_vtable>>},
    {0x800E0588, translated<game_task_switch_state>},
    {0x800E05F4, translated<game_task_owner_has_target>},
    {0x800E0608, translated<task_destruct<show_icon_task_vtable>>},
    {0x800E0658, translated<game_task_show_icon>},
});
