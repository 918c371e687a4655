#include "battle/objects/scenery_frame.h"

#include "battle/blocks/team_base.h"
#include "battle/effects/object_effects.h"
#include "battle/effects/particles.h"
#include "battle/effects/small_effects.h"
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/models/matrices.h"
#include "battle/objects/base_builder.h"
#include "battle/objects/condition.h"
#include "battle/objects/motion.h"
#include "battle/objects/references.h"
#include "battle/shapes/placement.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/team.h"
#include "battle/units/hits.h"
#include "sdk/drawing/gte.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "sys/sound/sound_manager.h"

#include <algorithm>
#include <cstdlib>

// --- Who is awake --------------------------------------------------------------------------------------

namespace {

constexpr Ptr<Ram<u32>> last_looked_at{0x800BDA94};  // index of a piece of scenery

}  // namespace

void eng_active_scenery_init() {
    *base_builder = {};
    *first_active_scenery = {};
    *last_looked_at = 0;
}

void eng_scenery_wake(Ptr<Scenery> object) {
    const Ptr<Scenery> first = *first_active_scenery;
    if (object == first || object->previous_active || object->next_active) return;
    if (first) {
        object->next_active = first;
        first->previous_active = object;
    }
    *first_active_scenery = object;
}

void eng_scenery_sleep(Ptr<Scenery> object) {
    const Ptr<Scenery> previous = object->previous_active, next = object->next_active;
    if (previous) previous->next_active = next;
    else if (*first_active_scenery == object) *first_active_scenery = next;
    if (next) next->previous_active = previous;
    object->previous_active = object->next_active = {};
}

// --- Damaged and wrecked -------------------------------------------------------------------------------

