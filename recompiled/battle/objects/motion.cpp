#include "battle/objects/motion.h"

#include "battle/areas/areas.h"
#include "battle/effects/object_effects.h"
#include "battle/effects/particles.h"
#include "battle/effects/small_effects.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/minds/memory.h"
#include "battle/models/matrices.h"
#include "battle/objects/condition.h"
#include "battle/objects/transits.h"
#include "battle/shapes/placement.h"
#include "battle/shapes/shapes.h"
#include "battle/units/unit.h"
#include "sdk/random.h"

#include <ranges>

void eng_object_motion_update(CpuState& cpu, Ptr<HoldingObject> object) {
    constexpr u32 kPauseFrame = 0x10;
    cpu_enter(cpu);
    if (object->holder_flags & kHolderIsInTransit) {
        eng_object_transit_update(cpu, object);
        return;
    }
    if (object->holder_flags & kHolderZonePause) object->holder_flags -= kPauseFrame;
    else eng_object_enter_transit(cpu, object);
    eng_object_move_step(cpu, object);
    if (object->pickup_pause) --object->pickup_pause;
}

// --- Over the ground -----------------------------------------------------------------------------------

namespace {

bool can_drift(CpuState& cpu, Ptr<WorldObject> object) {
    const u32 category = object_category(cpu, object);
    return category == kCategoryBlock || category == kCategoryCrate;
}

// Along its heading; at the map's edge it turns back.
void drift(Ptr<WorldObject> object) {
    constexpr s32 kEdge = 256;
    constexpr u16 kRippleSize = 700;
    if (!object->speed) return;
    struct Step {
        s32 x, z;
    };
    const auto next_step = [&]() -> Step {
        const SineCosine& way = sine_table[object->travel.heading & 0xFFF];
        return {object->speed * way.sine >> 12, object->speed * way.cosine >> 12};
    };
    Step step = next_step();
    const s16 x = s16(object->position.x + step.x), z = s16(object->position.z + step.z);
    const bool is_inside = x > map_bounds->min_x + kEdge && x < map_bounds->max_x - kEdge &&
                           z > map_bounds->min_z + kEdge && z < map_bounds->max_z - kEdge;
    if (!is_inside) {
        if (const Ptr<SmallEffect> ripple = eng_small_effect_alloc())
            eng_edge_ripple_construct(ripple, x, object->position.y, z, kRippleSize);
        object->travel.heading = (object->travel.heading - 2048) & 0xFFF;
        step = next_step();
    }
    object->object_flags |= kObjectHasMoved;
    object->position.x += step.x;
    object->position.z += step.z;
}

void land(CpuState& cpu, Ptr<WorldObject> object, s16 ground) {
    object->position.y = ground;
    object->object_flags &= ~(kObjectJumps | kObjectFalls | kObjectTumbles);
    object->object_flags |= kObjectHasLanded;
    eng_object_end_flight(cpu, object);
}

void fall(CpuState& cpu, Ptr<WorldObject> object, s16 ground) {
    constexpr s32 kGravity = 640;
    object->position.y += object->velocity.y >> 6;
    object->velocity.y += kGravity;
    if (object->position.y < ground) return;

    if (!can_drift(cpu, object)) {
        land(cpu, object, ground);
        object->velocity.y = 1;
    } else if (eng_ground_too_steep(object->position.x, object->position.z)) {
        StackLocal<Point> normal(cpu);
        eng_ground_normal(object->position.x, object->position.z, normal);
        object->position.x += normal->x >> 7;
        object->position.z += normal->z >> 7;
        object->position.y = eng_ground_height(FIELD(object, position));
        object->speed = 0;
    } else {
        land(cpu, object, ground);
        object->velocity.y = 0;
    }
}

}  // namespace

void eng_object_move_step(CpuState& cpu, Ptr<WorldObject> object) {
    cpu_enter(cpu);
    object->object_flags &= ~kObjectHasMoved;
    object->object_flags |= kObjectTurns;
    if (can_drift(cpu, object)) drift(object);

    const s16 ground = eng_ground_height(FIELD(object, position));
    object->object_flags &= ~kObjectHasLanded;
    if (object->object_flags & (kObjectJumps | kObjectFalls)) {
        fall(cpu, object, ground);
        object->object_flags |= kObjectHasMoved;
    } else if (object->object_flags & kObjectKeepsToGround) {
        object->position.y = ground;
        object->velocity.y = 0;
    }
    if (object->velocity.x || object->velocity.y || object->velocity.z) object->object_flags |= kObjectHasMoved;

    if (object->object_flags & kObjectTurns && object_category(cpu, object) != kCategoryWeapon &&
        object_turns_itself(cpu, object))
        eng_matrix_turn_zyx(object_angles(object), FIELD(object, matrix));
    eng_object_update_sector(cpu, object, false);
    eng_object_update_shape(object);
    eng_object_temperature_update(cpu, object);
}

