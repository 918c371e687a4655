#include "battle/weapons/strikes.h"

#include "battle/models/model.h"
#include "battle/objects/condition.h"
#include "battle/objects/references.h"
#include "battle/objects/scenery.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/team.h"
#include "battle/units/aiming.h"
#include "battle/units/hits.h"
#include "battle/units/partners.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/cases.h"
#include "battle/weapons/looks.h"
#include "battle/weapons/shot_motion.h"
#include "sdk/drawing/gte.h"

#include <algorithm>
#include <cstdlib>

namespace {

u8 game_strike_damage(Ptr<Shot> strike) {
    const Ptr<Actor> unit = strike->owner.as<Actor>();
    const u32 damage = unit ? unit->type->hit_strength : 2;
    return u8(strike->flags & kShotIsBoosted ? damage + 5 : damage);
}

void game_strike_forget(Ptr<Shot> strike, Ptr<WorldObject> object) {
    if (strike->owner == object) {
        strike->owner = {};
        strike->flags &= ~kShotIsActive;
    }
    eng_object_forget_touched(strike, object);
}

// --- On its node -------------------------------------------------------------------------------------

void game_strike_attach(CpuState& cpu, Ptr<Shot> strike, Ptr<Actor> unit, u16 node, s16 half) {
    cpu_enter(cpu);
    strike->type = {};
    strike->owner = unit;
    strike->node = node;
    strike->half = half;
    strike_place(cpu, strike);
    strike->flags |= kShotIsActive;
    eng_object_refer_to(strike, unit);
}

// Null: the model has no such node.
Ptr<ModelNode> node_of(const Shot& strike) {
    const Ptr<ModelHandle> model = strike.owner->model;
    const Ptr<ModelPart> part = model && model->set ? model->set->parts[0].get() : Ptr<ModelPart>{};
    return part && strike.node < part->count ? part->nodes + strike.node : Ptr<ModelNode>{};
}

void place_at(Ptr<Shot> strike, const Vector& place) {
    store(strike->position, place);
    eng_shape_set_centre(FIELD(strike, shape), FIELD(strike, position));
}

void game_strike_place_on_node(Ptr<Shot> strike) {
    const WorldObject& unit = *strike->owner;
    const Ptr<ModelNode> node = node_of(*strike);
    if (!node) return place_at(strike, vector_of(unit.position));
    const Vector size = way(node->corner_a, node->corner_b);
    strike->shape.kind = kShapeSphere;
    shot_set_radius(*strike, u16(std::max({std::abs(size.x), std::abs(size.y), std::abs(size.z)}) / 2));
    const Vector place = turned_aside(vector_of(node->position), sine_table[unit.heading & 0xFFF]);
    place_at(strike, {unit.position.x + place.x, unit.position.y + place.y, unit.position.z + place.z});
}

Vector transformed(const Vector& v) {
    gte_load_ir(v.x, v.y, v.z);
    gte_execute(gte_multiply(kGteByRotation, kGteOfIr, kGtePlusTranslation));
    return gte_ir();
}

void game_strike_follow_node(Ptr<Shot> strike) {
    constexpr s32 kEdge = 0x4000;
    const Ptr<WorldObject> unit = strike->owner;
    const Ptr<ModelNode> node = node_of(*strike);
    if (!node) return;
    strike->previous_position = strike->position;
    const Ptr<ModelPose> pose = unit->model->pose;
    const bool is_posed = pose && strike->node < std::size(pose->parts);
    gte_load_transform(is_posed ? FIELD(pose, parts) + strike->node : FIELD(node, matrix));
    const Vector in_model = transformed(vector_of(node->position));
    gte_load_matrix(kGteRotation, FIELD(unit, matrix));
    gte_load_translation(unit->position.x, unit->position.y, unit->position.z);
    store(strike->position, transformed(in_model));
    if (std::abs(strike->position.x) > kEdge || std::abs(strike->position.z) > kEdge) {
        strike->flags &= ~kShotIsActive;
        strike->position = strike->previous_position;
    }
    eng_shape_set_centre(FIELD(strike, shape), FIELD(strike, position));
}

// --- A frame -----------------------------------------------------------------------------------------

// Who has struck may take hold of somebody who is stunned.
void grab_stunned(CpuState& cpu, Ptr<Actor> unit) {
    constexpr u32 kCategories = 385, kDistance = 1024;
    if (!unit || object_detail(cpu, unit) != kDetailUnit || unit->partner) return;
    const Ptr<Actor> other =
        eng_find_object_ahead(cpu, unit, kDistance, kDistance, 1000, kCategories, {}, {}).as<Actor>();
    if (other && other->state & kActorIsStunned) eng_unit_set_partner(cpu, unit, other);
}

bool game_strike_update(CpuState& cpu, Ptr<Shot> strike) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = strike->owner.as<Actor>();
    if (!unit) return false;
    const bool has_hit = strike_pass(cpu, strike, true);
    const u32 half = strike->half & 1;
    if (!has_hit && unit->last_frame[half] != unit->frame[half]) {
        if (strike->flags & kShotIsActive) shot_move(cpu, strike);
    } else {
        strike->flags &= ~kShotIsActive;
        grab_stunned(cpu, strike->owner.as<Actor>());
    }
    return strike->flags & kShotIsActive;
}

