#include "battle/weapons/shot_motion.h"

#include "battle/effects/effects.h"
#include "battle/effects/small_effects.h"
#include "battle/ground/ground.h"
#include "battle/objects/condition.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "sdk/drawing/gte.h"
#include "sdk/maths.h"

#include <algorithm>
#include <cstdlib>

// --- Vectors -----------------------------------------------------------------------------------------

// Two words of an argument list
static Vector unpack(u32 x_and_y, s16 z) { return {s16(x_and_y), s16(x_and_y >> 16), z}; }

// What the game's own code calls for unit_vector; a null vector writes nothing.
static void game_packed_normalize(u32, u32 x_and_y, s16 z, Ptr<ShortVector> out) {
    const Vector v = unpack(x_and_y, z);
    if (square(v) == 0) return;
    store(*out, unit_vector(v));
}

void game_packed_angles(u32, u32 x_and_y, s16 z, Ptr<ShortVector> out) {
    const Vector v = unpack(x_and_y, z);
    if (v.x == 0 && v.z == 0) return out->set(0, v.y < 0 ? 2048 : 0, 0);
    const u32 heading = v.x ? sdk_atan2(v.z, v.x) & 0xFFF : v.z > 0 ? 1024 : 3072;
    const bool is_along_x = std::abs(v.z) < std::abs(v.x);
    const s32 share = is_along_x ? sine_table[heading].cosine : sine_table[heading].sine;
    u32 tilt = sdk_atan2(std::abs(is_along_x ? v.x : v.z), std::abs(share * v.y >> 12)) & 0x7FF;
    if (v.y < 0 && tilt < 1024) tilt = (2048 - tilt) & 0x7FF;
    out->x = s16(tilt);
    out->y = s16(heading);
}

// Gives the product's length.
static s32 game_cross_product(u32, Ptr<ShortVector> a, Ptr<ShortVector> b, Ptr<ShortVector> out) {
    const Vector product = cross(vector_of(*a), vector_of(*b));
    store(*out, product);
    return dot(product, unit_vector(product));
}

Vector turned_aside(const Vector& v, const SineCosine& angle) {
    const auto low = [](s32 number) { return u32(number) & 0xFFFF; };
    gte_write_control(kGteRotation, low(angle.cosine));
    gte_write_control(kGteRotation + 1, low(angle.sine));
    gte_write_control(kGteRotation + 2, 4096);
    gte_write_control(kGteRotation + 3, low(-angle.sine));
    gte_write_control(kGteRotation + 4, low(angle.cosine));
    return gte_rotate(v);
}

// --- Speed -------------------------------------------------------------------------------------------

void shot_fly(Shot& shot, s32 speed) {
    shot.velocity.set(s16(shot.direction.x * speed >> 12), s16(shot.direction.y * speed >> 12),
                      s16(shot.direction.z * speed >> 12));
    shot.speed = s16(speed);
}

void game_shot_send_off(Ptr<Shot> shot, Ptr<Point> direction, u16 speed) {
    shot->direction = *direction;
    shot_fly(*shot, speed);
}

void game_shot_thrust(Ptr<Shot> shot) {
    const ShotType& type = *shot->type;
    if (shot->flags & kShotHasRange && shot->range_left <= 0) return;
    if (shot->object_flags & kObjectFalls && type.guidance != kGuidesGrenade && type.guidance != kGuidesHoming) return;
    if (shot->speed >= type.top_speed || shot->speed_limit == 0) return;
    shot_fly(*shot, std::min<s32>(shot->speed + type.acceleration, type.top_speed));
}

void game_shot_brake(Ptr<Shot> shot) {
    constexpr s32 kSlowest = 64;
    if (shot->object_flags & kObjectFalls) return;
    shot_fly(*shot, std::max(shot->speed - shot->type->braking, kSlowest));
}

void shot_point(Shot& shot, const Vector& toward) {
    if (square(toward)) store(shot.direction, unit_vector(toward));
}
void game_shot_align(Ptr<Shot> shot) { shot_point(*shot, vector_of(shot->velocity)); }

