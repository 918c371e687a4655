/*
 * Makes a unit turn to things, judge whether it can hit them, and attack. When a fight starts, a
 * way to attack is chosen from what the target is, and each run of the attack then turns that mode
 * into buttons and stick values. The mode, the weaving times and the target live in the mind,
 * which carries them from one run to the next. The turn and fight tasks split their work into
 * starting, acting, testing for the end or for validity, and getting free, and choose by the
 * entry's number in each.
 */
#include "battle/minds/tasks/fighting.h"

#include "battle/map_objects/seats.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/scoring/measures.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/searches.h"
#include "battle/minds/tasks/steering.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/minds/tasks/travel.h"
#include "battle/objects/condition.h"
#include "battle/shapes/overlaps.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/searches.h"
#include "battle/units/aiming.h"
#include "battle/units/carrying.h"
#include "battle/weapons/shot.h"
#include "battle/weapons/weapons.h"
#include "console/image_tables.h"
#include "host/log.h"

// --- Reach -----------------------------------------------------------------------------------------

u32 game_mind_weapon_reach(Ptr<UnitMind> mind) {
    // The last resort: it holds without a weapon, and also when the weapon's type has no reach and
    // its shot has a search range of 0.
    constexpr u32 kOfBlows = 272;
    const Ptr<Actor> unit = mind->unit;
    Ptr<Weapon> weapon = unit->weapon;
    // The first mounted weapon of the carrier goes before the unit's own. If that slot is empty,
    // the unit's weapon stays, which may be none.
    if (unit->carrier && unit->carrier->mounted_weapons[0]) weapon = unit->carrier->mounted_weapons[0];
    if (!weapon) return kOfBlows;
    // The shot is read only if the type gives no reach of its own, so a type with a reach never
    // gets as far as its shot.
    if (weapon->type->reach) return weapon->type->reach;
    const u16 range = weapon->type->shot->search_range;
    return range ? range : kOfBlows;
}

namespace {

// Here the unit's own weapon goes first, unlike in game_mind_weapon_reach, where the carrier's
// mounted one does. The result is null if neither has a weapon.
Ptr<Weapon> weapon_of(Ptr<Actor> unit) {
    return unit->weapon || !unit->carrier ? unit->weapon.get() : unit->carrier->weapon.get();
}

// Where the unit's reach is measured from. Null: it touches the target.
Ptr<ShortVector> game_mind_reach_point(Ptr<UnitMind>, Ptr<Actor> unit, Ptr<WorldObject> target) {
    if (const Ptr<Weapon> weapon = weapon_of(unit)) return FIELD(weapon, muzzle_point);
    // Null is no failure: an unarmed unit that touches its target needs no measuring, and
    // game_mind_target_in_reach takes null as in reach.
    if (target && unit->touched == target) return {};
    return FIELD(unit, position);
}

}  // namespace

s32 game_mind_target_in_reach(CpuState& cpu, Ptr<UnitMind> mind, u32 scale) {
    cpu_enter(cpu);
    constexpr s32 kInReach = 1, kOutOfReach = 0, kTooClose = -1;
    // The target must be set, since its shape is read without a test. The result has three values,
    // and kTooClose is -1, so callers must compare with 1 and not take it as a truth value.
    const Ptr<Actor> unit = mind->unit;
    const Ptr<WorldObject> target = mind->target;
    const Ptr<ShortVector> start = game_mind_reach_point(mind, unit, target);
    if (!start) return kInReach;
    const Vector offset = way(target->shape.centre, *start);
    // Squares are compared, which saves the root. Height counts only for a unit in a carrier; on
    // foot, a target far above is as near as the ground below it.
    const u32 distance = square(offset.x) + square(offset.z) + (unit->carrier ? square(offset.y) : 0);

    u32 reach = game_mind_weapon_reach(mind);
    // The scale is in sixteenths, and 0 leaves the reach alone: a reach of 272 with a scale of 24
    // becomes 408.
    if (scale) reach = reach * scale / 16;
    if (reach * reach < distance) return kOutOfReach;
    if (unit->weapon) {
        const u32 least = game_weapon_near_range(unit->weapon);
        // The margin is added to the square, not to the distance. A near range of 100 gives 10000
        // + 4096 = 14096, so a target nearer than about 118 is too close; with a near range of 0
        // the limit is 64.
        if (distance < least * least + 64 * 64) return kTooClose;
    }

    // Only the team's own building can block the shot here. Without a base or a building the
    // distance alone decides.
    const Ptr<TeamBase> base = unit->owner->base;
    if (!base || !base->building) return kInReach;
    const bool own_building_is_between = eng_shape_hit_segment(cpu, FIELD(base->building.get(), shape),
                                                               FIELD(unit, position), FIELD(target, position), {});
    return own_building_is_between ? kOutOfReach : kInReach;
}

