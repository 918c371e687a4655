#include "battle/minds/tasks/building.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/blocks.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/searches.h"
#include "battle/minds/tasks/steering.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/minds/tasks/travel.h"
#include "battle/objects/condition.h"
#include "battle/objects/crates.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/members.h"
#include "battle/units/aiming.h"
#include "battle/units/carrying.h"
#include "console/image_tables.h"
#include "host/log.h"

#include <cstdlib>

namespace {

enum BuildingId : u16 {  // of entries
    kGoesToBlock = 45,
    kPlansCell = 46,
    kPutsDown = 47,
    kTakes = 48,
    kTurnsToBlock = 49,
    kDoesSpecial = 50,
    kDrops = 51,
    kChoosesBlock = 55,
    kChoosesMegaBlock = 56,
    kChoosesCrate = 58,
    kGoesToOwnCell = 60,
    kGoesToPoint = 78,
    kThrowsAtPoint = 627,
    kThrows = 636
};

}  // namespace

void game_task_building_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    game_task_bind_entry(task, entry, mind);
    switch (task->entry->id) {
        case kPutsDown: task->time_left = 15; break;
        case kTurnsToBlock: task->time_left = 10; break;
        case kChoosesBlock:
        case kChoosesMegaBlock: task->time_left = 1; break;
        case kThrowsAtPoint:
        case kThrows: task->time_left = 60; break;
    }
}

