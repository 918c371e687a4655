#include "battle/units/level_units.h"

#include "battle/blocks/block.h"
#include "battle/models/motions.h"
#include "battle/objects/references.h"
#include "battle/shapes/shapes.h"
#include "battle/units/animation.h"
#include "battle/units/carrying.h"
#include "battle/units/collisions.h"
#include "battle/units/hits.h"
#include "battle/units/voices.h"
#include "sdk/maths.h"

// --- Blocks ahead ------------------------------------------------------------------------------------------

Ptr<Block> block_to_take(CpuState& cpu, Ptr<Actor> unit) {
    for (const s16 angle : {0, -512, 512}) {
        const Ptr<Block> block = block_beside(cpu, unit, angle);
        if (!block || block->size != kOneCell || block->object_flags & kObjectFalls || block->flags & kBlockDrops)
            continue;
        return block->flags & kBlockIsChest ? Ptr<Block>{} : block;
    }
    return {};
}

bool toss_block_ahead(CpuState& cpu, Ptr<Actor> unit) {
    cpu_enter(cpu);
    const Ptr<Block> block = block_beside(cpu, unit, 0);
    if (!block) return false;
    block->speed = 200;
    block->travel.heading = 0;
    block->velocity.y = -12800;
    block->position.y -= 512;
    unit->object_flags |= kObjectFalls;
    return true;
}

bool destroy_block_ahead(CpuState& cpu, Ptr<Actor> unit) {
    cpu_enter(cpu);
    const Ptr<Block> block = block_beside(cpu, unit, 0);
    if (block) object_destroy(cpu, block, 3);
    return bool(block);
}

u16 step_aside(Ptr<Actor> unit, s16 speed, s32 turn) {
    unit->speed = speed;
    return unit->travel.heading = u16((unit->heading + turn) & 0xFFF);
}

// --- Collisions --------------------------------------------------------------------------------------------

u32 direction_from(Ptr<CollisionShape> shape, Ptr<Actor> unit) {
    return u32(sdk_atan2(unit->position.x - shape->centre.x, unit->position.z - shape->centre.z)) & 0xFFF;
}

GroundPoint place_beside(Ptr<Actor> unit, Ptr<CollisionShape> shape, u32 direction) {
    constexpr s32 kGap = 2;
    const SineCosine& way = sine_table[direction];
    const s32 distance = eng_shape_extent_toward(shape, s16(direction)) +
                         eng_shape_extent_toward(FIELD(unit, shape), s16(direction)) + kGap;
    return {s16(shape->centre.x + (way.sine * distance >> 12)), s16(shape->centre.z + (way.cosine * distance >> 12))};
}

bool land_or_bounce(CpuState& cpu, Ptr<Actor> unit, Ptr<WorldObject> object, s16 top) {
    constexpr s32 kSpeed = 35;
    unit->position.y = s16(top - 1);
    if (object_category(cpu, object) != kCategoryUnit) {
        unit_land_on(cpu, unit, object);
        return false;
    }
    const SineCosine& way = sine_table[unit->travel.heading & 0xFFF];
    unit->object_flags |= kObjectJumps | kObjectTumbles;
    unit->velocity.set(0, -8960, 0);
    unit->push.x = s16(way.sine * kSpeed >> 6);
    unit->push.z = s16(way.cosine * kSpeed >> 6);
    return true;
}

// --- Dying -------------------------------------------------------------------------------------------------

void give_up(CpuState& cpu, Ptr<Actor> unit) {
    unit_says(cpu, unit, kSaysStrangerDies);
    unit_coast(cpu, unit);
    unit->push.set(0, 0, 0);
    const Ptr<Block> block = unit->block;
    if (!block) return;
    unit_throw_block(cpu, unit, 256, -256);
    eng_object_refer_less(unit, block);
    unit->holds_still = 0;
}

bool start_dying_motion(Ptr<Actor> unit) {
    const Ptr<MotionEntry> motion = eng_motion_of_category(unit->type->motions, 0, kMotionsOfDying);
    if (!motion) return false;
    unit_start_motion(unit, motion);
    for (Ram<u32>& action : unit->action) action = kActionIdles;
    return true;
}