bool target_can_be_seen(CpuState& cpu, Ptr<UnitMind> mind) {
    const Ptr<WorldObject> target = mind->target;
    if (!target) return false;
    const u32 category = object_category(cpu, target);
    // Things other than units and map objects count as seen without a test for hiding.
    if (category != kCategoryUnit && category != kCategoryMapObject) return true;
    if (!object_is_hidden_from(cpu, target.as<HoldingObject>(), mind->unit, false)) return true;
    // This test also changes the mind: a hidden target is forgotten, so whoever asks must read
    // mind->target again afterwards.
    game_mind_set_target(mind, {});
    return false;
}

namespace {

// --- How to attack ---------------------------------------------------------------------------------

void weave(Ptr<UnitMind> mind) {
    mind->attack_mode = kAttackWeaves | kAttackWeavesBack;
    // The first stretch is half a period, so that the unit swings about the place where it began:
    // 15 runs to one side, then 30 to the other, then 30 back.
    mind->weave_time = 15;
    mind->weave_period = 30;
}

void game_mind_choose_attack(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    constexpr s32 kHigh = 512;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<WorldObject> target = mind->target;
    // Mode 0 is a valid result: it stays for a missing target and for most carriers, and
    // game_mind_attack then simply fires.
    mind->attack_mode = 0;
    if (!target) return;
    if (unit->carrier) {
        if (unit->carrier->type_number == kPullingTankId && object_detail(cpu, target) == kDetailLargeUnit)
            mind->attack_mode = kAttackPulls;
        return;
    }
    switch (object_detail(cpu, target)) {
        case kDetailUnit:
        case kDetailPlacedUnit: return weave(mind);
        case kDetailMapObject:
            // A map object that has a weapon itself is attacked by jumping, one without from a
            // standstill.
            mind->attack_mode = target.as<MapObject>()->weapon ? kAttackJumps : kAttackStands;
            return;
        case kDetailScenery:
            // Height grows toward negative y. For a unit at y 0, scenery at -600 is high enough to
            // jump for, while at exactly -512 the unit still stands.
            mind->attack_mode = target->position.y < unit->position.y - kHigh ? kAttackJumps : kAttackStands;
            return;
    }
    mind->attack_mode = kAttackStands;
}

u32 step_aside(Ptr<UnitMind> mind, u32 mode) {
    UnitInput& input = mind->unit->input;
    // This replaces all buttons, so whatever was pressed earlier in the same run is lost.
    input.buttons = kButtonFire | kButtonAim;
    if (mind->weave_time == 0) {
        const bool went_back = mode & kAttackWeavesBack;
        // Both direction bits go before one is set, so that the two never stand together after a
        // change. The time is filled up again here and counted down below in the same run.
        mode &= ~(kAttackWeavesBack | kAttackWeavesForth);
        mode |= went_back ? kAttackWeavesForth : kAttackWeavesBack;
        mind->weave_time = mind->weave_period;
    }
    mind->weave_time -= 1;
    input.stick_x = mode & kAttackWeavesBack ? s16(-127) : s16(127);
    return mode;
}

// Fires once in each jump, on the way down.
u32 jump_and_fire(Ptr<Actor> unit, u32 mode) {
    // On the ground the unit presses jump and clears the mark of the last shot, which makes it
    // ready to fire once in the coming jump. The mark lives in attack_mode between runs.
    if (!(unit->object_flags & kObjectJumps)) {
        unit->input.buttons |= kButtonJump;
        return mode & ~kAttackHasPressed;
    }
    // A negative y velocity means that it still rises, so it waits.
    if (mode & kAttackHasPressed || unit->velocity.y < 0) return mode;
    unit->input.buttons |= kButtonFire;
    return mode | kAttackHasPressed;
}

constexpr auto attack_mode_cases = case_table<kGame, 0x800C2198, 16>;  // by attack_mode - 1

// What game_mind_choose_attack chooses here is overwritten: only the times for weaving stay.
void game_mind_attack(CpuState& cpu, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    enum : u32 {
        kFires = 0x800CBA00_case,
        kWeaves = 0x800CB8DC_case,
        kThrowsBlock = 0x800CB95C_case,
        kJumps = 0x800CB974_case,
        kPulls = 0x800CB9D0_case
    };
    const Ptr<Actor> unit = mind->unit;
    u32 mode = mind->attack_mode;
    // A unit with a block throws it whatever mode was chosen, unless it jumps already, and
    // throwing ends in the same jump and shot. The assignment also drops the flag bits, so while
    // the block is held the mark of the last shot does not last into the next run.
    if (eng_unit_carries_block(unit) && (mode & 0xFFFF) != kAttackJumps) mode = kAttackThrows;

    // The low 16 bits hold the way to attack. Mode 1 reads the first case and mode 16 the last;
    // mode 0 wraps round to a huge unsigned number, fails the test against 16 and so comes to
    // plain firing.
    const u32 number = (mode & 0xFFFF) - 1;
    switch (const u32 which = number < 16 ? u32(attack_mode_cases[number]) : u32(kFires)) {
        case kWeaves: mode = step_aside(mind, mode); break;
        case kThrowsBlock:
            if (!eng_unit_carries_block(unit)) game_mind_choose_attack(cpu, mind);
            [[fallthrough]];
        case kJumps: mode = jump_and_fire(unit, mode); break;
        case kPulls:
            // Fire is pressed only until the carrier pulls somebody, and then left alone.
            if (unit->carrier && !carrier_pulls_somebody(unit->carrier)) unit->input.buttons |= kButtonFire;
            break;
        default: log_once("attack", "tasks: no way to attack for mode %u (%08X)\n", mode, which); break;
        case kFires: unit->input.buttons = kButtonFire;
    }
    mind->attack_mode = mode;
}

}  // namespace

