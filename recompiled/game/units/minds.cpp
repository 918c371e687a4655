#include "game/units/minds.h"

#include "eng/objects/crates.h"
#include "eng/objects/references.h"
#include "game/scoring/trees.h"
#include "game/tasks/classes.h"
#include "game/tasks/tasks.h"
#include "game/units/kinds.h"
#include "game/units/memory.h"
#include "host/log.h"
#include "sys/heap.h"

#include <algorithm>
#include <optional>

namespace {

constexpr s32 kIdleThreshold = 25;  // what any choice must score when the unit has nothing to do
constexpr s32 kBusyThreshold = 75;  // and when it has

}  // namespace

// --- The kinds' decision records -------------------------------------------------------------------

void game_anim_banks_clear() {
    sys_fill16(decision_counts, 0, kUnitKinds);
    sys_fill32({decision_banks.address}, 0, kUnitKinds);
}

void game_anim_bank_load(Ptr<DecisionBankFile> file, u32 kind) {
    if (kind >= kUnitKinds) return;
    const u32 count = file->record_count, choices = file->choice_count;
    const u64 size = sizeof(DecisionRecord) * u64(count) + 3 * sizeof(u16) * u64(choices);
    const Ptr<DecisionBank> bank{size <= *heap_free ? sys_heap_alloc(u32(size), kHeapBottom, {}) : 0};
    decision_banks[kind] = bank;
    decision_counts[kind] = bank ? u16(count) : u16(0);
    if (!bank) {
        if (size) log_printf("units: no room for %u decisions of kind %u\n", choices, kind);
        return;
    }

    Ptr<DecisionChoiceData> choice = (file + 1).as<DecisionChoiceData>();
    const Ptr<DecisionRecordData> data = (choice + choices).as<DecisionRecordData>();
    Ptr<Ram<u16>> list = (FIELD(bank, records) + count).as<Ram<u16>>();
    u32 choices_left = choices;
    for (u32 i = 0; i < count; ++i) {
        DecisionRecord& record = bank->records[i];
        const u32 own = std::min<u32>(data[i].choice_count, choices_left);
        const auto take_list = [&] { return own ? std::exchange(list, list + own) : Ptr<Ram<u16>>{}; };
        record.id = data[i].id;
        record.choice_count = u16(own);
        record.tasks = take_list();
        record.nodes = take_list();
        record.next_records = take_list();
        for (u32 c = 0; c < own; ++c, choice = choice + 1) {
            record.tasks[c] = choice->task;
            record.nodes[c] = choice->node;
            record.next_records[c] = choice->next_record;
        }
        choices_left -= own;
    }
}

void game_anim_set(Ptr<UnitMind> mind, u32 record, s32 threshold) {
    const Ptr<DecisionBank> bank = decision_banks[mind->bank];
    mind->threshold = threshold;
    mind->record_number = u16(record);
    mind->record = bank ? FIELD(bank, records) + record : Ptr<DecisionRecord>{};
    if (record != 0) return;
    if (mind->unit) mind->unit->state &= ~kActorOrderedTask;
    mind->order = 0;
}

// --- Minds -----------------------------------------------------------------------------------------

Ptr<UnitMind> game_control_construct(Ptr<UnitMind> mind) {
    game_control_base_construct(mind);
    mind->failed_task = 0;
    return mind;
}

Ptr<UnitMind> game_control_base_construct(Ptr<UnitMind> mind) {
    eng_object_ref_construct(mind);
    mind->vtable = unit_mind_vtable;
    mind->unit = {};
    mind->hits_since = 0;
    mind->build_cell = 0;
    mind->tree_was_reset = 0;
    mind->other_unit = {};
    mind->wanted_block = {};
    mind->target = {};
    mind->root_task = {};
    mind->unread_word = 0;
    mind->wanted_crate = {};
    mind->attacker = {};
    mind->wanted_carrier = {};
    mind->goal = {};
    mind->found_crate = {};
    mind->scenery = {};
    mind->unread_words[0] = mind->unread_words[1] = 0;
    return mind;
}

void game_control_init(Ptr<UnitMind> mind, Ptr<Actor> unit) {
    game_control_bind(mind, unit, {});
    mind->bank = 1;
    mind->task_number = 0;
    mind->spare_score = 0;
    game_anim_set(mind, 0, kBusyThreshold);
    mind->task = {};
    mind->threshold = kIdleThreshold;
}

void game_control_bind(Ptr<UnitMind> mind, Ptr<Actor> unit, Ptr<Task> task) {
    mind->unit = unit;
    if (!mind->root_task) {
        if (const Ptr<Task> root = game_task_new(0)) {
            game_task_base_construct(root);
            root->vtable = root_task_vtable;
            game_task_bind_entry(root, 0, mind);
            mind->root_task = root;
        }
        mind->tree_was_reset = 1;
    }
    if (task && mind->root_task) task_hang(mind->root_task, task);
    game_control_clear(mind);
}

