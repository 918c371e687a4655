// Tasks that choose a crate, scenery, a carrier or what is aimed at, or take the target as one of these.
#include "battle/areas/areas.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/player.h"
#include "battle/minds/memory.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/searches.h"
#include "battle/minds/tasks/tasks.h"
#include "battle/objects/crate_drops.h"
#include "battle/objects/crates.h"
#include "battle/objects/scenery_setup.h"
#include "battle/objects/searches.h"
#include "battle/units/aiming.h"
#include "battle/views/view.h"

namespace {

// --- A crate ---------------------------------------------------------------------------------------

constexpr u16 kChoosesCrate = 418;

// Entry 418 needs at least one drop point; other entries pass without looking at the count.
bool game_task_choose_crate_is_valid(Ptr<Task> task) { return task->entry->id != kChoosesCrate || *drop_point_count; }

bool game_task_choose_crate(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    constexpr u32 kWithEffect = 8;
    const Ptr<UnitMind> mind = task->mind;
    // Other entries leave the found crate as it was and merely end the task. The search result is
    // handed on unchecked, so whatever it returns for no crate reaches the mind too.
    if (task->entry->id == kChoosesCrate)
        game_mind_set_found_crate(mind, eng_crate_search(FIELD(mind->unit.get(), position), kWithEffect));
    return task_end(cpu, task, true);
}

// --- Scenery ---------------------------------------------------------------------------------------

enum SceneryId : u16 {  // of entries
    kChoosesGoal = 86,
    kChoosesOtherGoal = 87,
    kChoosesOwnBuilding = 185,
    kChoosesNearest = 422,
    kChoosesTargetsBuilding = 423,
    kChoosesTarget = 469,
    kForgetsScenery = 555
};

// Two entries have a condition. The unit's own building needs a unit of the plain kind whose owner
// has a base; the target's building needs a target of that kind, because game_task_choose_scenery
// then treats the target as an Actor. The others are valid even without a target.
bool game_task_choose_scenery_is_valid(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = task->mind->unit;
    const Ptr<WorldObject> target = task->mind->target;
    switch (task->entry->id) {
        case kChoosesOwnBuilding: return object_detail(cpu, unit) == kDetailUnit && unit->owner->base;
        // The target is tested first, so object_detail is not asked about an empty pointer.
        case kChoosesTargetsBuilding: return target && object_detail(cpu, target) == kDetailUnit;
    }
    return true;
}

bool game_task_choose_scenery(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    // Both goal entries search from the unit's position and differ in nothing but the flag.
    const auto nearest = [&](u32 flag) { return eng_scenery_find(FIELD(unit, position), flag, {}, true); };
    switch (task->entry->id) {
        case kChoosesGoal: game_mind_set_scenery(mind, nearest(kSceneryIsGoal)); break;
        case kChoosesOtherGoal: game_mind_set_scenery(mind, nearest(kSceneryIsOtherGoal)); break;
        case kChoosesOwnBuilding:
            game_mind_set_scenery(mind, building_of(unit));
            // The goal is read back from chosen_scenery, so this has to follow the call that sets
            // it.
            game_mind_set_goal(mind, mind->chosen_scenery);
            break;
        case kChoosesNearest:
            // The search takes a set of categories, one bit for each, hence the shift.
            game_mind_set_scenery(mind, game_task_nearest_in_sectors(task, 1 << kCategoryScenery));
            break;
        case kChoosesTargetsBuilding: game_mind_set_scenery(mind, building_of(mind->target.as<Actor>())); break;
        case kChoosesTarget: game_mind_set_scenery(mind, mind->target); break;
        // An empty pointer stands for no chosen scenery.
        case kForgetsScenery: game_mind_set_scenery(mind, {}); break;
    }
    return task_end(cpu, task, true);
}

// --- A carrier -------------------------------------------------------------------------------------

constexpr u16 kTakesTargetAsCarrier = 181;

// Entry 181 alone depends on the target: it must exist and be a map object, since
// game_task_choose_carrier casts it to MapObject without looking. The remaining entries search by
// kind or clear the choice.
bool game_task_choose_carrier_is_valid(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<WorldObject> target = task->mind->target;
    return task->entry->id != kTakesTargetAsCarrier || (target && object_category(cpu, target) == kCategoryMapObject);
}

bool game_task_choose_carrier(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    // Sets of kinds hold one bit for each kind number, so they can be joined with |. Wheels are
    // part of kOnGround, but turrets belong to neither kOnGround nor kInAir and must be added by
    // name.
    constexpr u32 kWheels = 1 << kKindCar | 1 << kKindBike, kTurrets = 1 << kKindGunTurret;
    constexpr u32 kOnGround =
        kWheels | 1 << kKindTank | 1 << kKindWalker | 1 << kKindHovercraft | 1 << kKindGiantWalker;
    constexpr u32 kInAir = 1 << kKindPlane | 1 << kKindFloater | 1 << kKindHelicopter | 1 << kKindHelicopter2;
    const Ptr<UnitMind> mind = task->mind;
    // Searches start at the unit's position. Entry 84 is the one that passes true for also_ridden;
    // the others keep the default.
    const auto choose = [&](u32 kinds, bool also_ridden = false) {
        const Ptr<ShortVector> position = FIELD(mind->unit.get(), position);
        game_mind_set_wanted_carrier(mind, game_map_object_nearest_of_kinds(position, kinds, {}, also_ridden));
    };
    switch (task->entry->id) {
        case 84: choose(kWheels, true); break;
        // Ground and air without turrets, whereas 618 takes ground and turrets without air.
        case 613: choose(kOnGround | kInAir); break;
        case 614: choose(kTurrets); break;
        case 617: choose(kOnGround); break;
        case 618: choose(kOnGround | kTurrets); break;
        // Clears the wish for a carrier. An id that has no case leaves the earlier wish in place.
        case 674: game_mind_set_wanted_carrier(mind, {}); break;
        case kTakesTargetAsCarrier: game_mind_set_wanted_carrier(mind, mind->target.as<MapObject>()); break;
    }
    return task_end(cpu, task, true);
}

// --- The target becomes the chosen unit, crate, block or carrier -------------------------------------

template <auto set, class Object>
bool take_target(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    set(task->mind, task->mind->target.as<Object>());
    return task_end(cpu, task, true);
}
// Each line pairs a setter with the class that the target is cast to. take_target does not look at
// the target's category, so the matching check below has to pass before it runs, and the class and
// category must be changed together.
constexpr auto game_task_target_chosen_unit = take_target<game_mind_set_other_unit, Actor>;
constexpr auto game_task_target_chosen_crate = take_target<game_mind_set_wanted_crate, Crate>;
constexpr auto game_task_target_chosen_block = take_target<game_mind_set_wanted_block, Block>;
constexpr auto game_task_target_chosen_carrier = take_target<game_mind_set_wanted_carrier, MapObject>;

template <ObjectCategory category>
bool has_target(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<WorldObject> target = task->mind->target;
    // No target counts as the wrong category, and object_category is not called for it.
    return target && object_category(cpu, target) == category;
}
constexpr auto game_task_target_is_crate = has_target<kCategoryCrate>;
constexpr auto game_task_target_is_block = has_target<kCategoryBlock>;
constexpr auto game_task_target_is_carrier = has_target<kCategoryMapObject>;

// Goes by detail rather than category, unlike has_target, because three different details count as
// a unit that can be chosen.
bool game_task_target_is_unit(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<WorldObject> target = task->mind->target;
    if (!target) return false;
    const u32 detail = object_detail(cpu, target);
    return detail == kDetailUnit || detail == kDetailLargeUnit || detail == kDetailPlacedUnit;
}

// --- What the unit aims at, the player points at or lies ahead ---------------------------------------

constexpr u32 kAimedAt = 1 << kCategoryUnit | 1 << kCategoryBlock | 1 << kCategoryMapObject | 1 << kCategoryScenery;

// Looks ahead of the unit for something of the kinds in kAimedAt. The owner is followed without a
// test, so the unit must have one.
Ptr<WorldObject> object_ahead(CpuState& cpu, Ptr<Actor> unit) {
    constexpr s16 kHalfAngle = 341;
    const Ptr<WorldObject> found =
        eng_find_object_ahead(cpu, unit, 3584, 0, kHalfAngle, kAimedAt, unit->owner->base, {});
    // The unit itself stands in when nothing lies ahead, so the result is not empty and the caller
    // ends up with the unit as its own target.
    return found ? found : unit;
}

// Scenery in an area stands for a place.
bool is_place(CpuState& cpu, Ptr<WorldObject> object) {
    // The category comes first because the flags can be read as Scenery only after it matches.
    // Buildings, and scenery outside every area, remain objects to target.
    return object_category(cpu, object) == kCategoryScenery && !(object.as<Scenery>()->flags & kSceneryIsBuilding) &&
           !areas_at(FIELD(object, position)).empty();
}

// Tries three sources in order: the unit's own target while aiming, what the player's camera looks
// at, then what lies ahead. The outcome is either a target or a goal point with the target
// cleared.
bool game_task_choose_what_is_aimed_at(CpuState& cpu, Ptr<Task> task) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = task->mind;
    const Ptr<Actor> unit = mind->unit;
    Ptr<WorldObject> object;
    // This is the target of the unit, not of the mind. Aiming without one falls through to the
    // next sources.
    if (unit->target && unit->input.buttons & kButtonAim) {
        object = unit->target;
    } else if (unit->input.buttons & kButtonLook && unit->player) {
        // The point looked at serves twice: as the centre of the pick and, if nothing is picked,
        // as the goal point.
        const Ptr<Point> centre = FIELD(unit->player->camera.get(), look_at);
        object = eng_view_pick_object(cpu, unit->player, kAimedAt, centre);
        if (!object) game_mind_set_goal_point(mind, centre);
    } else {
        object = object_ahead(cpu, unit);
    }
    // A place is remembered by its position; the object is then emptied so that the scenery does
    // not become the target as well.
    if (object && is_place(cpu, object)) {
        game_mind_set_goal_point(mind, FIELD(object, position));
        object = {};
    }
    // Reached from every branch, so an old target is replaced or cleared each time. The goal point
    // keeps its old value when an object was chosen.
    game_mind_set_target(mind, object);
    return task_end(cpu, task, true);
}