// --- Turning ---------------------------------------------------------------------------------------

enum TurnNumber : u16 {  // of entries
    kTurnsToOther = 73,
    kPressesFire = 74,
    kTurnsToTarget = 183,
    kTurnsToCell = 226,
    kTurnsAwayFromOther = 245,
    kTurnsAwayFromTarget = 246
};

void game_task_turn_start(Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    // Binding must come first, because the next line reads task->entry.
    game_task_bind_entry(task, entry, mind);
    if (task->entry->number == kTurnsToCell) task->time_left = 15;
}

namespace {

bool game_task_turn_act(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    switch (task->entry->number) {
        case kTurnsToOther: game_task_steer_to_object(task, unit, mind->other_unit, false); break;
        // This one is over within a single run, and so does not appear in game_task_turn_is_done.
        case kPressesFire: unit->input.buttons |= kButtonFire; return task_end(cpu, task, true);
        case kTurnsToTarget:
            game_task_steer_to_object(task, unit, mind->target, false);
            unit->holder_flags |= kHolderKeepsThrottle;
            eng_unit_set_target(cpu, unit, mind->target);
            break;
        case kTurnsToCell:
            game_task_steer_to_base_cell(cpu, task, unit);
            unit->holder_flags |= kHolderKeepsThrottle;
            break;
        case kTurnsAwayFromOther: game_task_steer_to_object(task, unit, mind->other_unit, true); break;
        case kTurnsAwayFromTarget:
            game_task_steer_to_object(task, unit, mind->target, true);
            unit->holder_flags |= kHolderKeepsThrottle;
            break;
    }
    return true;
}

bool game_task_turn_is_done(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    switch (task->entry->number) {
        case kTurnsToOther: return game_task_object_in_view(task, unit, mind->other_unit, false);
        case kTurnsToTarget:
            // The unit's target is set here as well as while turning, so it is up to date even
            // when the task is tested without another turn.
            eng_unit_set_target(cpu, unit, mind->target);
            return game_task_object_in_view(task, unit, mind->target, false);
        case kTurnsToCell:
            // Without a cell there is nothing to turn to, and the task counts as done. Reaching
            // either the present cell or the next one is enough.
            return mind->build_cell == -1 || eng_unit_reaches_base_cell(cpu, unit, u32(mind->build_cell)) ||
                   eng_unit_reaches_base_cell(cpu, unit, u32(mind->next_build_cell));
        case kTurnsAwayFromOther: return game_task_object_in_view(task, unit, mind->other_unit, true);
        case kTurnsAwayFromTarget: return game_task_object_in_view(task, unit, mind->target, true);
    }
    return false;
}

// Each turn needs the thing it refers to; pressing fire needs nothing and is valid at any time.
bool game_task_turn_is_valid(Ptr<Task> task) {
    switch (task->entry->number) {
        case kTurnsToOther:
        case kTurnsAwayFromOther: return bool(task->mind->other_unit);
        case kTurnsToTarget:
        case kTurnsAwayFromTarget: return bool(task->mind->target);
        case kTurnsToCell: return task->mind->build_cell != -1;
    }
    return true;
}

// Who turns to a cell steps back after a while.
bool game_task_turn_is_stuck(Ptr<Task> task) {
    // The answer depends on the number alone, not on how the unit moves. For a cell the count
    // grows with each call; any other turn sets it back to 0.
    const bool counts = task->entry->number == kTurnsToCell;
    task->mind->stuck_count = counts ? task->mind->stuck_count + 1 : 0;
    return counts;
}
bool game_task_turn_get_free(Ptr<Task> task) {
    UnitInput& input = task->mind->unit->input;
    // Other turns leave the input as it is and still report true.
    if (task->entry->number != kTurnsToCell) return true;
    input.buttons |= kButtonAim;
    input.stick_x = 0;
    input.stick_z = -127;
    return true;
}

// --- Fighting --------------------------------------------------------------------------------------

enum FightNumber : u16 {   // of entries
    kFightsCarrier = 101,  // while it is in reach
    kFights = 102,
    kAims = 103,  // the target becomes what it then aims at
    kPicksMember = 104,
    kPicksAttacker = 105,  // as the other unit
    kTargetsAttacker = 106,
    kTargetsScenery = 107,
    kForgetsTarget = 108,
    kFiresFirstWeapon = 217,  // of its carrier
    kFiresSecondWeapon = 218,
    kFiresSteppingBack = 227
};

}  // namespace