// --- Warmth --------------------------------------------------------------------------------------------

namespace {

constexpr s32 kFrozen = -19200, kStaysFrozen = -19140;  // it thaws from there on
constexpr s32 kFreezesThrough = in_64ths(-99);

s32 temperature_around(Ptr<WorldObject> unit) {
    for (const Ptr<Area> area : areas_at(FIELD(unit, position)) | std::views::reverse)
        if (area->kind == kAreaHeats) return in_64ths(area->value);
    return in_64ths(*level_temperature);
}

void puff(CpuState& cpu, Ptr<WorldObject> object, Ptr<Point> offset, u32 colour, s16 size, s16 lifetime) {
    constexpr s8 kBlendAdd = 1;
    if (const Ptr<Effect> element = eng_effect_alloc())
        eng_animated_sprite_construct(cpu, element, object, kFirstFlameSprite, colour, size, kBlendAdd, lifetime,
                                      kLastFlameSprite, 1, true, offset);
}

// Heat does damage, a point at a time, with a puff on either side. A crate is gone after it.
void suffer_heat(CpuState& cpu, Ptr<WorldObject> object, bool is_unit) {
    constexpr s32 kBearable = 50;
    const s32 degrees = object->temperature >> 6;
    object->heat = s32(u32(object->heat) + 65 * u32(degrees - kBearable));
    const s32 reach = eng_shape_radius(FIELD(object, shape)) + 32;
    const SineCosine& side = sine_table[sdk_rand() & 0xFFF];
    const s32 top = shape_extent(object->shape).top - object->position.y;
    const s32 height = s32(sdk_rand() & 0xFFF) * top >> 12;
    const u32 damage = u32(object->heat) >> 12;
    if (damage == 0) return;
    object->heat &= 0xFFF;

    StackLocal<Point> offset(cpu);
    offset->set(s16(reach * side.sine >> 12), s16(height), s16(reach * side.cosine >> 12));
    puff(cpu, object, offset, 0x808080, s16(degrees + 64), 20);
    offset->set(s16(-(offset->x / 2)), s16(top - 128), s16(-(offset->z / 2)));
    puff(cpu, object, offset, 0x505050, 400, 10);

    object_hurt(cpu, object, damage);
    if (!is_unit) return;
    constexpr u32 kWayOfDeath = kHolderDiesBurnt | kHolderDiesFrozen;
    const Ptr<Actor> unit = object.as<Actor>();
    game_mind_add_hit(FIELD(unit, mind), s32(damage));
    if ((unit->holder_flags & kWayOfDeath) == kWayOfDeath) return;
    unit->holder_flags &= ~kWayOfDeath;
    unit->holder_flags |= kHolderDiesBurnt;
}

}  // namespace

void eng_object_temperature_update(CpuState& cpu, Ptr<WorldObject> object) {
    constexpr s32 kClose = 256;
    cpu_enter(cpu);
    const bool is_unit = object_category(cpu, object) == kCategoryUnit;
    const s32 usual = in_64ths(*level_temperature);
    const s32 around = is_unit ? temperature_around(object) : usual;
    object->object_flags &= ~kObjectIsFrozen;
    const auto settle = [&] {
        object->temperature = around;
        object->shown_palette_row = object->palette_row;
    };
    const bool is_shielded = is_unit && object.as<Actor>()->crate_effect == kEffectShielded;
    if (is_shielded || (object->temperature == around && around == usual)) {
        object->heat = 0;
        settle();
        return;
    }

    if (object->temperature < kStaysFrozen) {
        ++object->temperature;
    } else {
        const s64 difference = s64{object->temperature} - around;
        object->temperature = s32(around + difference * object_insulation(cpu, object) / 4096);
    }
    const s32 temperature = object->temperature;
    if (temperature < 0 && std::abs(s64{temperature} - around) < kClose) settle();
    else if (temperature > kHotTemperature) suffer_heat(cpu, object, is_unit);
    else if (temperature <= kFrozenTemperature) object->object_flags |= kObjectIsFrozen;
}

void eng_object_change_temperature(Ptr<WorldObject> object, s32 change, bool is_added) {
    if (is_added) {
        object->temperature += change;
    } else {
        if (object->temperature <= kFrozenTemperature && change < 0) return;
        const s32 sum = s32(u32(object->temperature) + u32(in_64ths(change)));
        object->temperature = *highest_temperature < sum >> 7 ? in_64ths(*highest_temperature) : sum >> 1;
    }
    if (object->temperature < kFreezesThrough) object->temperature = kFrozen;
}

static const TranslatedFunctions functions(kEng, {
    {0x8007353C, translated<eng_object_move_step>},
    {0x80073C88, translated<eng_object_temperature_update>},
    {0x8007417C, translated<eng_object_change_temperature>},
    {0x800755B0, translated<eng_object_motion_update>},
});
