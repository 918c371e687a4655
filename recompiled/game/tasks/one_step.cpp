#include "game/tasks/one_step.h"

#include "game/tasks/classes.h"
#include "game/tasks/tasks.h"

namespace {

// --- What the unit's state says ----------------------------------------------------------------------

constexpr u32 kActorNeeds = 0x70000;

// The entry's bits take the place of a field of the state.
template <u32 field>
bool set_state(CpuState& cpu, Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    unit->state &= ~field;
    unit->state |= task->entry->parameter;
    return task_end(cpu, task, true);
}
constexpr auto game_task_unit_flags_a_run = set_state<kActorNeeds>;
constexpr auto game_task_unit_flags_b_run = set_state<kActorOrderedTask>;

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800DC3B4, translated<task_destruct<unit_flags_a_task_vtable>>},
    {0x800DC404, translated<game_task_unit_flags_a_run>},
    {0x800DC480, translated<task_destruct<unit_flags_b_task_vtable>>},
    {0x800DC4D0, translated<game_task_unit_flags_b_run>},
});
