// How a shot moves through the air, bounces off the ground and touches things.
#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/map_object.h"
#include "battle/models/matrices.h"
#include "battle/objects/condition.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "battle/units/unit.h"
#include "battle/weapons/shot_frame.h"
#include "battle/weapons/shot_motion.h"
#include "sdk/drawing/gte.h"

#include <algorithm>
#include <cstdlib>

static s32 speed_ahead(const Shot& shot) { return dot(vector_of(shot.velocity), vector_of(shot.direction)); }
static bool has_range_left(const Shot& shot) { return shot.flags & kShotHasRange && shot.range_left > 0; }

// --- In the air --------------------------------------------------------------------------------------

namespace {

// Lets the air slow a shot down.
void game_shot_drag(Ptr<Shot> shot) {
    constexpr s32 kSlow = 10;
    const ShotType& type = *shot->type;
    const bool has_range = has_range_left(*shot);
    if (shot->drag == 0 || (has_range && type.acceleration)) return;
    const bool was_level = shot->velocity.y >= 0;
    const Vector before = vector_of(shot->velocity);
    const s32 kept = 4096 - shot->drag;
    store(shot->velocity, {before.x * kept >> 12, before.y * kept >> 12, before.z * kept >> 12});
    game_shot_align(shot);
    const s32 speed = speed_ahead(*shot);
    if (has_range && (shot->velocity.y != 0 || was_level)) {
        shot->speed_limit = type.top_speed;
    } else if (speed > kSlow) {
        shot->speed_limit = u16(speed);
    } else {
        shot->speed_limit = 0;
        shot->range_left = 0;
        shot->object_flags |= kObjectFalls;
    }
    if (std::abs(shot->velocity.x) < kSlow && std::abs(shot->velocity.z) < kSlow) shot->object_flags |= kObjectFalls;
}

constexpr Ram<s16> ShortVector::*kSide = &ShortVector::x, ShortVector::*kUp = &ShortVector::y,
                   ShortVector::*kAhead = &ShortVector::z;
void set_column(RotationMatrix& matrix, Ram<s16> ShortVector::*column, const Vector& v) {
    matrix.rows[0].*column = s16(v.x);
    matrix.rows[1].*column = s16(v.y);
    matrix.rows[2].*column = s16(v.z);
}

void point_ahead(Shot& shot) {
    RotationMatrix& matrix = shot.matrix;
    const Vector ahead = vector_of(shot.direction);
    if (ahead.x == 0 && ahead.y == 0) {
        matrix.set_identity();
        if (ahead.z < 0) matrix.rows[0].x = matrix.rows[2].z = -4096;
        return;
    }
    Vector up = short_vector(-(ahead.x * ahead.y) >> 12, 4096 - (ahead.y * ahead.y >> 12), -(ahead.y * ahead.z) >> 12);
    if (ahead.x == 0 && ahead.z == 0) {
        up = {matrix.rows[0].*kUp, 0, matrix.rows[2].*kUp};
        if (up.x == 0 && up.z == 0) up.x = 4096;
    }
    up = unit_vector(up);
    set_column(matrix, kAhead, ahead);
    set_column(matrix, kUp, up);
    set_column(matrix, kSide, cross(up, ahead));
}

void roll(CpuState& cpu, Ptr<Shot> shot) {
    const StackLocal<Point> angles(cpu);
    const StackLocal<RotationMatrix> turn(cpu);
    angles->z = shot->spin;
    eng_matrix_turn_zyx(angles, turn);
    gte_load_matrix(kGteRotation, FIELD(shot, matrix));
    for (const auto column : {kSide, kUp, kAhead}) {
        set_column(shot->matrix, column,
                   gte_rotate({turn->rows[0].*column, turn->rows[1].*column, turn->rows[2].*column}));
    }
}

void fall(Ptr<Shot> shot) {
    const ShotType& type = *shot->type;
    shot->velocity.y += (type.weight - type.lift + 4096) * 5 >> 11;
    game_shot_align(shot);
    shot->object_flags |= kObjectFalls;
}

void game_shot_ballistic_update(CpuState& cpu, Ptr<Shot> shot) {
    constexpr s32 kSpin = 164, kPointsAhead = 11;
    cpu_enter(cpu);
    shot->previous_position = shot->position;
    if (shot->speed) {
        shot->position.x += shot->velocity.x;
        shot->position.y += shot->velocity.y;
        shot->position.z += shot->velocity.z;
    } else if (!(shot->flags & kShotHasRange)) {
        shot->object_flags |= kObjectFalls;
    }
    if (shot->object_flags & kObjectFalls || (shot->velocity.y > 0 && !has_range_left(*shot))) fall(shot);
    else if (shot->object_flags & kObjectKeepsToGround) shot->position.y = eng_ground_height(FIELD(shot, position));
    game_shot_drag(shot);
    game_shot_sync_shape(shot);
    if (shot->speed >= kPointsAhead) point_ahead(*shot);
    shot->spin = (shot->spin + kSpin) & 0xFFF;
    if (!shot->type->keeps_upright) roll(cpu, shot);
}

}  // namespace

// --- On the ground -----------------------------------------------------------------------------------