// Checks are registered beside the act they guard. Several acts cast the target on the strength of
// that check, so the two must stay matched.
const TranslatedFunctions functions(kGame, {
    {0x800DE0EC, translated<task_destruct<choose_crate_task_vtable>>},
    {0x800DE13C, translated<game_task_choose_crate_is_valid>},
    {0x800DE168, translated<game_task_choose_crate>},
    {0x800DE1DC, translated<task_destruct<choose_scenery_task_vtable>>},
    {0x800DE22C, translated<game_task_choose_scenery_is_valid>},
    {0x800DE340, translated<game_task_choose_scenery>},
    {0x800DE4F0, translated<task_destruct<target_unit_task_vtable>>},
    {0x800DE540, translated<game_task_target_chosen_unit>},
    {0x800DE590, translated<game_task_target_is_unit>},
    {0x800DE604, translated<task_destruct<target_crate_task_vtable>>},
    {0x800DE654, translated<game_task_target_chosen_crate>},
    {0x800DE6A4, translated<game_task_target_is_crate>},
    {0x800DE6F8, translated<task_destruct<target_block_task_vtable>>},
    {0x800DE748, translated<game_task_target_chosen_block>},
    {0x800DE798, translated<game_task_target_is_block>},
    {0x800DE7EC, translated<task_destruct<target_carrier_task_vtable>>},
    {0x800DE83C, translated<game_task_target_chosen_carrier>},
    {0x800DE88C, translated<game_task_target_is_carrier>},
    {0x800DE8E0, translated<task_destruct<choose_aimed_task_vtable>>},
    {0x800DE930, translated<game_task_choose_what_is_aimed_at>},
    {0x800DEAB4, translated<task_destruct<choose_carrier_task_vtable>>},
    {0x800DEB04, translated<game_task_choose_carrier_is_valid>},
    {0x800DEB7C, translated<game_task_choose_carrier>},
});

}  // namespace
