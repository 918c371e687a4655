#include "battle/units/placed_unit_actions.h"

#include "battle/blocks/contents.h"
#include "battle/blocks/motion.h"
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/level/placing.h"
#include "battle/match/match.h"
#include "battle/models/motions.h"
#include "battle/objects/condition.h"
#include "battle/objects/references.h"
#include "battle/objects/scenery_frame.h"
#include "battle/objects/searches.h"
#include "battle/shapes/placement.h"
#include "battle/shapes/shapes.h"
#include "battle/units/camouflage.h"
#include "battle/units/carrying.h"
#include "battle/units/collisions.h"
#include "battle/units/frame.h"
#include "battle/units/hits.h"
#include "battle/units/level_units.h"
#include "battle/units/unit_type.h"
#include "battle/units/voices.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/weapons.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_effects.h"

// --- Blows -------------------------------------------------------------------------------------------------

namespace {

// With one hand, and with the other if there is room for a second one
void strike_twice(CpuState& cpu, Ptr<PlacedUnit> unit, const Blow& blow) {
    if (unit_start_blow(cpu, unit, kPlainBlow, blow.nodes[0], blow.half))
        unit_start_blow(cpu, unit, kPlainBlow, blow.nodes[1], blow.half);
}

u16 strike_with_hands(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    strike_twice(cpu, unit, {kActionFirstBlow, {unit->hand_numbers[0], unit->hand_numbers[1]}, 0});
    return kActionFirstBlow;
}

u16 eng_placed_fighter_strike(CpuState& cpu, Ptr<PlacedUnit> unit) {
    const u16 action = strike_with_hands(cpu, unit);
    unit_says(cpu, unit, kSaysStrikes);
    return action;
}

u16 eng_placed_boxer_strike(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    if (!unit->type->motions->counts[kMotionsOfBlows]) return 0;
    if (combo_is_over(*unit)) unit->combo_step = 0;
    const Blow blow = blow_of_combo(*unit);
    if (unit->weapon) unit->weapon->object_flags &= ~kObjectIsDrawn;
    if (blow.action) strike_twice(cpu, unit, blow);
    ++unit->combo_step;
    unit->last_grip = match_clock->frames;
    return blow.action;
}

}  // namespace

// --- Blocks ------------------------------------------------------------------------------------------------

namespace {

bool eng_placed_unit_pick_up(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    const Ptr<Block> block = unit->can_take ? block_to_take(cpu, unit) : Ptr<Block>{};
    if (block) unit_take_block(cpu, unit, block);
    return bool(block);
}

u16 eng_placed_unit_put_down(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    const Ptr<Block> block = unit->block;
    if (!block) return 0;
    const StackLocal<Point> place(cpu);
    eng_object_cell_ahead(unit, place);
    place->y = block->position.y;
    eng_object_refer_less(unit, block);
    const u16 action = game_block_put_down(cpu, block, place);
    unit->block = {};
    unit->holds_still = 0;
    return action;
}

// What a class does to the block ahead
constexpr GameMethod<bool(CpuState&, Ptr<Actor> unit)> first_act{35}, second_act{36}, third_act{37};

bool eng_placed_unit_act(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    switch (unit->next_act) {
        case 1: return first_act(cpu, unit);
        case 2: return second_act(cpu, unit);
        case 4: return third_act(cpu, unit);
    }
    return false;
}

bool eng_placed_unit_smash_ahead(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    for (const s16 angle : {0, -512, 512}) {
        const Ptr<Block> block = block_beside(cpu, unit, angle);
        if (!block || block->holder || block->object_flags & kObjectFalls || block->flags & kBlockDrops) continue;
        game_block_break_into_crates(cpu, block, unit);
        object_destroy(cpu, block, 3);
        return true;
    }
    return false;
}

u16 eng_placed_unit_step_to_one_side(Ptr<PlacedUnit> unit) { return step_aside(unit, 10, -1024); }
u16 eng_placed_unit_step_to_other_side(Ptr<PlacedUnit> unit) { return step_aside(unit, 10, 1024); }

}  // namespace

// --- A frame -----------------------------------------------------------------------------------------------