namespace {

void roll_on(Ptr<Shot> shot) {
    ShortVector& velocity = shot->velocity;
    if (velocity.x || velocity.z) velocity.y = 0;
    else velocity.y = velocity.y == 0 ? -10 : -1;  // it has come to a stop: it hops
    shot->speed = s16(speed_ahead(*shot));
    shot->position.y = eng_ground_height(FIELD(shot, position));
    if (eng_ground_too_steep(shot->position.x, shot->position.z)) shot->speed = 0;
    game_shot_align(shot);
    if (shot->speed == 0) shot->flags &= ~kShotIsActive;
}

// Puts a shot onto the ground: where it came through, if it is deep in it.
void lift_out(Shot& shot, s32 ground) {
    constexpr s32 kNear = 50, kSmallStep = 100;
    if (shot.position.y - ground > kNear) {
        const Vector end = vector_of(shot.position), step = vector_of(shot.velocity);
        Vector place;
        s32 low = 0, high = 4096;
        do {
            const s32 part = (low + high) / 2;
            place = short_vector(end.x - (step.x * part >> 12), end.y - (step.y * part >> 12),
                                 end.z - (step.z * part >> 12));
            ground = ground_height_at(place.x, place.z);
            (ground < place.y ? low : high) = part;
        } while (std::abs(ground - place.y) >= kNear && high - low >= kSmallStep);
        store(shot.position, place);
    }
    shot.position.y = s16(ground);
}

void burst_next(Shot& shot) {
    shot.fuse = 0;
    shot.flags |= kShotHasFuse | kShotFuseRuns;
}

void bounce(CpuState& cpu, Ptr<Shot> shot) {
    const ShotType& type = *shot->type;
    shot->velocity.y = s16(-(type.bounce * shot->velocity.y) >> 12);
    if (type.flags & kShotKindBouncesAskew)
        store(shot->velocity, turned_aside(vector_of(shot->velocity), sine_table[shot->spin & 0x7F]));
    game_shot_align(shot);
    if (shot->speed >= shot->speed_limit) {
        shot->speed = s16(speed_ahead(*shot));
        shot->speed_limit = u16(shot->speed);
    }
    shot->object_flags &= ~kObjectTumbles;
    shot->object_flags |= kObjectHasLanded;
    eng_object_end_flight(cpu, shot);

    const s32 rest = std::max(type.top_speed >> 3, 3);
    if (std::abs(shot->velocity.y) > rest && shot->speed > rest) return;
    game_shot_stop(shot);
    if (type.flags & kShotKindBurstsOnHit) burst_next(*shot);
}

void strike_ground(CpuState& cpu, Ptr<Shot> shot) {
    const ShotType& type = *shot->type;
    eng_effect_spawn(cpu, kSpawnSand, FIELD(shot, position), {});
    game_shot_stop(shot);
    if (shot->flags & kShotHasFuse) shot->flags |= kShotIsActive;
    else shot->flags &= ~kShotIsActive;
    if (!(type.flags & kShotKindBurstsOnHit)) return;
    burst_next(*shot);
    const u16 radius = std::max<u16>(type.radius, kSmallBlast);
    shot_set_radius(*shot, u16(shot->flags & kShotIsBoosted ? radius + radius / 2 : radius));
}

}  // namespace

void game_shot_ground_step(CpuState& cpu, Ptr<Shot> shot) {
    cpu_enter(cpu);
    const ShotType& type = *shot->type;
    const s32 ground = eng_ground_height(FIELD(shot, position));
    if (type.bounce && shot->speed >= shot->speed_limit) shot->object_flags |= kObjectFalls;
    if (ground >= shot->position.y) return;
    if (type.guidance == kGuidesHoming && shot->range_left > 0) return roll_on(shot);
    lift_out(*shot, ground);
    if (shot->flags & kShotHasFuse) shot->flags |= kShotFuseRuns;
    if (type.bounce) bounce(cpu, shot);
    else strike_ground(cpu, shot);
}

// --- Against others ----------------------------------------------------------------------------------

namespace {

// At first a shot is still among its own.
bool passes(CpuState& cpu, const Shot& shot, Ptr<WorldObject> object) {
    constexpr u16 kYoung = 30;
    const Ptr<WorldObject> owner = shot.owner;
    if ((object == owner || object == shot.spared) && shot.age <= kYoung) return true;
    return owner && object_category(cpu, owner) == kCategoryUnit &&
           object_category(cpu, object) == kCategoryMapObject && object == owner.as<Actor>()->carrier;
}

void land_on(Shot& shot, const CollisionShape& shape) {
    shot.position.y = s16(shape_extent(shape).top - 1);
    shot.velocity.y = s16(-std::abs(shot.velocity.y * shot.type->bounce) >> 12);
}

bool game_shot_hit_test(CpuState& cpu, Ptr<Shot> shot) {
    constexpr u32 kCategories = 79;
    cpu_enter(cpu);
    const ShotType& type = *shot->type;
    const bool tells = type.radius <= kSmallBlast && type.flags & kShotKindBurstsOnHit;
    bool has_hit = false;
    Ptr<CollisionShape> landing{};
    for (const Ptr<WorldObject> object : eng_find_touched_objects(cpu, kCategories, FIELD(shot, shape))) {
        if (passes(cpu, *shot, object)) continue;
        if (tells) object_touched(cpu, object, shot);
        has_hit = true;
        if (shape_extent(object->shape).top >= shot->previous_position.y) landing = FIELD(object, shape);
    }
    if (!has_hit) return false;
    if (shot->flags & kShotHasFuse) shot->flags |= kShotFuseRuns;
    shot->object_flags |= kObjectFalls;
    if (landing) land_on(*shot, *landing);
    return true;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x801067C0, translated<game_shot_ground_step>},
    {0x8010782C, translated<game_shot_drag>},
    {0x80107DD0, translated<game_shot_ballistic_update>},
    {0x80108FF0, translated<game_shot_hit_test>},
});
