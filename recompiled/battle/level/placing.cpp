#include "battle/level/placing.h"

#include "battle/blocks/team_base.h"
#include "battle/effects/effects.h"
#include "battle/effects/small_effects.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/level/map.h"
#include "battle/map_objects/map_objects.h"
#include "battle/match/player.h"
#include "battle/models/matrices.h"
#include "battle/objects/base_builder.h"
#include "battle/objects/scenery_frame.h"
#include "battle/objects/scenery_setup.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/team.h"
#include "battle/views/cameras.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "sys/options.h"

// --- Beside and ahead of objects -------------------------------------------------------------------

namespace {

struct Spot {
    s16 x, z;

    Spot moved(u32 angle, s16 distance) const {
        const SineCosine& direction = sine_table[angle & 0xFFF];
        return {s16(x + (direction.sine * distance >> 12)), s16(z + (direction.cosine * distance >> 12))};
    }
};
Spot spot_of(const ShortVector& position) { return {position.x, position.z}; }

// What lies on the map's edge or beyond it goes back by the margin.
s16 inside(s16 value, s16 min, s16 max, s32 margin) {
    if (value <= min) return s16(min + margin);
    if (value >= max) return s16(max - margin);
    return value;
}
Spot inside_map(const Spot& spot, s32 margin) {
    return {inside(spot.x, map_bounds->min_x, map_bounds->max_x, margin),
            inside(spot.z, map_bounds->min_z, map_bounds->max_z, margin)};
}

}  // namespace

void eng_object_point_beside(Ptr<WorldObject> object, Ptr<ShortVector> out, s16 angle) {
    constexpr s32 kGap = 128;
    const u32 direction = u32(object->heading + angle);
    const Spot spot =
        object->shape.kind == kShapeBox
            ? spot_of(object->shape.front).moved(direction, kGap)
            : spot_of(object->position).moved(direction, s16(eng_shape_extent_toward(FIELD(object, shape), 0) + kGap));
    const auto [x, z] = inside_map(spot, 1);
    out->set(x, 0, z);
}

namespace {

// On one axis: the middle of the footprint's first or last half-cell, whichever is nearer.
s16 end_of_footprint(s32 from, s32 length, s32 value) {
    constexpr s32 kHalfCell = 128;
    return s16(from + length / 2 < value ? from + length - kHalfCell : from + kHalfCell);
}

bool is_near_footprint(const TeamBase& base, const Spot& spot) {
    constexpr s32 kMargin = 64;
    const auto is_near = [](s32 from, s32 length, s32 value) {
        return from - kMargin < value && value < from + length + kMargin;
    };
    return is_near(base.grid_x, base.width, spot.x) && is_near(base.grid_z, base.depth, spot.z);
}

s16 middle_of_half_cell(s16 value) { return s16((value | 0x80) & 0xFF80); }

}  // namespace

void eng_object_cell_ahead(Ptr<WorldObject> object, Ptr<ShortVector> out) {
    const Ptr<Team> team = object.as<Actor>()->owner;
    const s32 reach = eng_shape_extent_toward(FIELD(object, shape), 0);
    const Spot position = spot_of(object->position);
    Spot spot = position.moved(object->heading, s16(reach + 256));
    if (const Ptr<TeamBase> base = team ? team->base.get() : Ptr<TeamBase>{}; base && is_near_footprint(*base, spot)) {
        const Spot nearer = position.moved(object->heading, s16(reach + 192));
        spot = {end_of_footprint(base->grid_x, base->width, nearer.x),
                end_of_footprint(base->grid_z, base->depth, nearer.z)};
    }
    spot = inside_map(spot, 128);
    out->x = middle_of_half_cell(spot.x);
    out->z = middle_of_half_cell(spot.z);
    out->y = s16(eng_ground_height(out) - 512);
}

// --- Scenery ---------------------------------------------------------------------------------------

// Drops one of ten spare level objects from the sky; colour -1 counts as 0.
static void eng_spare_scenery_drop(CpuState& cpu, s32 colour, Ptr<ShortVector> position) {
    constexpr s16 kHeight = 3600;
    cpu_enter(cpu);
    const u32 number = *next_spare_object;
    *next_spare_object = number + 1 < kSpareScenery ? number + 1 : 0;
    const Ptr<Scenery> object = *scenery + (u32(s32(*scenery_count)) + number);
    if (object->flags & kSceneryIsSpare) {  // it still lies where it fell before
        if (const Ptr<SmallEffect> effect = eng_small_effect_alloc())
            eng_blast_wave_construct(effect, FIELD(object, position), 500, 250);
        eng_object_shape_reset(object);
    }
    object->flags |= kSceneryIsSpare | kSceneryIsFalling;
    object->position.set(position->x, s16(position->y - kHeight), position->z);
    object->pitch = 0;
    object->heading = u16(sdk_rand() & 0xFFF);
    object->roll = 0;
    eng_matrix_turn_zyx(object_angles(object), FIELD(object, matrix));
    object->model = *dropped_model;
    eng_scenery_setup_shape(cpu, object);
    object->palette_row = object->shown_palette_row = s16(colour == -1 ? 0 : colour);
    object->velocity.y = 0;
    eng_scenery_wake(object);
}