void game_task_fight_start(CpuState& cpu, Ptr<Task> task, u16 entry, Ptr<UnitMind> mind) {
    cpu_enter(cpu);
    game_task_bind_entry(task, entry, mind);
    switch (task->entry->number) {
        case kAims: task->time_left = 60; break;
        case kFightsCarrier:
        case kFights:
        case kFiresFirstWeapon:
        case kFiresSecondWeapon:
            task->time_left = 30;
            // The mode is chosen once, at the start. Later runs keep it and change only its flags
            // or switch to throwing, so a new target during the fight does not lead to a new
            // choice.
            game_mind_choose_attack(cpu, mind);
            break;
        case kFiresSteppingBack: task->time_left = frames_given(*task->entry); break;
    }
}

namespace {

// Does another task first.
void put_ahead(Ptr<Task> task, Ptr<Task> other) {
    // Puts the other task before this one among its siblings. The first sibling holds the parent
    // link, so if this task was the first, the link moves to the other one and is cleared here.
    const Ptr<TreeNode> parent = task->parent, previous = task->previous;
    other->parent = parent;
    other->next = task;
    other->previous = previous;
    if (previous) previous->next = other;
    if (parent) parent->child = other;
    task->previous = other;
    task->parent = {};
}

// It goes to the target and turns to it.
void close_in(Ptr<Task> task) {
    // Both go directly before the fight, so the later one comes between: travel, turn, fight. Each
    // record is tested by itself, so if one cannot be had, the other step is still put in.
    constexpr u16 kTurns = 136;  // an entry
    if (!is_task_entry(kTravelToTarget)) return;
    if (const Ptr<SharedTask> travel = game_task_alloc(0).as<SharedTask>())
        put_ahead(task, game_task_travel_construct(travel, true, kTravelToTarget, task->mind)->task);
    if (const Ptr<Task> turn = game_task_alloc(0)) {
        game_task_construct(turn);
        turn->vtable = turn_task_vtable;
        game_task_turn_start(turn, kTurns, task->mind);
        put_ahead(task, turn);
    }
}

void fight(CpuState& cpu, Ptr<Task> task) {
    constexpr s32 kIsCold = 90;  // by a degree or two
    game_mind_attack(cpu, task->mind);
    const Ptr<WorldObject> target = task->mind->target;  // none: it throws its block
    // The fight is not ended by this; it stays in the list behind the two new tasks.
    if (target && frozen_percent_64ths(target) >= kIsCold) close_in(task);
}

void fire_from_carrier(CpuState& cpu, Ptr<UnitMind> mind, u16 weapon) {
    if (const Ptr<MapObject> carrier = mind->unit->carrier) carrier->wanted_weapon = weapon;
    game_mind_attack(cpu, mind);
}

void aim(CpuState& cpu, Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    game_mind_release_input(mind);
    game_task_steer_to_object(task, unit, mind->target, false);
    eng_unit_set_target(cpu, unit, mind->target);
    // The target goes to the unit and comes back from it, so the mind ends up with whatever the
    // unit holds then, which may be another object or none. Steering must come before this, while
    // mind->target is still the one that was chosen.
    game_mind_set_target(mind, unit->target);
}

// What is done in a moment. False: the task takes longer.
bool choose(CpuState& cpu, Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    switch (task->entry->number) {
        case kAims: aim(cpu, task); return true;
        case kPicksMember: game_mind_set_other_unit(mind, eng_team_computers_member(unit->owner, unit)); return true;
        case kPicksAttacker:
            // The cast relies on game_task_fight_is_valid, which lets this entry through only if
            // the attacker is a unit.
            game_mind_set_other_unit(mind, mind->attacker.as<Actor>());
            game_mind_set_goal(mind, mind->other_unit);
            return true;
        case kTargetsAttacker:
            game_mind_set_target(mind, mind->attacker);
            game_mind_set_goal(mind, mind->target);
            return true;
        case kTargetsScenery:
            // The mask has a single bit set, so only scenery is searched. If there is none, the
            // target becomes null, which game_task_fight_is_done looks for.
            game_mind_set_target(mind, game_task_nearest_of_kinds(cpu, task, unit, 1 << kCategoryScenery, 0, 0));
            return true;
        case kForgetsTarget:
            game_mind_set_target(mind, {});
            game_mind_set_goal(mind, {});
            return true;
    }
    return false;
}

bool game_task_fight_act(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    UnitInput& input = task->mind->unit->input;
    switch (const u16 number = task->entry->number) {
        case kFightsCarrier:
        case kFights: fight(cpu, task); break;
        case kFiresFirstWeapon:
        case kFiresSecondWeapon: fire_from_carrier(cpu, task->mind, number == kFiresFirstWeapon ? 1 : 2); break;
        case kFiresSteppingBack:
            input.buttons |= kButtonFire | kButtonAim;
            input.stick_z = -127;
            break;
        default:
            // A choice made ends the task in the same run; a number that choose does not know
            // leaves it going.
            if (choose(cpu, task)) task_end(cpu, task, true);
    }
    return true;
}

// --- Whether the target is reached -----------------------------------------------------------------

bool sees_target(Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    return game_task_object_in_view(task, mind->unit, mind->target, false);
}

bool game_task_can_hit(CpuState& cpu, Ptr<Task> task, Ptr<WorldObject> object) {
    cpu_enter(cpu);
    // Made for comparing with a squared distance: 640 * 640 = 409600. The cast to u32 turns a
    // negative distance into a huge one, so it counts as far.
    constexpr s32 kNear = 640 * 640;
    const Ptr<Actor> unit = task->mind->unit;
    // A rider passes without any measuring, so the tests of state, reach and shots below concern
    // units on foot.
    if (unit->carrier) return true;
    if (!(unit->state & (kActorTargetIsNear | kActorTargetInArc))) return false;
    if (unit->weapon) {
        // Once the unit aims at this very object, reach alone does not do: too close counts as no
        // hit, and so do two shots or more.
        if (unit->target == object) return game_mind_target_in_reach(cpu, task->mind, 0) == 1 && unit->shots < 2;
        if (!(unit->state & kActorTargetIsNear)) return false;
        if (sees_target(task)) return true;
    } else if (u32(distance_ahead(unit, object)) < kNear) {
        unit->state |= kActorTargetIsNear;
        return sees_target(task);
    }
    // A failed look also takes back the mark of nearness. An armed unit that aims at something
    // else then gets no further than the test of that bit until it is set again.
    unit->state &= ~kActorTargetIsNear;
    return false;
}

// A carrier that nobody rides, or a unit that is dead, is no target any more.
bool is_beaten(CpuState& cpu, Ptr<WorldObject> target) {
    switch (object_detail(cpu, target)) {
        case kDetailMapObject: return game_carrier_seats_used(target.as<MapObject>()) == 0;
        case kDetailUnit: return target.as<Actor>()->state & (kActorIsDead | kActorIsGone);
    }
    // Other targets, such as scenery, are never beaten in this sense, so a fight with them ends
    // when they can no longer be hit.
    return false;
}

bool is_fight_over(CpuState& cpu, Ptr<Task> task) {
    const Ptr<UnitMind> mind = task->mind;
    // With no target to hit, the fight is over unless the unit still carries a block to throw.
    // This line also makes sure that is_beaten gets a target.
    if (!mind->target || !game_task_can_hit(cpu, task, mind->target)) return !eng_unit_carries_block(mind->unit);
    if (!is_beaten(cpu, mind->target)) return false;
    // Forgotten here so that what follows does not take up a beaten target again.
    game_mind_set_target(mind, {});
    return true;
}

bool game_task_fight_is_done(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    switch (task->entry->number) {
        case kFightsCarrier: return !game_task_can_hit(cpu, task, task->mind->target);
        case kFights:
        case kFiresFirstWeapon:
        case kFiresSecondWeapon: return is_fight_over(cpu, task);
        // The opposite of the fights above: aiming is done once the target can be hit, while
        // fighting a carrier is done once it cannot.
        case kAims: return game_task_can_hit(cpu, task, task->mind->target);
        case kTargetsScenery: return !task->mind->target;
    }
    return false;
}

bool game_task_fight_is_valid(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    const Ptr<WorldObject> target = mind->target, attacker = mind->attacker;
    switch (task->entry->number) {
        case kFiresFirstWeapon:
        case kFiresSecondWeapon:
            // Without a carrier there is no weapon to choose; otherwise the same rule holds as for
            // an ordinary fight.
            if (!unit->carrier) return false;
            [[fallthrough]];
        // A block is reason enough to go on, even with no target.
        case kFights: return eng_unit_carries_block(unit) || (target && game_task_can_hit(cpu, task, target));
        case kFightsCarrier:
            return eng_unit_carries_block(unit) || (target && object_category(cpu, target) == kCategoryMapObject &&
                                                    game_task_can_hit(cpu, task, target));
        case kAims: return target_can_be_seen(cpu, mind);
        // Stricter than the next case, since the attacker is to be used as a unit, while a target
        // may be an object of any kind. A unit that has hurt itself is left out in both.
        case kPicksAttacker: return attacker && attacker != unit && object_category(cpu, attacker) == kCategoryUnit;
        case kTargetsAttacker: return attacker && attacker != unit;
    }
    return true;
}

// --- In each other ---------------------------------------------------------------------------------

bool game_task_fight_is_stuck(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<WorldObject> unit = mind->unit, target = mind->target;
    // Raised first and set back below, so that it counts the calls in a row in which the two are
    // in each other. Only aiming is tested for this; the other numbers end at 0.
    mind->stuck_count += 1;
    if (task->entry->number == kAims &&
        (eng_object_is_inside(cpu, unit, target) || eng_object_is_inside(cpu, target, unit)))
        return true;
    mind->stuck_count = 0;
    return false;
}

bool game_task_fight_get_free(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = task->mind->unit;
    const Ptr<WorldObject> target = task->mind->target;
    const bool is_inside = eng_object_is_inside(cpu, unit, target);
    // Both directions are tested, as either one may be inside the other. If neither is, the
    // trouble is something else and the general way to get free takes over.
    if (!is_inside && !eng_object_is_inside(cpu, target, unit)) return game_task_steer_free(cpu, task);
    game_task_step_away_from_object(task, target);
    // The jump is added only if the target is inside the unit and not the unit inside the target.
    if (!is_inside) unit->input.buttons |= kButtonJump;
    return true;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800CB194, translated<game_mind_weapon_reach>},
    {0x800CB710, translated<game_mind_choose_attack>},
    {0x800CB864, translated<game_mind_attack>},
    {0x800CBA28, translated<game_mind_reach_point>},
    {0x800CBA88, translated<game_mind_target_in_reach>},
    {0x800D55A4, translated<task_destruct<turn_task_vtable>>},
    {0x800D55F4, translated<game_task_turn_start>},
    {0x800D5634, translated<game_task_turn_act>},
    {0x800D57F4, translated<game_task_turn_is_done>},
    {0x800D594C, translated<game_task_turn_is_valid>},
    {0x800D59F0, translated<game_task_turn_is_stuck>},
    {0x800D5A50, translated<game_task_turn_get_free>},
    {0x800D6314, translated<task_destruct<fight_task_vtable>>},
    {0x800D6364, translated<game_task_fight_start>},
    {0x800D643C, translated<game_task_fight_act>},
    {0x800D6850, translated<game_task_fight_is_done>},
    {0x800D69E4, translated<game_task_fight_is_valid>},
    {0x800D6C84, translated<game_task_fight_is_stuck>},
    {0x800D6D20, translated<game_task_fight_get_free>},
    {0x800D6DE0, translated<game_task_can_hit>},
});
