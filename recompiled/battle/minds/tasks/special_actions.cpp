#include "battle/minds/tasks/special_actions.h"

#include "battle/map_objects/giant_walker.h"
#include "battle/match/match.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/steering.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/minds/tasks/travel.h"
#include "battle/models/motions.h"
#include "battle/objects/scenery_frame.h"
#include "battle/objects/scenery_setup.h"
#include "battle/units/aiming.h"
#include "battle/units/carrying.h"
#include "battle/units/unit_type.h"

#include <cstdlib>

// --- What only some can do -------------------------------------------------------------------------

namespace {

enum SpecialId : u16 {  // of entries
    kChoosesByKind = 268,
    kInflatesPartner = 451,
    kFires = 452,
    kGrabs = 653,
    kLetsGo = 654,
    kUsesPortal = 662,
    kFliesToPoint = 664,
    kFliesToTarget = 665
};

}  // namespace

void game_task_special_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    game_task_bind_entry(task, entry, mind);
    switch (task->entry->id) {
        case kGrabs:
        case kLetsGo: task->time_left = 30; break;
        case kInflatesPartner: task->time_left = 150; break;
        case kFliesToPoint:
        case kFliesToTarget: task->time_left = 300; break;
    }
}

namespace {

Ptr<GiantWalker> giant_of(Ptr<Actor> unit) {
    const Ptr<MapObject> carrier = unit->carrier;
    return carrier && carrier->kind == kKindGiantWalker ? carrier.as<GiantWalker>() : Ptr<GiantWalker>{};
}

bool game_task_special_plan(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    constexpr u16 kPrepares = 171;
    if (task->entry->id != kChoosesByKind) {
        task->status &= ~kTaskIsUnplanned;
        return true;
    }
    switch (task->mind->unit->type->number) {
        case kUnitTosser:
        case kUnitMegaTosser: game_task_create(cpu, task, kFires); break;
        case kUnitPump:
        case kUnitMegaPump:  // what is made last comes first
            for (const u16 entry : {u16(kLetsGo), u16(kInflatesPartner), u16(kGrabs), u16(kTravelToTarget), kPrepares})
                game_task_create(cpu, task, entry);
            break;
    }
    return true;
}

// The last portal blows up; others lead to the next one.
bool use_portal(CpuState& cpu, Ptr<Actor> unit) {
    const Ptr<Scenery> portal = eng_scenery_find(FIELD(unit, position), kSceneryIsPortal, {}, false);
    const u32 portals = eng_scenery_count(kSceneryIsPortal);
    if (!portal) return false;
    if (object_is_hidden_from(cpu, unit, {}, false)) {
        if (portals < 2) eng_scenery_wreck(cpu, portal);
        else eng_portal_bring_out(cpu, portal, unit);
    }
    return object_is_hidden_from(cpu, unit, {}, false);
}

bool game_task_special_is_valid(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    switch (task->entry->id) {
        case kChoosesByKind:
        case kFires:
        case kFliesToPoint: return true;
        case kGrabs:
        case kFliesToTarget: return bool(mind->target);
        case kInflatesPartner:
        case kLetsGo: return bool(mind->unit->partner);
        case kUsesPortal: return use_portal(cpu, mind->unit);
    }
    return false;
}

bool has_landed(Ptr<GiantWalker> giant) {
    constexpr u32 kIdle = 0, kHasArrived = 2;
    if (!giant) return true;
    if (giant->flight_state != kHasArrived) return false;
    giant->flight_state = kIdle;
    return true;
}

bool game_task_special_is_done(Ptr<Task> task) {
    constexpr u16 kFull = 3895;
    const Ptr<Actor> unit = task->mind->unit, partner = unit->partner;
    switch (task->entry->id) {
        case kInflatesPartner: return partner && partner->inflation > kFull;
        case kGrabs: return bool(partner);
        case kLetsGo: return !partner;
        case kUsesPortal: return true;
        case kFliesToPoint:
        case kFliesToTarget: return has_landed(giant_of(unit));
    }
    return false;
}

bool game_task_special_act(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<GiantWalker> giant = giant_of(unit);
    switch (task->entry->id) {
        case kFires:
        case kLetsGo: unit->input.buttons |= kButtonFire; return true;
        case kInflatesPartner:  // a press in every other frame
            if (task->time_left & 1) unit->input.buttons |= kButtonSpecial;
            return true;
        case kGrabs:
            game_task_steer_to_object(task, unit, mind->target, false);
            unit->input.buttons |= kButtonFire;
            eng_unit_set_target(cpu, unit, mind->target);
            return true;
        case kUsesPortal: return true;
        case kFliesToPoint:
            if (giant) game_giant_fly_to_point(giant, FIELD(mind, goal_point));
            return true;
        case kFliesToTarget:
            if (giant) game_giant_fly_to_object(giant, mind->target);
            return true;
    }
    return false;
}

}  // namespace

// --- Motions ---------------------------------------------------------------------------------------

void game_task_motion_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    game_task_bind_entry(task, entry, mind);
    task->time_left = 90;
}

namespace {

Ptr<MotionEntry> motion_of(Ptr<Task> task) {
    const u32 number = task->entry->parameter;
    return eng_motion_of_category(task->mind->unit->type->motions, u16(number), u16(number >> 16));
}

// Both halves of the body play it.
bool game_task_motion_act(Ptr<Task> task) {
    const Ptr<Actor> unit = task->mind->unit;
    const Ptr<MotionEntry> motion = motion_of(task);
    for (u32 half = 0; half < 2; ++half) {
        unit->weapon_motion[half] = {};
        unit->motion[half] = motion;
        const u16 frame = u16(unit->frame[half]);
        if (frame < motion->first_frame || frame > motion->last_frame)
            unit->first_frame[half] = unit->frame[half] = s16(motion->first_frame);
        unit->last_frame[half] = s16(motion->last_frame);
        unit->action[half] = kActionIdles;
    }
    return true;
}

bool game_task_motion_is_valid(Ptr<Task> task) { return !eng_unit_carries_block(task->mind->unit); }

bool game_task_motion_is_done(Ptr<Task> task) {
    constexpr s32 kLastFrames = 3;
    const Ptr<Actor> unit = task->mind->unit;
    const Ptr<MotionEntry> motion = motion_of(task);
    const bool is_at_end =
        unit->motion[0] == motion && std::abs(s32(motion->last_frame) - s32(unit->frame[0])) < kLastFrames;
    if (!is_at_end && unit->velocity.x == 0 && unit->velocity.z == 0) return false;
    unit->last_posed = match_clock->frames;
    return true;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800D5C78, translated<task_destruct<special_task_vtable>>},
    {0x800D5CC8, translated<game_task_special_start>},
    {0x800D5D50, translated<game_task_special_plan>},
    {0x800D5E44, translated<game_task_special_is_valid>},
    {0x800D6034, translated<game_task_special_is_done>},
    {0x800D61A8, translated<game_task_special_act>},
    {0x800DECF0, translated<task_destruct<motion_task_vtable>>},
    {0x800DED40, translated<game_task_motion_start>},
    {0x800DED6C, translated<game_task_motion_act>},
    {0x800DEE50, translated<game_task_motion_is_valid>},
    {0x800DEE7C, translated<game_task_motion_is_done>},
});