u32 eng_scenery_nearest(Ptr<Ram<Ptr<Scenery>>> found, Ptr<ShortVector> position, u32 least, u32 limit) {
    const auto squared = [](s32 from, s32 to) {
        const s32 way = s16(to - from);
        return u32(way * way);
    };
    u32 nearest = ~0u;
    for (u32 i = 0; i < u16(*scenery_count); ++i) {
        const Ptr<Scenery> object = *scenery + i;
        if (object->id == -1 || object->flags & kSceneryCannotBeTarget) continue;
        const Point& place = object->position;
        const u32 distance =
            squared(position->x, place.x) + squared(position->y, place.y) + squared(position->z, place.z);
        if (distance >= nearest || distance < least || (limit && distance >= limit)) continue;
        nearest = distance;
        *found = object;
    }
    return nearest;
}

// --- Map objects -----------------------------------------------------------------------------------

namespace {

// The team whose building is nearest, the player's own left out.
Ptr<Team> nearest_other_team(const ShortVector& position) {
    Ptr<Team> nearest{};
    u32 least = ~0u;
    for (u32 i = 0; s32(i) < *scenery_count; ++i) {
        const Scenery& object = (*scenery)[i];
        if (!(object.flags & kSceneryIsBuilding) || !object.base) continue;
        const Ptr<Team> team = object.base->owner;
        if (!team || team == teams) continue;
        const s32 x = s16(object.position.x - position.x), z = s16(object.position.z - position.z);
        const u32 distance = u32(x * x) + u32(z * z);
        if (distance >= least) continue;
        least = distance;
        nearest = team;
    }
    return nearest;
}

}  // namespace

void eng_level_map_objects_create(CpuState& cpu) {
    cpu_enter(cpu);
    const StackLocal<Point> position(cpu);
    for (u32 i = 0; i < u16(*map_object_spawn_count); ++i) {
        cpu_turn(cpu);
        const MapObjectSpawn& spawn = (*map_object_spawns)[i];
        position->set(spawn.x, 0, spawn.z);
        position->y = eng_ground_height(position);
        const auto object = game_map_object_create(cpu, spawn.id, position).as<GunTurret>();
        if (!object) continue;
        if (match_settings->level == kLevelOfGiant) {
            object->team = 1;
            continue;
        }
        object->aim.y = s16(spawn.heading ^ 0x800);
        if (const Ptr<Team> team = nearest_other_team(object->position)) object->team = s16(team->number);
    }
    if (match_settings->level != kLevelOfBuilder) return;
    for (u32 i = 0; s32(i) < *scenery_count; ++i)
        if ((*scenery)[i].flags & kSceneryIsBuilder) eng_base_builder_mount_turrets(cpu, *scenery + i);
}

// --- What cameras look at --------------------------------------------------------------------------

void eng_level_pick_focus_points() {
    const Ptr<PointList> points = level_section<PointList>(&LevelBlock::focus_points);
    if (!points->count) return;
    for (u32 i = 0; i < 4; ++i) focus_picks[i] = u16(sdk_rand() % points->count);
}

Ptr<Point> level_focus_point() {
    const Ptr<PointList> points = level_section<PointList>(&LevelBlock::focus_points);
    return points->count ? FIELD(points, points) + u32(s32(s16(*focus_picks))) : Ptr<Point>{};
}

namespace {

constexpr Ptr<Point> kFocusOffset{0x80050F3C};  // half the way between the two in the scene

void place_beside(Ptr<Actor> unit, const Point& point, s32 side) {
    constexpr s32 kAhead = 1280;
    unit->position.set(s16(point.x + side * kFocusOffset->x), 0, s16(point.z + side * kFocusOffset->z - kAhead));
    unit->position.y = eng_ground_height(FIELD(unit, position));
}

void look_at(Ptr<Point> point) {
    const Ptr<Camera> camera = player_views()->camera;
    eng_camera_set_mode(camera, kCameraOfPoint);
    camera->angles.set(0, 0, 0);
    camera->angles.rest = 0;
    camera->yaw = camera->wanted_yaw = 0;
    sys_player_set_camera_mode(kCameraOfPoint, 0xFFFF);
    camera->point = point;
}

void face(Ptr<Actor> unit, u16 heading) { unit->heading = unit->wanted_heading = heading; }

}  // namespace

void eng_focus_scene_start(CpuState& cpu, Ptr<PlacedUnit> unit) {
    cpu_enter(cpu);
    const Ptr<Actor> member = teams->members[0];
    if (const Ptr<Point> point = level_focus_point()) {
        place_beside(unit, *point, 1);
        if (member) place_beside(member, *point, -1);
        look_at(point);
    }
    if (member) member->object_flags |= kObjectTumbles;
    unit_die(cpu, unit);
    face(unit, 3072);
    if (!member) return;
    member->object_flags |= kObjectTumbles;
    face(member, 1024);
}

static const TranslatedFunctions functions(kEng, {
    {0x8006F274, translated<eng_level_pick_focus_points>},
    {0x8006FD78, translated<eng_focus_scene_start>},
    {0x800A56B0, translated<eng_spare_scenery_drop>},
    {0x800A628C, translated<eng_level_map_objects_create>},
    {0x800A9348, translated<eng_object_point_beside>},
    {0x800A951C, translated<eng_object_cell_ahead>},
    {0x800A982C, translated<eng_scenery_nearest>},
});