// --- What it hits ------------------------------------------------------------------------------------

constexpr u32 kUnits = 1 << kCategoryUnit, kBlocks = 1 << kCategoryBlock, kMapObjects = 1 << kCategoryMapObject,
              kScenery = 1 << kCategoryScenery;

struct Reach {
    u32 categories;
    bool spares;  // solid scenery, until it has met something else
    bool zaps;    // map objects
};
Reach reach_of(u32 kind) {
    switch (kind) {
        case 17:
        case 20: return {kUnits | kBlocks | kMapObjects | kScenery, false, false};
        case 31:
        case 38: return {kUnits | kBlocks | kMapObjects, false, true};
        case 33:
        case 37: return {kUnits | kBlocks | kScenery, true, false};
        default: return {kUnits | kBlocks, false, false};
    }
}

// True: it is spared, because the unit takes hold of it.
bool meet_unit(CpuState& cpu, Ptr<Actor> unit, Ptr<Actor> other) {
    constexpr YesNoCases<0x800C5AF0, 0, 40> kThrows{0x8010B5F0_case, 0x8010B5FC_case};
    if (kThrows(unit->type->number)) eng_unit_strike_victim(cpu, unit, other);
    if (!(other->state & kActorIsStunned) || !other->holder) return false;
    eng_unit_set_partner(cpu, unit, other);
    return true;
}

bool can_crumble(const Scenery& scenery) {
    return !(scenery.flags & kSceneryIsWrecked) && scenery.type && scenery.type->flags & kSceneryKindCrumbles;
}

bool game_strike_grab(CpuState& cpu, Ptr<Shot> strike, bool strikes) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = strike->owner.as<Actor>();
    const ObjectList objects = eng_find_touched_objects(cpu, kUnits | kBlocks, FIELD(strike, shape));
    if (!strikes || !unit) return false;
    bool has_met = false;
    for (const Ptr<WorldObject> object : objects) {
        if (object == unit) continue;
        has_met = true;
        if (object_category(cpu, object) == kCategoryUnit) {
            const Ptr<Actor> other = object.as<Actor>();
            if (other->state & kActorIsStunned) eng_unit_set_partner(cpu, unit, other);
            if (other->owner->number == unit->owner->number) continue;
        }
        object_touched(cpu, object, strike);
    }
    return has_met;
}

// Lightning from a strike to a map object.
void game_strike_zap(Ptr<Shot> strike, Ptr<WorldObject> object) {
    for (const u16 width : {125, 50}) beam(FIELD(strike, position), FIELD(object, shape.centre), width, kBeamStrikes);
}

bool game_strike_pass(CpuState& cpu, Ptr<Shot> strike, bool strikes) {
    cpu_enter(cpu);
    const Ptr<Actor> unit = strike->owner.as<Actor>();
    const bool is_unit = unit && object_category(cpu, unit) == kCategoryUnit;
    const Reach reach = reach_of(is_unit ? u32(unit->type->number) : ~0u);
    const ObjectList objects = eng_find_touched_objects(cpu, reach.categories, FIELD(strike, shape));
    if (!strikes) return false;
    bool spares = reach.spares, has_hit = false;
    for (const Ptr<WorldObject> object : objects) {
        if (object == unit) continue;
        switch (object_category(cpu, object)) {
            case kCategoryScenery:
                if (can_crumble(*object.as<Scenery>())) spares = false;
                break;
            case kCategoryMapObject:
                if (reach.zaps) game_strike_zap(strike, object);
                break;
            case kCategoryUnit: spares = unit && meet_unit(cpu, unit, object.as<Actor>()); break;
            default: spares = false;
        }
        if (spares) continue;
        object_touched(cpu, object, strike);
        has_hit = true;
    }
    return has_hit;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x8010AE60, translated<game_strike_damage>},
    {0x8010AEA0, translated<game_strike_attach>},
    {0x8010AF08, translated<game_strike_place_on_node>},
    {0x8010B10C, translated<game_strike_update>},
    {0x8010B270, translated<game_strike_follow_node>},
    {0x8010B464, translated<game_strike_pass>},
    {0x8010B738, translated<game_strike_forget>},
    {0x8010B778, translated<game_strike_zap>},
    {0x8010B914, translated<game_strike_grab>},
});