void game_shot_stop(Ptr<Shot> shot) {
    shot->velocity.set(0, 0, 0);
    shot->object_flags |= kObjectFalls;
}

// --- Place -------------------------------------------------------------------------------------------

void shot_set_radius(Shot& shot, u16 radius) {
    shot.shape.round.radius = radius;
    shot.shape.round.radius_squared = square(radius);
}
void shot_grow_to_blast(Shot& shot) { shot_set_radius(shot, std::max<u16>(shot.type->radius, kSmallBlast)); }

// Gives false and leaves the place just inside when the next step would reach the edge.
static bool stays_between(Ram<s16>& place, Ram<s16>& velocity, s16 low, s16 high) {
    const s16 next = s16(place + velocity);
    if (next > low && next < high) return true;
    velocity = 0;
    place = s16(next <= low ? low + 1 : high - 1);
    return false;
}

bool game_shot_stay_on_map(Ptr<Shot> shot) {
    constexpr u16 kRippleSize = 500;
    const s16 next_x = s16(shot->position.x + shot->velocity.x), next_z = s16(shot->position.z + shot->velocity.z);
    const bool stays_in_x = stays_between(shot->position.x, shot->velocity.x, map_bounds->min_x, map_bounds->max_x);
    const bool stays_in_z = stays_between(shot->position.z, shot->velocity.z, map_bounds->min_z, map_bounds->max_z);
    if (stays_in_x && stays_in_z) return true;
    if (const Ptr<SmallEffect> effect = eng_small_effect_alloc())
        eng_edge_ripple_construct(effect, next_x, shot->position.y, next_z, kRippleSize);
    shot->speed = 0;
    shot->speed_limit = 0;
    shot->flags &= ~kShotIsActive;
    if (shot->flags & kShotHasFuse) shot->flags |= kShotFuseRuns;
    game_shot_stop(shot);
    return false;
}

void game_shot_sync_shape(Ptr<Shot> shot) {
    if (shot->type->guidance != kGuidesBolt) eng_shape_set_centre(FIELD(shot, shape), FIELD(shot, position));
}

void game_shot_leave_world(CpuState& cpu, Ptr<Shot> shot) { eng_object_leave_world(cpu, shot); }

static void game_shot_forget(Ptr<Shot> shot, Ptr<WorldObject> object) {
    if (shot->target == object) shot->target = {};
    if (shot->shooter == object) shot->shooter = {};
    if (shot->owner == object) {
        shot->owner = {};
        shot->range_left = 0;
        shot->object_flags |= kObjectFalls;
    }
    if (shot->spared == object) shot->spared = {};
    eng_object_forget_touched(shot, object);
}

// --- What it does to others --------------------------------------------------------------------------

void game_shot_add_push(Ptr<Shot> shot, Ptr<ShortVector> point, Ptr<ShortVector> push) {
    constexpr s32 kMostPush = 0x7000;
    constexpr u16 kLargestSphere = 256;
    const s32 strength = std::min<s32>(shot->type->push, kMostPush);
    Vector direction = vector_of(shot->direction);
    if (shot->type->radius > kLargestSphere) {
        const Vector away = way(shot->position, *point);
        if (square(away)) direction = unit_vector(away);
    }
    push->x += strength * direction.x >> 12;
    push->y += strength * direction.y >> 12;
    push->z += strength * direction.z >> 12;
}

static const TranslatedFunctions functions(kGame, {
    {0x801074A4, translated<game_packed_normalize>},
    {0x801077AC, translated<game_shot_forget>},
    {0x801079E4, translated<game_shot_stay_on_map>},
    {0x80107B9C, translated<game_shot_leave_world>},
    {0x80107BBC, translated<game_shot_thrust>},
    {0x80107CAC, translated<game_shot_brake>},
    {0x80107D40, translated<game_shot_align>},
    {0x80108244, translated<game_shot_stop>},
    {0x801082A8, translated<game_packed_angles>},
    {0x801086A8, translated<game_cross_product>},
    {0x8010934C, translated<game_shot_sync_shape>},
    {0x80109C98, translated<game_shot_send_off>},
    {0x80109D00, translated<game_shot_add_push>},
});