namespace {

// The rest of its position counts the frames that it still smokes.
bool smoke_wreck(CpuState& cpu, Ptr<Scenery> object) {
    constexpr s32 kFresh = 120;
    constexpr u32 kGrey = 0x808080;
    if (object->position.rest <= 0) return true;
    const s32 left = --object->position.rest;
    const bool is_fresh = left > kFresh;
    if (left & (is_fresh ? 3 : 15)) return false;

    sdk_rand();
    const Ptr<CollisionShape> shape = FIELD(object, shape);
    const Point& position = object->position;
    const s32 radius = eng_shape_radius(shape), top = shape_extent(*shape).top;
    const StackLocal<Point> point(cpu);
    point->x = s16(position.x + (radius * s32(sdk_rand() & 0x7FF) >> 12));
    point->y = s16(top);
    point->z = s16(position.z + (radius * s32(sdk_rand() & 0x7FF) >> 12));
    eng_effect_spawn(cpu, kSpawnSmoke, point, {});
    if (!is_fresh || left & 7) return false;
    point->set(s16(point->x - position.x), s16(point->y - position.y - 80), s16(point->z - position.z));
    if (const Ptr<Effect> element = eng_effect_alloc())
        eng_animated_sprite_construct(cpu, element, object, kFirstFlameSprite, kGrey, s16(left), 1, 30,
                                      kLastFlameSprite, 1, true, point);
    return false;
}

s32 random_below(s32 end) {
    const s32 random = s32(sdk_rand());
    return end ? random % end : random;
}

// One side of the building, or the other two.
void smoke_at_edge(CpuState& cpu, Ptr<Scenery> object, s32 extent) {
    const StackLocal<Point> point(cpu);
    *point = object->position;
    const bool is_along_x = sdk_rand() & 1;
    Ram<s16>&across = is_along_x ? point->x : point->z, &along = is_along_x ? point->z : point->x;
    across += sdk_rand() & 1 ? extent : -extent;
    along += random_below(2 * extent) - extent;
    point->y -= 512;
    eng_effect_spawn(cpu, kSpawnSmoke, point, {});
}

void smoke_on_top(CpuState& cpu, Ptr<Scenery> object, s32 extent) {
    const StackLocal<Point> point(cpu);
    *point = object->position;
    point->x += random_below(extent) - (extent >> 1);
    point->z += random_below(extent) - (extent >> 1);
    point->y = shape_extent(object->shape).top;
    eng_effect_spawn(cpu, kSpawnSmoke, point, {});
}

// The worse it is, the more it shakes and smokes. False: it is still sound.
bool shake_building(CpuState& cpu, Ptr<Scenery> object) {
    constexpr s32 kDamaged = 2500, kWorse = 1500, kBad = 1000, kWorst = 500;
    const s32 health = eng_object_health(object);
    if (health >= kDamaged) return false;

    Point& position = object->position;
    position.x = (position.x + 128) & ~255;
    position.z = (position.z + 128) & ~255;
    position.y = eng_ground_height(FIELD(object, position));
    if (health < kWorse) {
        const s32 strength = health < kWorst ? 15 : 7;
        const auto shake = [=] { return s32(sdk_rand() & u32(2 * strength + 1)) - strength; };
        position.x += shake();
        position.z += shake();
    }
    if (health < kWorst) position.y -= sdk_rand() & 15;

    const s32 extent = s16(eng_shape_extent_toward(FIELD(object, shape), 0));
    const u32 edge_rests = health < kBad ? 2 : 3;
    if ((sdk_rand() & edge_rests) == edge_rests) smoke_at_edge(cpu, object, extent);
    if (health >= kBad) return true;
    const u32 top_rests = health < kWorst ? 2 : 7;
    if ((sdk_rand() & top_rests) == top_rests) smoke_on_top(cpu, object, extent);
    return true;
}

// --- The alarm of a base -------------------------------------------------------------------------------

s16 alarm_volume(s32 frame) {
    constexpr s32 kFull = 40, kFades = 130, kSilent = 170;
    if (frame < kFull) return s16(60 * frame + 20);
    if (frame < kFades) return 60 * kFull + 20;
    return frame < kSilent ? s16(60 * (kSilent - frame) + 20) : s16(0);
}

// It swells, fades, and then nothing is heard for a while. False: there is none.
bool sound_alarm(Ptr<Scenery> building) {
    constexpr s32 kEnd = 670;
    const Ptr<Team> team = building->base ? building->base->owner.get() : Ptr<Team>{};
    if (!team) return false;
    const u16 number = u16(team->number);
    const Ptr<VoiceSlot> voice = base_alarms[number];
    if (!voice) return false;
    const s32 frame = base_alarm_times[number];
    if (frame == 0) return true;
    if (frame >= kEnd) {
        sys_snd_voice_stop(voice);
        base_alarms[number] = Ptr<VoiceSlot>{};
        base_alarm_times[number] = 0;
        return false;
    }
    base_alarm_times[number] = u16(frame + 1);
    voice->volume = s16(alarm_volume(frame) / (match_settings->is_set_up ? 4 : 2));
    return true;
}

// --- Motion --------------------------------------------------------------------------------------------

// False: it lies on the ground.
bool fall(Ptr<Scenery> object) {
    constexpr s16 kGravity = 10;
    Ram<s16>&speed = object->velocity.y, &height = object->position.y;
    speed += kGravity;
    height += speed;
    const s16 ground = eng_ground_height(FIELD(object, position));
    if (ground < height) {
        height = ground;
        if (speed < kGravity) object->flags &= ~kSceneryIsFalling;
        else speed = s16(-(speed / 4));
    }
    eng_object_update_shape(object);
    return object->flags & kSceneryIsFalling;
}

bool flash_portal(Ptr<Scenery> object) {
    if (!(object->flags & kSceneryIsPortal) || object->flash_left == 0) return false;
    const u16 left = --object->flash_left;
    object->shown_palette_row = (left >> 3) & 1;
    if (left) object->flags |= kSceneryShowsColour;
    else object->flags &= ~kSceneryShowsColour;
    return true;
}

enum Wobble : u32 { kLeansX, kLeansZ, kSquash };

// A spring, which loses half its speed at the middle. False: it has come to rest.
bool swing(Ram<s16>& way, Ram<s16>& speed) {
    constexpr s32 kLeast = 32;
    const s16 before = way;
    if (before < 0) speed += std::max(1, -before >> 3);
    if (before > 0) speed -= std::max(1, before >> 3);
    way += speed;
    const bool has_passed = before < 0 ? way >= 0 : before > 0 && way <= 0;
    if (has_passed) speed = s16(speed / 2);
    if (std::abs(way) >= kLeast || std::abs(speed) >= kLeast) return true;
    way = speed = 0;
    return false;
}

void eng_scenery_wobble(Ptr<Scenery> object, u32 channel) {
    channel = std::min<u32>(channel, kSquash);
    if (swing(object->wobble[channel], object->wobble_speed[channel])) return;
    if (channel == kLeansX) object->flags &= ~kSceneryLeansX;
    if (channel == kLeansZ) object->flags &= ~kSceneryLeansZ;
    if (channel == kSquash) object->object_flags &= ~kObjectIsFlattened;
}

// Squashes and stretches it. False: that is over.
bool eng_scenery_squash(Ptr<Scenery> object) {
    eng_matrix_turn_zyx(FIELD(object, pitch).as<ShortVector>(), FIELD(object, matrix));
    eng_scenery_wobble(object, kSquash);
    if (!(object->object_flags & kObjectIsFlattened)) return false;
    const s16 squash = object->wobble[kSquash];
    ShortVector(&rows)[3] = object->matrix.rows;
    rows[0].x = rows[2].z = s16(4096 - squash);
    rows[1].y = s16(4096 + squash);
    return true;
}

// True: it rests.
bool eng_scenery_update(CpuState& cpu, Ptr<Scenery> object) {
    cpu_enter(cpu);
    bool rests = true;
    if (object->flags & kSceneryIsBuilder) {
        eng_base_builder_update(cpu, object);
        rests = false;
    }
    if (object->flags & kSceneryIsFalling && fall(object)) rests = false;
    if (object->flags & kSceneryIsSpare) return rests;

    eng_object_temperature_update(cpu, object);
    if (eng_object_flash_update(object)) rests = false;
    if (flash_portal(object)) rests = false;
    if (strength_left(*object) <= 0) eng_scenery_wreck(cpu, object);
    if (object->flags & kSceneryIsWrecked) return smoke_wreck(cpu, object);
    if (object->flags & kSceneryIsBuilding) {
        if (shake_building(cpu, object)) rests = false;
        if (sound_alarm(object)) rests = false;
    }
    if (object->flags & (kSceneryLeansX | kSceneryLeansZ)) {
        if (object->flags & kSceneryLeansX) eng_scenery_wobble(object, kLeansX);
        if (object->flags & kSceneryLeansZ) eng_scenery_wobble(object, kLeansZ);
        return false;
    }
    if (object->object_flags & kObjectIsFlattened && eng_scenery_squash(object)) return false;
    return rests && object->temperature == in_64ths(*level_temperature);
}

// --- All of it -----------------------------------------------------------------------------------------

// Falls, unless it stands on the ground or is out of the world.
void look_at(Ptr<Scenery> object, bool is_spare) {
    if (object->position.y >= eng_ground_height(FIELD(object, position))) return;
    if (is_spare && !(object->flags & kSceneryIsSpare)) return;
    if (!object->sector || object->flags & kSceneryIsFalling) return;
    object->flags |= kSceneryIsFalling;
    object->velocity.y = 0;
    eng_scenery_wake(object);
}

}  // namespace