namespace {

void murmur(CpuState& cpu, Ptr<PlacedUnit> unit) {
    u32 chance = 10;
    s16 volume = kFullVolume;
    if (unit->type->number == kUnitStoppedByAreas) chance = 5;
    if (unit->type->number == kUnitRouted) {
        const bool is_loud = match_settings->level == kLevelOfBomber;
        chance = is_loud ? 500 : 0;
        if (is_loud) volume = 6500;
    }
    if ((sdk_rand() & 0xFFF) < chance) unit_say(cpu, unit, kSaysStrangerMurmurs, volume, {});
}

void eng_placed_rival_start_scene(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    if (!unit->carrier) eng_focus_scene_start(cpu, unit);
}

// The less is left of it, the sooner it loses its camouflage; in the end it has none.
void eng_placed_boxer_smoke(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    if (unit->carrier) return;
    if (unit->ground_kind == kGroundIce) {
        eng_holder_end_camouflage(cpu, unit);
        unit->own_flags |= kPlacedUnitSmokes;
        return;
    }
    unit->own_flags &= ~kPlacedUnitSmokes;
    const s16 left = strength_left(*unit);
    if (left < 0 || left >= 90 || !unit->type->can_hide) return;
    if (left < 11) unit->type->can_hide = 0;
    const u32 pause = left < 22 ? 32 : left < 45 ? 64 : 128;
    if (match_clock->frames % pause || !(unit->holder_flags & kHolderIsHidden)) return;
    unit->own_flags |= kPlacedUnitSmokes;
    eng_holder_end_camouflage(cpu, unit);
}

void step_back(Ptr<PlacedUnit> unit) {
    unit->position.x = unit->previous_position.x;
    unit->position.z = unit->previous_position.z;
}

void step_beside(Ptr<PlacedUnit> unit, Ptr<CollisionShape> shape) {
    unit->push.set(0, 0, 0);
    const auto [x, z] = place_beside(unit, shape, direction_from(shape, unit));
    eng_object_set_touched(unit, shape->owner);
    unit->position.x = x;
    unit->position.z = z;
    if (!is_in_unit_area(x, z)) step_back(unit);
}

ShapeList shapes_touched(CpuState& cpu, Ptr<PlacedUnit> unit) {
    return eng_find_touched_shapes(cpu, kSolidCategories, FIELD(unit, shape), true);
}

void collide(CpuState& cpu, Ptr<PlacedUnit> unit) {
    Ptr<CollisionShape> obstacle{};
    if (!unit_find_obstacle(cpu, unit, shapes_touched(cpu, unit), obstacle) || !obstacle) return;
    const auto is_beside = [&](Ptr<CollisionShape> shape) {
        return shape_extent(*shape).top < unit->previous_position.y;
    };
    if (is_beside(obstacle)) step_beside(unit, obstacle);
    else if (land_or_bounce(cpu, unit, obstacle->owner, shape_extent(*obstacle).top)) unit->throttle = 0;

    eng_object_update_shape(unit);
    for (const Ptr<CollisionShape> shape : shapes_touched(cpu, unit))
        if (shape != obstacle && shape->owner != unit->block && is_beside(shape)) return step_back(unit);
}

void eng_placed_unit_update(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    murmur(cpu, unit);
    if (unit->type->number == kUnitRival) eng_placed_rival_start_scene(cpu, unit);
    if (unit->type->number == kUnitGuard) eng_placed_boxer_smoke(cpu, unit);
    if (!unit->weapon) unit->state |= kActorAimHasSettled | kActorTargetInArc;
    if (!unit->weapon || game_weapon_can_fire(cpu, unit->weapon)) unit->button_flags &= ~kActorHasActed;
    eng_unit_update(cpu, unit);
    eng_object_set_touched(unit, {});
    if (unit->object_flags & kObjectHasMoved) collide(cpu, unit);
}

// --- Dying -------------------------------------------------------------------------------------------------

void eng_placed_unit_die(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    if (unit->state & kActorIsDead) return;
    give_up(cpu, unit);
    unit->state |= kActorIsDead | kActorIsBusy;
    if (!start_dying_motion(unit)) return;
    unit->velocity.set(0, 0, 0);
    const u16 weapon = unit->weapon ? game_weapon_type_number(unit->weapon) : u16(0);
    if (weapon != 86 && weapon != 87) return;
    object_destroy(cpu, unit->weapon, 3);
    unit->weapon = {};
}

}  // namespace

// --- Clinging to scenery -----------------------------------------------------------------------------------

