#include "battle/objects/condition.h"

#include "battle/effects/spawning.h"
#include "battle/level/entries.h"
#include "battle/objects/crates.h"
#include "battle/objects/references.h"
#include "battle/shapes/overlaps.h"
#include "battle/shapes/shapes.h"
#include "battle/units/control.h"
#include "sdk/random.h"

#include <algorithm>

// --- What it ran into ----------------------------------------------------------------------------------

void eng_object_set_touched(Ptr<WorldObject> object, Ptr<WorldObject> other) {
    if (object->touched) eng_object_refer_less(object, object->touched);
    if (other) eng_object_refer_to(object, other);
    object->touched = other;
}

void eng_object_forget_touched(Ptr<WorldObject> object, Ptr<WorldObject> other) {
    if (object->touched == other) object->touched = {};
}

// --- Damage --------------------------------------------------------------------------------------------

bool eng_object_take_damage(Ptr<WorldObject> object, s16 amount) {
    object->damage += amount;
    if (object->damage <= object->strength) return false;
    object->damage = object->strength;
    return true;
}

void eng_object_repair(Ptr<WorldObject> object, s32 amount) {
    object->damage = object->damage < amount ? s16(0) : s16(object->damage - amount);
}

void eng_object_change_strength(Ptr<WorldObject> object, s32 change) {
    constexpr s32 kMost = 300;
    if (object->strength >= kMost && change > 0) return;
    object->strength = s16(std::clamp<s64>(s64{object->strength} + change, 0, kMost));
}

static s32 health(const WorldObject& object, s32 whole) {
    return object.strength ? (object.strength - object.damage) * whole / object.strength : 0;
}
s32 eng_object_health(Ptr<WorldObject> object) { return health(*object, 4096); }
s32 eng_object_health_percent(Ptr<WorldObject> object) { return health(*object, 100); }

// --- Flashing ------------------------------------------------------------------------------------------

namespace {

ObjectFlash flash_of_order(u32 order) {
    switch (kind_of_order(order)) {
        case OrderKind::friendly: return kFlashFriendlyOrder;
        case OrderKind::special: return kFlashSpecialOrder;
        default: return kFlashOrder;
    }
}

}  // namespace

void eng_object_flash(Ptr<WorldObject> object, s16 flash, u8 time) {
    const bool has_just_flashed = object->flash == kFlashNone && object->flash_time;
    if (flash == kFlashHit && (object->flash == kFlashHit || has_just_flashed)) return;
    object->flash = u8(flash);
    switch (flash) {
        case kFlashNone: object->flash_time = 0; break;
        case kFlashHit: object->flash_time = u8(time + 1); break;
        case kFlashLong: object->flash_time = 255; break;
        default: object->flash_time = u8(time + 8);
    }
}

void eng_object_flash_for_order(Ptr<WorldObject> object, u32 order, u8 time) {
    eng_object_flash(object, flash_of_order(order), time);
}

u8 eng_object_flash_update(Ptr<WorldObject> object) {
    constexpr u8 kPause = 2;  // until the next hit shows
    if (object->flash_time && --object->flash_time == 0) {
        if (object->flash == kFlashHit) object->flash_time = kPause;
        object->flash = kFlashNone;
    }
    return object->flash_time;
}

// --- Where it is ---------------------------------------------------------------------------------------

s32 eng_object_way_moved(Ptr<WorldObject> object) {
    const Point &now = object->position, &before = object->previous_position;
    return std::abs(now.x - before.x) + std::abs(now.z - before.z);
}

bool eng_object_is_inside(CpuState& cpu, Ptr<WorldObject> object, Ptr<WorldObject> other) {
    cpu_enter(cpu);
    if ((eng_shape_contains_point(FIELD(other, shape), FIELD(object, position), true) & kInsideOnGround) ==
        kInsideOnGround)
        return true;
    const s16 dx = s16(object->position.x - other->position.x), dz = s16(object->position.z - other->position.z);
    const u32 reach =
        eng_shape_extent_toward(FIELD(object, shape), 0) + 2u * eng_shape_extent_toward(FIELD(other, shape), 0);
    return u32(dx * dx) + u32(dz * dz) < reach * reach;
}

// --- Into the air --------------------------------------------------------------------------------------

void eng_object_release_crate(CpuState& cpu, Ptr<WorldObject> object) {
    cpu_enter(cpu);
    if (!(object->object_flags & kObjectOwesCrate)) return;
    object->object_flags &= ~kObjectOwesCrate;
    const Ptr<Crate> crate = eng_crate_create(cpu, eng_level_entry(kChestCrate), {}, FIELD(object, position));
    if (!crate) return;
    crate->travel.heading = sdk_rand() & 0xFFF;
    crate->speed = 20;
    crate->velocity.y = -165 * 64;
}

void eng_object_end_flight(CpuState& cpu, Ptr<WorldObject> object) {
    if (!(object->object_flags & kObjectIsFlung)) return;
    if (object_category(cpu, object) == kCategoryUnit) object.as<HoldingObject>()->holder_flags |= kHolderZonePause;
    object->object_flags &= ~kObjectIsFlung;
}

// Slots of virtual tables
namespace {

void eng_object_hop(CpuState& cpu, Ptr<WorldObject> object, Ptr<Shot> shot) {
    object->velocity.y = -50 * 64;
    object->position.y -= 5;
    object->object_flags &= ~kObjectHasLanded;
    object->object_flags |= kObjectFalls;
    eng_effect_of_impact(cpu, object.address, shot);
}

u32 eng_object_turns_itself(Ptr<WorldObject>) { return 1; }

}  // namespace

static const TranslatedFunctions functions(kEng, {
    {0x800731FC, translated<eng_object_set_touched>},
    {0x80073990, translated<eng_object_hop>},
    {0x800739FC, translated<eng_object_way_moved>},
    {0x80073A44, translated<eng_object_repair>},
    {0x80073A68, translated<eng_object_change_strength>},
    {0x80073ADC, translated<eng_object_take_damage>},
    {0x80073B18, translated<eng_object_is_inside>},
    {0x80073BFC, translated<eng_object_release_crate>},
    {0x80073C80, translated<eng_object_turns_itself>},
    {0x800741F8, translated<eng_object_flash>},
    {0x80074264, translated<eng_object_flash_for_order>},
    {0x80074308, translated<eng_object_flash_update>},
    {0x8007434C, translated<eng_object_health>},
    {0x8007437C, translated<eng_object_health_percent>},
    {0x800743BC, translated<eng_object_forget_touched>},
    {0x800743D8, translated<eng_object_end_flight>},
});