namespace {

// --- The way there ---------------------------------------------------------------------------------

bool stands_on(const Actor& unit, const Block& block, const ShortVector& half_size) {
    constexpr s32 kBeside = 256, kAbove = 128;
    return std::abs(block.position.x - unit.position.x) <= half_size.x + kBeside &&
           std::abs(block.position.z - unit.position.z) <= half_size.z + kBeside &&
           unit.position.y <= block.position.y - kAbove;
}

// The newest task is done first.
void go_to_block(CpuState& cpu, Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<Block> block = mind->wanted_block;
    const Ptr<Point> place = FIELD(block, position);
    if (eng_ground_kind_at(place) & kNoGoGround) {
        game_task_create(cpu, task, kGoesToBlock);
        game_task_create(cpu, task, kChoosesBlock);
        game_mind_set_wanted_block(mind, {});
        return;
    }
    const StackLocal<Point> half_size(cpu), beside(cpu), near(cpu);
    game_block_size_vector(block, half_size, true);
    if (!stands_on(*unit, *block, *half_size)) {
        game_task_create_at(cpu, task, kTravelToBlock, place, false);
        return;
    }
    game_mind_set_goal(mind, block);
    game_task_find_free_place(cpu, task, beside, unit, place, 512, block, half_size);
    const Vector offset = way(*place, *beside);
    near->set(s16(place->x + (offset.x >> 1)), s16(place->y + (offset.y >> 1)), s16(place->z + (offset.z >> 1)));
    game_task_create_at(cpu, task, kTravelToPoint, near, false);
    game_task_create_at(cpu, task, kTravelToPoint, beside, false);
    game_task_create(cpu, task, kTravelWaits);
}

void go_to_own_cell(CpuState& cpu, Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    const StackLocal<Point> cell(cpu), beside(cpu);
    game_task_base_cell_centre(task, cell, unit, eng_team_member_slot(unit->owner, unit));
    game_task_find_free_place(cpu, task, beside, unit, cell, 768, {}, {});
    game_task_create_at(cpu, task, kTravelToPoint, beside, false);
}

bool game_task_building_plan(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    switch (task->entry->id) {
        case kGoesToBlock: go_to_block(cpu, task); return true;
        case kGoesToOwnCell: go_to_own_cell(cpu, task); return true;
        case kGoesToPoint:
            game_task_create(cpu, task, kDropsLoad);
            game_task_create_at(cpu, task, kTravelToPoint, FIELD(mind, goal_point), false);
            return true;
        case kTurnsToBlock: game_mind_set_goal(mind, mind->wanted_block); break;
    }
    task->status &= ~kTaskIsUnplanned;
    return true;
}

// --- A frame of it ---------------------------------------------------------------------------------

void turn_to_block(Ptr<Task> task) {
    game_mind_release_input(task->mind);
    game_task_steer_to_object(task, task->mind->unit, task->mind->wanted_block, false);
}

// At the height of a jump, or when the time is nearly over.
void jump_and_throw(CpuState& cpu, Ptr<Task> task, bool aims) {
    constexpr s16 kLastFrames = 2;
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    if (!(unit->object_flags & kObjectJumps)) {
        unit->input.buttons |= kButtonJump;
    } else if (unit->velocity.y >= 0 || task->time_left == kLastFrames) {
        const StackLocal<Point> direction(cpu);
        store(*direction, way(unit->position, mind->goal_point));
        if (aims) game_task_steer_toward(task, direction);
        unit->input.buttons |= kButtonUse;
    }
}

void choose_crate(CpuState& cpu, Ptr<Task> task) {
    constexpr u32 kFarthest = 6144 * 6144;
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<WorldObject> crate = game_task_nearest_of_kinds(cpu, task, mind->unit, 1 << kCategoryCrate, 0, kFarthest);
    game_mind_set_wanted_crate(mind, crate.as<Crate>());
    game_mind_set_goal(mind, mind->wanted_crate);
}

bool game_task_building_act(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    switch (const u16 id = task->entry->id) {
        case kPutsDown:
        case kDrops: unit->input.buttons |= unit->carrier ? kButtonLeave : kButtonUse; return true;
        case kTakes:
            unit->input.buttons |= kButtonUse;
            game_mind_set_goal(mind, mind->wanted_block);
            return true;
        case kTurnsToBlock: turn_to_block(task); return true;
        case kThrowsAtPoint:
        case kThrows: jump_and_throw(cpu, task, id == kThrowsAtPoint); return true;
        case kPlansCell: eng_team_build_plan(cpu, unit->owner, unit, mind); break;
        case kDoesSpecial:
            turn_to_block(task);
            unit->input.buttons |= kButtonSpecial;
            break;
        case kChoosesCrate: choose_crate(cpu, task); break;
        default: game_mind_release_input(mind);
    }
    task_end(cpu, task, true);
    return true;
}

bool carries_nothing(Ptr<Actor> unit) {
    if (unit->carrier) return unit->carrier->cargo_count == 0;
    return !eng_unit_carries_block(unit) && !unit->partner;
}

bool game_task_building_is_done(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    switch (task->entry->id) {
        case kPutsDown: return !unit->block || game_base_block_at(unit->owner->base, u32(mind->next_build_cell));
        case kTakes:
            if (!unit->block) return false;
            game_mind_set_goal(mind, unit->block);
            return true;
        case kTurnsToBlock: return game_block_lies_ahead(cpu, mind->wanted_block, unit);
        case kDrops:
        case kThrowsAtPoint:
        case kThrows: return carries_nothing(unit);
    }
    return false;
}

// --- Whether it still makes sense ------------------------------------------------------------------

constexpr auto building_valid_cases = case_table<kGame, 0x800C2960, 34>;  // by entry id - 45

bool game_task_building_is_valid(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    enum : u32 {
        kReachesCell = 0x800D2F78_case,
        kHasCell = 0x800D2FA8_case,
        kBlockIsFree = 0x800D2FC4_case,
        kHandsAreFree = 0x800D2FF0_case,
        kSmallBlockIsFree = 0x800D300C_case,
        kHasCargo = 0x800D3054_case,  // when it rides
        kAlways = 0x800D3080_case
    };
    constexpr u16 kFirst = 45, kLast = 78;
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<Block> block = mind->wanted_block;
    const bool is_free = block && !(block->object_flags & kObjectIsHeld);
    const u16 id = task->entry->id;
    if (id < kFirst || id > kLast) return true;
    switch (const u32 which = building_valid_cases[id - kFirst]) {
        case kReachesCell:
            return mind->build_cell != -1 && eng_unit_reaches_base_cell(cpu, unit, u32(mind->build_cell));
        case kHasCell: return mind->build_cell != -1;
        case kBlockIsFree: return is_free;
        case kHandsAreFree: return !eng_unit_carries_block(unit);
        case kSmallBlockIsFree:
            if (is_free && block->size == kOneCell) return true;
            game_mind_set_wanted_block(mind, {});
            return false;
        case kHasCargo: return !unit->carrier || unit->carrier->cargo_count;
        default: log_once("building", "tasks: no condition for id %u (%08X)\n", id, which); [[fallthrough]];
        case kAlways: return true;
    }
}

// --- Stuck -----------------------------------------------------------------------------------------

bool game_task_building_is_stuck(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const u16 id = task->entry->id;
    bool is_stuck = true;
    if (id == kTurnsToBlock) {
        is_stuck = eng_object_is_inside(cpu, unit, mind->wanted_block);
    } else if (id != kPutsDown) {
        is_stuck = eng_object_way_moved(unit) < unit->speed;
        task->time_left += is_stuck ? 1 : -1;
    }
    mind->stuck_count = is_stuck ? mind->stuck_count + 1 : 0;
    return is_stuck;
}

// Who cannot put its block down steps back before it gives up.
bool game_task_building_get_free(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    constexpr u32 kStepsBack = 4, kGivesUp = 13;
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const u16 id = task->entry->id;
    if (id == kPutsDown && mind->stuck_count >= kStepsBack) {
        if (mind->stuck_count >= kGivesUp) return false;
        unit->input.buttons |= kButtonAim;
        unit->input.stick_z = -127;
        return true;
    }
    if (id == kTurnsToBlock && eng_object_is_inside(cpu, unit, mind->wanted_block)) {
        game_task_step_away_from_point(task, unit, FIELD(mind->wanted_block.get(), position));
        return true;
    }
    return game_task_steer_free(cpu, task);
}

// --- What the team builds --------------------------------------------------------------------------

void build(Ptr<Team> team, Ptr<Actor> unit, s32 item) {
    team->builder = unit;
    team->building_item = item;
}

// Those that have a second form, seven further on
void build_second_form(Ptr<Team> team) {
    const s32 item = team->building_item;
    if ((item >= 0 && item < 8) || item == 11) team->building_item = item + 7;
}

bool game_task_choose_building(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = task->mind->unit;
    const Ptr<Team> team = unit->owner;
    switch (task->entry->id) {
        case 71: build(team, unit, 0); break;
        case 72: build(team, unit, 1); break;
        case 73: build(team, unit, 2); break;
        case 82: build(team, unit, 3); break;
        case 74: build(team, unit, 6); break;
        case 83: build(team, unit, 7); break;
        case 89: build(team, unit, 11); break;
        case 396: eng_team_start_item(cpu, team, unit); break;
        case 397: eng_team_build_freely(cpu, team, true); break;
        case 398: eng_team_build_freely(cpu, team, false); break;
        case 414: build_second_form(team); break;
    }
    return task_end(cpu, task, true);
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800D2540, translated<task_destruct<building_task_vtable>>},
    {0x800D2590, translated<game_task_building_start>},
    {0x800D2624, translated<game_task_building_plan>},
    {0x800D2984, translated<game_task_building_act>},
    {0x800D2C5C, translated<game_task_building_is_done>},
    {0x800D2E2C, translated<game_task_building_is_stuck>},
    {0x800D2F30, translated<game_task_building_is_valid>},
    {0x800D3094, translated<game_task_building_get_free>},
    {0x800D3224, translated<task_destruct<choose_building_task_vtable>>},
    {0x800D3274, translated<game_task_choose_building>},
});