void game_control_clear(Ptr<UnitMind> mind) {
    mind->unread_words[0] = mind->unread_words[1] = 0;
    mind->unread_word = 0;
    mind->hits_since = 0;
    mind->build_cell = -1;
    mind->order = 0;
    game_ref_set_204(mind, {});
    game_ref_set_200(mind, {});
    game_ref_set_208(mind, {});
    game_ref_set_220(mind, {});
    game_ref_set_224(mind, {});
    game_ref_set_232(mind, {});
    game_ref_set_228(mind, {});
    game_point_stack_clear(mind);
    game_ref_set_244(mind, {});
    game_ref_set_248(mind, {});
    game_set_point_236(mind, no_goal_point);
    mind->task_times[2] = 0;
    mind->area = {};
    mind->drop_zone = {};
    if (mind->id == -1) eng_object_reregister(mind);
}

void game_control_destruct(CpuState& cpu, Ptr<UnitMind> mind, u32 flags) {
    cpu_enter(cpu);
    mind->vtable = unit_mind_vtable;
    if (mind->root_task) {
        game_control_drop_tasks(cpu, mind);
        task_destroy(cpu, mind->root_task, 3);
        mind->root_task = {};
    }
    eng_object_unregister(cpu, mind);
    eng_object_ref_destruct(cpu, mind, flags);
}

namespace {

void game_control_forget_object(Ptr<UnitMind> mind, Ptr<RegisteredObject> object) {
    const auto forget = [&](auto& reference) {
        if (reference.get().address == object.address) reference = {};
    };
    forget(mind->unit);
    forget(mind->other_unit);
    forget(mind->wanted_block);
    forget(mind->target);
    forget(mind->wanted_crate);
    forget(mind->attacker);
    forget(mind->wanted_carrier);
    forget(mind->goal);
    forget(mind->found_crate);
    forget(mind->scenery);
}

}  // namespace

// --- Its tasks -------------------------------------------------------------------------------------

Ptr<Task> game_control_next_task(Ptr<UnitMind> mind) { return game_task_find_next_idle(mind->root_task); }
Ptr<Task> game_control_active_task(Ptr<UnitMind> mind) { return game_task_find_active_leaf(mind->root_task); }
bool game_control_has_task(Ptr<UnitMind> mind) { return bool(game_control_first_task(mind)); }
Ptr<Task> game_control_first_task(Ptr<UnitMind> mind) {
    return mind->root_task ? mind->root_task->child.as<Task>() : Ptr<Task>{};
}

bool game_control_poll_task(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    constexpr s32 kDeepest = 15;
    const Ptr<Task> task = game_control_active_task(mind);
    return task && eng_tree_depth(mind->root_task, 0) <= kDeepest && task_prepare(cpu, task);
}

void game_control_root_signal(CpuState& cpu, Ptr<UnitMind> mind, bool is_done) {
    cpu_enter(cpu);
    if (mind->root_task) task_end(cpu, mind->root_task, is_done);
}

Ptr<Task> game_control_push_task(CpuState& cpu, Ptr<UnitMind> mind, u16 entry) {
    game_control_root_signal(cpu, mind, false);
    return mind->root_task ? game_task_create(cpu, mind->root_task, entry) : Ptr<Task>{};
}
Ptr<Task> game_control_push_task_arg(CpuState& cpu, Ptr<UnitMind> mind, u16 entry, Ptr<Actor> other) {
    game_control_root_signal(cpu, mind, false);
    return mind->root_task ? game_task_create_number_7(cpu, mind->root_task, entry, other) : Ptr<Task>{};
}

void game_control_drop_tasks(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    game_point_stack_clear(mind);
    if (mind->root_task) eng_tree_clear(cpu, mind->root_task);
    mind->tree_was_reset = 1;
    if (mind->unit) mind->unit->way_around.outline = {};
}

void game_task_unit_pose_reset(Ptr<UnitMind> mind) {
    const Ptr<Actor> unit = mind->unit;
    if (!unit || unit->controller != kControllerComputer) return;
    UnitInput& input = unit->input;
    input.buttons = 0;
    input.stick_x = input.stick_z = 0;
    input.pad_x = input.pad_y = 0;
    input.rumble_strength = input.rumble_time = 0;
}

void game_anim_set_pose(CpuState& cpu, Ptr<UnitMind> mind, bool releases_input) {
    cpu_enter(cpu);
    mind->task_number = 0;
    mind->stuck_count = 0;
    if (releases_input) game_task_unit_pose_reset(mind);
    game_control_drop_tasks(cpu, mind);
    game_control_root_signal(cpu, mind, false);
    mind->task = {};
}