void scenery_end_alarm(Ptr<Scenery> object) {
    if (!(object->flags & kSceneryIsBuilding) || !object->base || !object->base->owner) return;
    const u16 team = u16(object->base->owner->number);
    if (!base_alarms[team]) return;
    sys_snd_voice_stop(base_alarms[team]);
    base_alarms[team] = Ptr<VoiceSlot>{};
}

void eng_active_scenery_update(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kLookedAtInFrame = 4;
    for (Ptr<Scenery> object = *first_active_scenery, next{}; object; object = next) {
        next = object->next_active;
        if (eng_scenery_update(cpu, object)) eng_scenery_sleep(object);
    }
    if (!*scenery) return;
    const u32 count = u32(s32(*scenery_count));
    for (u32 i = 0; i < kLookedAtInFrame; ++i) {
        const u32 number = *last_looked_at + 1 < count + kSpareScenery ? *last_looked_at + 1 : 0;
        *last_looked_at = number;
        look_at(*scenery + number, number >= count);
    }
}

// --- Who clings to it ----------------------------------------------------------------------------------

void eng_scenery_set_rider(Ptr<Scenery> object, Ptr<PlacedUnit> rider) {
    object->rider = rider;
    if (rider) eng_object_refer_to(object, rider);
}

void eng_scenery_lose_rider(Ptr<Scenery> object, Ptr<PlacedUnit> rider) {
    if (!rider || object->rider != rider) return;
    eng_object_refer_less(object, rider);
    object->rider = {};
}