namespace {

// What it leaps at, as long as that is scenery
Ptr<Scenery> scenery_ahead(CpuState& cpu, Ptr<PlacedUnit> unit) {
    const Ptr<WorldObject> target = unit->mind.target;
    return target && object_category(cpu, target) == kCategoryScenery ? target.as<Scenery>() : Ptr<Scenery>{};
}

bool can_be_shaken(const Scenery& scenery) {
    return !(scenery.flags & kSceneryIsWrecked) && of_kind(scenery, &SceneryType::flags) & kSceneryKindCrumbles;
}

void eng_climber_shake_scenery(CpuState& cpu, Ptr<PlacedUnit> unit, Ptr<Scenery> scenery) {
    cpu_enter(cpu);
    if (object_category(cpu, scenery) != kCategoryScenery || !can_be_shaken(*scenery)) return;
    if (scenery->wobble[0] || scenery->wobble[1]) return;
    const SineCosine& away = sine_table[heading_between(*unit, *scenery)];
    scenery_lean(scenery, away, 20);
    const StackLocal<Point> direction(cpu);
    direction->set(s16(-away.sine), 0, s16(-away.cosine));
    for (u32 i = 0; i < 6; ++i) {
        scenery_throw_pieces(cpu, scenery, away, 1);
        eng_effect_spawn(cpu, kSpawnPieces, FIELD(unit, shape.centre), direction);
    }
    eng_scenery_wake(scenery);
}

void show_block(Ptr<PlacedUnit> unit, bool is_shown) {
    if (!unit->block) return;
    if (is_shown) unit->block->object_flags |= kObjectIsDrawn;
    else unit->block->object_flags &= ~kObjectIsDrawn;
}

// At 45 degrees; backwards with a negative one
void leap(Ptr<PlacedUnit> unit, u32 heading) {
    const s32 speed = unit->type->walking_speed;
    const SineCosine& way = sine_table[heading & 0xFFF];
    unit->velocity.set(s16(speed * way.sine >> 6), s16(-64 * speed), s16(speed * way.cosine >> 6));
}

void cling_to(CpuState& cpu, Ptr<PlacedUnit> unit, Ptr<Scenery> scenery) {
    eng_climber_shake_scenery(cpu, unit, scenery);
    unit_coast(cpu, unit);
    unit->object_flags &= ~(kObjectJumps | kObjectFalls | kObjectIsDrawn);
    eng_scenery_set_rider(scenery, unit);
    show_block(unit, false);
}

void eng_climber_update(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    if (!(unit->state & kActorLeapsAtTarget)) {
        if (unit->own_flags & kPlacedUnitHasLeapt) eng_climber_let_go(cpu, unit);
        return eng_placed_unit_update(cpu, unit);
    }
    const Ptr<Scenery> scenery = scenery_ahead(cpu, unit);
    if (!scenery || (scenery->rider && scenery->rider != unit)) {
        unit->state &= ~kActorLeapsAtTarget;
        show_block(unit, true);
        unit->object_flags |= kObjectIsDrawn;
        return;
    }
    if (unit->object_flags & kObjectIsDrawn) {
        if (!(unit->own_flags & kPlacedUnitHasLeapt)) {
            unit->heading = u16(heading_between(*unit, *scenery));
            unit->own_flags |= kPlacedUnitHasLeapt;
            unit->object_flags |= kObjectJumps | kObjectFalls;
            leap(unit, unit->heading);
        } else if (unit->velocity.y >= 0) {
            cling_to(cpu, unit, scenery);
        }
    }
    eng_placed_unit_update(cpu, unit);
}

void eng_climber_place_block(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    place_block_in_hands(cpu, unit);
}

// A block that hits what it clings to breaks.
u16 eng_climber_put_down(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    const Ptr<Block> block = unit->block;
    const u16 action = eng_placed_unit_put_down(cpu, unit);
    if (!block || !(unit->own_flags & kPlacedUnitHasLeapt)) return action;
    const Ptr<Scenery> scenery = scenery_ahead(cpu, unit);
    if (scenery && can_be_shaken(*scenery)) object_destroy(cpu, block, 3);
    return action;
}

}  // namespace

void eng_climber_let_go(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    const s16 ground = eng_ground_height(FIELD(unit, position));
    unit->object_flags |= kObjectJumps | kObjectFalls | kObjectIsDrawn;
    leap(unit, unit->heading);
    unit->heading = u16((unit->heading - 2048) & 0xFFF);
    unit->position.y = ground;
    if (const Ptr<Scenery> scenery = unit->mind.target.as<Scenery>()) {
        eng_climber_shake_scenery(cpu, unit, scenery);
        unit->position.y = s16((shape_extent(scenery->shape).top + ground) >> 1);
        eng_scenery_lose_rider(scenery, unit);
    }
    show_block(unit, true);
    unit->own_flags &= ~kPlacedUnitHasLeapt;
}

static const TranslatedFunctions functions(kEng, {
    {0x80067560, translated<strike_with_hands>},
    {0x80067734, translated<eng_placed_fighter_strike>},
    {0x80067934, translated<eng_climber_update>},
    {0x80067B64, translated<strike_with_hands>},
    {0x80067C54, translated<eng_climber_place_block>},
    {0x800680F4, translated<eng_climber_put_down>},
    {0x80068610, translated<eng_placed_unit_pick_up>},
    {0x80068788, translated<eng_placed_unit_put_down>},
    {0x800687DC, translated<eng_placed_unit_act>},
    {0x8006889C, translated<eng_placed_unit_smash_ahead>},
    {0x80068A04, translated<toss_block_ahead>},
    {0x80068A78, translated<destroy_block_ahead>},
    {0x80068AD8, translated<eng_placed_unit_step_to_one_side>},
    {0x80068AF4, translated<eng_placed_unit_step_to_other_side>},
    {0x80068B10, translated<eng_placed_unit_update>},
    {0x800691F0, translated<eng_placed_unit_die>},
    {0x800693E4, translated<eng_climber_shake_scenery>},
    {0x80069794, translated<eng_climber_let_go>},
    {0x8006992C, translated<eng_placed_boxer_smoke>},
    {0x80069A58, translated<eng_placed_rival_start_scene>},
    {0x80069BD4, translated<eng_placed_boxer_strike>},
});