// --- Decisions -------------------------------------------------------------------------------------

namespace {

constexpr u16 kNoEntry = 0xFFFF;

void make_room_for_task(CpuState& cpu, Ptr<UnitMind> mind, u16 entry, s32 threshold) {
    game_anim_set_pose(cpu, mind, mind->unit->controller != kControllerPlayer);
    mind->threshold = threshold;
    mind->task_number = entry;
}

struct Choice {
    std::optional<u32> number;
    s32 score;
};
Choice best_choice(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<DecisionRecord> record = mind->record;
    Choice best{{}, mind->threshold - 1};
    if (!record) return best;
    for (u32 i = 0; i < record->choice_count; ++i) {
        const s32 score = game_score_node_eval(cpu, record->nodes[i], mind, u32(best.score));
        if (score <= best.score) continue;
        best.score = score;
        if (score >= mind->threshold) best.number = i;
    }
    return best;
}

// A task that has not finished goes on when it is chosen again. Some stay whatever is chosen.
bool gives_way(Ptr<Task> task, u16 entry) {
    constexpr u32 kStays = 2000;
    if (!task) return true;
    if (task->entry_number == entry && !(task->status & kTaskIsFinished)) return false;
    return task->entry->second_parameter != kStays;
}

}  // namespace

void game_control_start_task(CpuState& cpu, Ptr<UnitMind> mind, u16 entry, s32 threshold) {
    cpu_enter(cpu);
    if (entry == kNoEntry) return;
    make_room_for_task(cpu, mind, entry, threshold);
    mind->task = game_control_push_task(cpu, mind, entry);
}

void game_control_start_task_arg(CpuState& cpu, Ptr<UnitMind> mind, u16 entry, Ptr<Actor> other, s32 threshold) {
    cpu_enter(cpu);
    if (entry == kNoEntry) return;
    make_room_for_task(cpu, mind, entry, threshold);
    mind->task = game_control_push_task_arg(cpu, mind, entry, other);
}

s32 game_control_choose(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    const auto [number, score] = best_choice(cpu, mind);
    if (!number) return kIdleThreshold;
    const Ptr<DecisionRecord> record = mind->record;
    const u16 entry = record->tasks[*number];
    if (gives_way(game_control_first_task(mind), entry)) {
        game_control_start_task(cpu, mind, entry, kBusyThreshold);
        game_anim_set(mind, record->next_records[*number], kBusyThreshold);
    }
    return score;
}

void game_control_update(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    if (!mind->unit) return;
    if (!(mind->unit->object_flags & (kObjectTumbles | kObjectFloats | kObjectIsFlattened)))
        game_task_unit_pose_reset(mind);
    const s32 score = game_control_choose(cpu, mind);
    if (const Ptr<Task> task = game_control_next_task(mind)) {
        if (task->time_left >= 0 && task_work(cpu, task)) return;
        mind->failed_task = task->entry_number;
        game_anim_set_pose(cpu, mind, true);
    } else if (!game_control_poll_task(cpu, mind)) {
        mind->threshold = std::max(score, kIdleThreshold);
        if (game_control_has_task(mind)) game_anim_set_pose(cpu, mind, true);
    }
}

static const TranslatedFunctions functions(kGame, {
    {0x800C5F50, translated<game_anim_banks_clear>},
    {0x800C5FE4, translated<game_anim_bank_load>},
    {0x800CA574, translated<game_control_construct>},
    {0x800CA5A0, translated<game_control_init>},
    {0x800CA5F4, translated<game_control_update>},
    {0x800CA70C, translated<game_control_choose>},
    {0x800CA880, translated<game_anim_set>},
    {0x800CA8E0, translated<game_control_start_task>},
    {0x800CA968, translated<game_control_start_task_arg>},
    {0x800CAA00, translated<game_anim_set_pose>},
    {0x800CAA4C, translated<game_control_base_construct>},
    {0x800CAAC4, translated<game_control_destruct>},
    {0x800CAB4C, translated<game_control_bind>},
    {0x800CAC10, translated<game_control_clear>},
    {0x800CACF4, translated<game_control_next_task>},
    {0x800CAD18, translated<game_control_poll_task>},
    {0x800CAD84, translated<game_control_forget_object>},
    {0x800CAFC8, translated<game_control_has_task>},
    {0x800CAFDC, translated<game_control_push_task>},
    {0x800CB034, translated<game_control_push_task_arg>},
    {0x800CB0A0, translated<game_control_active_task>},
    {0x800CB0C4, translated<game_control_drop_tasks>},
    {0x800CB104, translated<game_control_first_task>},
    {0x800CB128, translated<game_task_unit_pose_reset>},
    {0x800CB3A0, translated<game_control_root_signal>},
});