// --- Searches ------------------------------------------------------------------------------------------

namespace {

// What blocks a line, or the nearest found so far: in this game nothing does.
Ptr<WorldObject> eng_segment_blocked(Ptr<WorldObject> found) { return found; }

}  // namespace

// --- Portals -------------------------------------------------------------------------------------------

namespace {

void puff_at(Ptr<WorldObject> object) {
    constexpr u16 kSize = 2000;
    eng_wave_construct(eng_small_effect_alloc(), kWaveIsRainbow, FIELD(object, shape.centre), kSize, 0);
}

s32 distance_from_portal(Ptr<CollisionShape> shape) {
    if (shape->kind != kShapeBox) return eng_shape_radius(shape) + 256;
    return 3 * std::max<u16>(shape->box.edges[0], shape->box.edges[2]) >> 1;
}

// Its contact points go with it.
void move_points(Ptr<Vehicle> vehicle) {
    const Ptr<MapObjectType> type = vehicle->type;
    if (type->kind != kKindTank) return;
    const SineCosine& way = sine_table[vehicle->heading & 0xFFF];
    const auto low = [](s32 value) { return u32(value) & 0xFFFF; };
    gte_write_control(kGteRotation, low(way.cosine));
    gte_write_control(kGteRotation + 1, low(way.sine));
    gte_write_control(kGteRotation + 2, 4096);
    gte_write_control(kGteRotation + 3, low(-way.sine));
    gte_write_control(kGteRotation + 4, u32(s32(way.cosine)));
    gte_load_translation(vehicle->position.x, vehicle->position.y, vehicle->position.z);
    const u32 count = std::min<u32>(type->point_count, std::size(type->points));
    for (u32 i = 0; i < count; ++i) {
        const Vector place = gte_transform(type->points[i]);
        vehicle->points[i].set(s16(place.x), s16(place.y), s16(place.z));
    }
}

}  // namespace

void eng_portal_bring_out(CpuState& cpu, Ptr<Scenery> portal, Ptr<Actor> unit) {
    cpu_enter(cpu);
    constexpr u16 kFlashTime = 90;
    const Ptr<HoldingObject> mover = unit->carrier ? Ptr<HoldingObject>(unit->carrier) : Ptr<HoldingObject>(unit);
    const SineCosine& way = sine_table[heading_between(*portal, *mover)];
    puff_at(mover);
    if (portal->flags & kSceneryIsPortal) {
        portal->flash_left = kFlashTime;
        eng_scenery_wake(portal);
    }

    const s32 distance = distance_from_portal(FIELD(mover, shape));
    mover->position.x = s16(portal->position.x + (distance * way.sine >> 12));
    mover->position.z = s16(portal->position.z + (distance * way.cosine >> 12));
    mover->position.y = eng_ground_height(FIELD(mover, position));
    if (unit != mover) {
        unit->position = mover->position;
        eng_object_update_shape(unit);
    }
    eng_object_update_shape(mover);
    if (const Ptr<WorldObject> target = unit->mind.target) {
        mover->pitch = mover->roll = 0;
        mover->heading = u16(heading_between(*mover, *target));
    }
    if (object_category(cpu, mover) == kCategoryMapObject) {
        unit->pitch = mover->pitch;
        unit->heading = mover->heading;
        unit->roll = mover->roll;
        unit->wanted_heading = mover->wanted_heading;
        move_points(mover.as<Vehicle>());
    }
    puff_at(mover);
}

static const TranslatedFunctions functions(kEng, {
    {0x8008D9A4, translated<eng_scenery_update>},
    {0x8008E25C, translated<eng_active_scenery_init>},
    {0x8008F4B0, translated<eng_scenery_wake>},
    {0x8008F508, translated<eng_scenery_sleep>},
    {0x8008F56C, translated<eng_active_scenery_update>},
    {0x8008F6C4, translated<eng_segment_blocked>},
    {0x8008FA24, translated<eng_scenery_set_rider>},
    {0x8008FA4C, translated<eng_scenery_lose_rider>},
    {0x80090C28, translated<eng_portal_bring_out>},
    {0x800912A0, translated<eng_scenery_squash>},
    {0x80091314, translated<eng_scenery_wobble>},
});
