#include "battle/map_objects/vehicle_frame.h"

#include "battle/effects/spawning.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/driving.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/map_objects.h"
#include "battle/map_objects/seats.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "battle/shapes/shapes.h"
#include "battle/units/unit.h"
#include "sdk/drawing/gte.h"
#include "sys/sound/sound_effects.h"

#include <algorithm>
#include <cstdlib>

void set_heading(RotationMatrix& matrix, s32 heading) {
    const SineCosine& turn = sine_table[u32(heading) & 0xFFF];
    matrix.rows[0].set(turn.cosine, 0, turn.sine);
    matrix.rows[1].set(0, 4096, 0);
    matrix.rows[2].set(s16(-turn.sine), 0, turn.cosine);
}

void set_axes(RotationMatrix& matrix, const Vector& right, const Vector& down, const Vector& ahead) {
    store(matrix.rows[0], {right.x, down.x, ahead.x});
    store(matrix.rows[1], {right.y, down.y, ahead.y});
    store(matrix.rows[2], {right.z, down.z, ahead.z});
}

// --- What its driver wants ---------------------------------------------------------------------------

namespace {

void game_vehicle_read_controls(Ptr<Vehicle> vehicle) {
    constexpr s32 kFull = 127;
    vehicle->controls = 0;
    const Ptr<Actor> driver = vehicle->driver;
    if (!driver) return;
    const UnitInput& input = driver->input;
    if (input.buttons & kButtonLook) return;

    u32 controls = 0;
    const auto add = [&](u32 control, bool is_wanted) { controls |= is_wanted ? control : 0; };
    add(kVehicleDrives, input.buttons & kButtonDrive);
    add(kVehicleStickUp, input.pad_y >= kFull);
    add(kVehicleStickDown, input.pad_y <= -kFull);
    add(kVehicleStickLeft, input.pad_x <= -kFull);
    add(kVehicleStickRight, input.pad_x >= kFull);
    add(kVehicleAims, input.buttons & kButtonAim);
    if (vehicle->kind == kKindHelicopter) {
        add(kVehicleTakesOff, input.pressed & kButtonDrive);
        if (vehicle->ground_points) controls &= ~kVehicleDrives;
    }
    const bool flies = vehicle->kind == kKindPlane || (vehicle->kind == kKindHelicopter && !vehicle->ground_points);
    if (!flies) add(kVehicleDrives, controls & kVehicleStickUp);
    add(kVehicleReverses, controls & kVehicleStickDown);
    vehicle->controls = controls;
}

// --- Rest --------------------------------------------------------------------------------------------

enum Wakefulness : u16 { kAtRest, kAwake, kWoken };

bool is_still(const Vehicle& vehicle) {
    constexpr s32 kUpright = 3000, kSlow = 100;
    constexpr u32 kMoving = kVehicleDrives | kVehicleStickUp | kVehicleStickDown | kVehicleStickLeft |
                            kVehicleStickRight | kVehicleTakesOff;
    if (!vehicle.ground_points || vehicle.matrix.rows[1].y <= kUpright) return false;
    if (vehicle.driver && vehicle.controls & kMoving) return false;
    return std::all_of(vehicle.point_speeds, vehicle.point_speeds + vehicle.point_count, [](const Point& speed) {
        return std::abs(speed.x) <= kSlow && std::abs(speed.y) <= kSlow && std::abs(speed.z) <= kSlow;
    });
}

void game_vehicle_rest_or_wake(Ptr<Vehicle> vehicle) {
    constexpr u16 kFramesUntilRest = 3;
    if (vehicle->awake == kWoken) {
        vehicle->awake = kAwake;
        return;
    }
    vehicle->still_frames = is_still(*vehicle) ? std::min<u16>(vehicle->still_frames + 1, kFramesUntilRest) : 0;
    const bool rests = vehicle->still_frames == kFramesUntilRest;
    if (!rests && !vehicle->awake && vehicle->type_number == kTrampolineId)
        sys_sfx_play_map_object(kSoundRattle, FIELD(vehicle, position));
    vehicle->awake = rests ? kAtRest : kAwake;
}

// --- Upright -----------------------------------------------------------------------------------------

bool has_tipped_over(const Vehicle& vehicle) {
    constexpr s32 kLevel = -9;
    const Point* const points = vehicle.points;
    const Vector edges[] = {way(points[0], points[1]), way(points[1], points[3]), way(points[3], points[2]),
                            way(points[2], points[0])};
    for (u32 i = 0; i < 4; ++i)
        if (cross(edges[i], edges[(i + 1) % 4]).y < kLevel) return true;
    return false;
}

void game_vehicle_stand_up(Ptr<Vehicle> vehicle) {
    if (vehicle->point_count != 5 || !has_tipped_over(*vehicle)) return;
    set_heading(vehicle->matrix, vehicle->angles.y);
    gte_load_matrix(kGteRotation, FIELD(vehicle, matrix));
    gte_load_translation(vehicle->points_centre.x, vehicle->points_centre.y, vehicle->points_centre.z);
    for (u32 i = 0; i < vehicle->point_count; ++i) store(vehicle->points[i], gte_transform(vehicle->type->points[i]));
}

// --- Motion ------------------------------------------------------------------------------------------

void game_vehicle_note_points(Ptr<Vehicle> vehicle) {
    for (u32 i = 0; i < vehicle->point_count; ++i) vehicle->previous_points[i] = vehicle->points[i];
    vehicle->previous_position = vehicle->position;
    vehicle->bottom = shape_extent(vehicle->shape).bottom;
}

// For discs without the game's own code, which knows what each kind of ground does.
void ground_effects(CpuState& cpu, Ptr<Vehicle> vehicle) {
    constexpr u32 kNone = 0;
    constexpr u32 kEffects[] = {kNone, kSpawnDust, kSpawnSpray, kNone,  // by ground kind
                                kNone, kSpawnDust, kSpawnFlakes};
    constexpr u32 kFast = 3904;
    constexpr s16 kRaise = 100;
    cpu_enter(cpu);
    if (vehicle->kind == kKindFloater) return;
    const StackLocal<Point> place(cpu);
    for (u32 i = match_clock->frames % 4; i < vehicle->point_count; i += 4) {  // or two vehicles use up all effects
        if (!(vehicle->point_states[i] & kPointIsOnGround)) continue;
        if (square(vector_of(vehicle->point_speeds[i])) < kFast) continue;
        *place = vehicle->points[i];
        const u32 ground = eng_ground_kind_at(place) & kGroundKindBits;
        if (ground >= std::size(kEffects) || kEffects[ground] == kNone) continue;
        place->y -= kRaise;
        eng_effect_spawn(cpu, kEffects[ground], place, {});
    }
}

void game_vehicle_move(CpuState& cpu, Ptr<Vehicle> vehicle) {
    cpu_enter(cpu);
    if (!vehicle->awake) return;
    game_vehicle_note_points(vehicle);
    if (vehicle->state & kMapObjectIsDying) vehicle->controls = 0;
    map_object_turn(cpu, vehicle);
    vehicle_drive(cpu, vehicle);
    if (!vehicle->map_edge) vehicle_touch_ground(cpu, vehicle);
    vehicle_move_points(cpu, vehicle);
    vehicle_find_motion(cpu, vehicle);
    if (!vehicle->map_edge) vehicle_collide(cpu, vehicle);
    game_vehicle_ground_effects(cpu, vehicle);
    vehicle_stay_on_map(cpu, vehicle);

    gte_load_matrix(kGteRotation, FIELD(vehicle, matrix));
    gte_load_translation(vehicle->points_centre.x, vehicle->points_centre.y, vehicle->points_centre.z);
    store(vehicle->position, gte_transform(vehicle->offset));
}

void count_ground_frames(Vehicle& vehicle) {
    const bool is_on_ground = std::any_of(vehicle.point_states, vehicle.point_states + vehicle.point_count,
                                          [](u16 state) { return state & kPointIsOnGround; });
    vehicle.state &= ~kMapObjectIsOnGround;
    if (is_on_ground) vehicle.state |= kMapObjectIsOnGround;
    vehicle.ground_frames = is_on_ground ? vehicle.ground_frames + 1 : 0;
}

void list_in_sectors(CpuState& cpu, Ptr<Vehicle> vehicle) {
    if (!vehicle->map_edge) return eng_object_update_sector(cpu, vehicle, false);
    eng_object_update_sector_clamped(cpu, vehicle);
    for (const Ram<Ptr<Actor>>& rider : vehicle->riders)
        if (rider) eng_object_update_sector_clamped(cpu, rider);
}

}  // namespace

bool game_vehicle_update(CpuState& cpu, Ptr<Vehicle> vehicle) {
    cpu_enter(cpu);
    if (!game_map_object_update(cpu, vehicle)) return false;
    vehicle->speed_ratio = s16(speed_ratio(vehicle->forward_speed, *vehicle->type));
    count_ground_frames(*vehicle);
    game_vehicle_read_controls(vehicle);
    game_vehicle_rest_or_wake(vehicle);
    game_vehicle_stand_up(vehicle);
    game_vehicle_move(cpu, vehicle);
    game_map_object_update_points(vehicle);
    vehicle_animate(cpu, vehicle);
    game_carrier_turn_seats(vehicle);
    map_object_aim(cpu, vehicle);
    game_carrier_turn_turret(vehicle);
    game_map_object_tune_sounds(cpu, vehicle);
    list_in_sectors(cpu, vehicle);
    return true;
}

// --- How it lies -------------------------------------------------------------------------------------

namespace {

void game_matrix_angles(Ptr<MapObject>, Ptr<RotationMatrix> matrix, Ptr<ShortVector> angles) {
    const ShortVector* const rows = matrix->rows;
    angles->y = s16(sdk_atan2(rows[0].z, rows[2].z));
    const SineCosine& heading = sine_table[-angles->y & 0xFFF];
    gte_load_heading(heading.sine, heading.cosine);
    const Vector ahead = gte_rotate({rows[0].z, rows[1].z, rows[2].z});
    const Vector right = gte_rotate({rows[0].x, rows[1].x, rows[2].x});
    angles->x = s16(-sdk_atan2(ahead.y, ahead.z));
    const SineCosine& pitch = sine_table[-angles->x & 0xFFF];
    angles->z = s16(sdk_atan2((right.y * pitch.cosine - right.z * pitch.sine) >> 12, right.x));
}

void game_vehicle_find_motion(CpuState& cpu, Ptr<Vehicle> vehicle) {
    cpu_enter(cpu);
    vehicle_find_matrix(cpu, vehicle);
    Vector centre = vector_of(vehicle->points[0]), velocity{};
    for (u32 i = 1; i < vehicle->point_count; ++i) centre = centre + vector_of(vehicle->points[i]);
    for (u32 i = 0; i < vehicle->point_count; ++i)
        velocity = velocity + scaled(vector_of(vehicle->point_speeds[i]), vehicle->point_share);
    store(vehicle->points_centre, scaled(centre, vehicle->point_share));
    store(vehicle->velocity, velocity);
    vehicle->velocity.rest = 0;
    vehicle->forward_speed = s16(dot(vector_of(vehicle->velocity), ahead_of(vehicle->matrix)));
    vehicle->speed = vehicle->forward_speed >> 6;
    game_matrix_angles(vehicle, FIELD(vehicle, matrix), FIELD(vehicle, angles));
}

// [8] numbers of the points whose differences give the body's x axis, then its z axis
constexpr Ptr<Ram<u8>> axis_points{0x801173AC};

Vector along_axis(Ptr<Vehicle> vehicle, u32 first) {
    const auto point = [&](u32 i) { return vector_of(FIELD(vehicle, points)[axis_points[first + i]]); };
    const Vector twice = point(0) - point(1) + point(2) - point(3);
    return {twice.x >> 1, twice.y >> 1, twice.z >> 1};
}

void find_matrix(RotationMatrix& matrix, const Vector& x, const Vector& z) {
    const Vector whole = cross_whole(x, z);
    const Vector up = with_length_one({whole.x >> 6, whole.y >> 6, whole.z >> 6});
    const Vector right = with_length_one(x);
    set_axes(matrix, right, Vector{} - up, cross(up, right));
}

void game_vehicle_find_matrix(Ptr<Vehicle> vehicle) {
    find_matrix(vehicle->matrix, along_axis(vehicle, 0), along_axis(vehicle, 4));
}

// Those with legs stand upright on any slope.
void find_upright_matrix(Ptr<Vehicle> walker) {
    const Vector x = along_axis(walker, 0), z = along_axis(walker, 4);
    find_matrix(walker->matrix, {x.x, 0, x.z}, {z.x, 0, z.z});
}
constexpr auto game_walker_find_matrix = find_upright_matrix, game_giant_find_matrix = find_upright_matrix;

// A bike has two points, and leans neither way.
void game_bike_find_matrix(Ptr<Car> bike) {
    const Vector length = vector_of(bike->points[0]) - vector_of(bike->points[1]);
    const Vector right = with_length_one({length.z, 0, -length.x}), ahead = with_length_one(length);
    set_axes(bike->matrix, right, cross(ahead, right), ahead);
}

void game_vehicle_aim_matrices(Ptr<MapObject> object) {
    const MapObjectType& type = *object->type;
    const auto turns = [&](u32 i) { return object->weapon == object->mounted_weapons[i] && type.weapon_turns[i]; };
    object->aim_pitch_matrix.set_identity();
    if (!turns(0) && !turns(1)) {
        object->aim_yaw_matrix = object->matrix;
        return;
    }
    const Ptr<RotationMatrix> aim = FIELD(object, aim_yaw_matrix);
    set_heading(*aim, object->turret_heading);
    matrix_multiply(FIELD(object, matrix), aim, aim);
}

void game_vehicle_end_frame(Ptr<Vehicle> vehicle) { vehicle->unread_word = 0; }

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800F53B8, translated<game_vehicle_update>},
    {0x800F559C, translated<game_vehicle_move>},
    {0x800F5764, translated<game_vehicle_read_controls>},
    {0x800F58F0, translated<game_vehicle_note_points>},
    {0x800F59CC, translated<game_vehicle_aim_matrices>},
    {0x800F6E34, translated<game_vehicle_find_motion>},
    {0x800F7058, translated<game_vehicle_find_matrix>},
    {0x800F72E0, translated<game_vehicle_rest_or_wake>},
    {0x800F7688, translated<game_matrix_angles>},
    {0x800F86AC, translated<ground_effects>, kYieldsToGameCode},
    {0x800F8DF8, translated<game_vehicle_end_frame>},
    {0x800F9234, translated<game_vehicle_stand_up>},
    {0x800F9AC8, translated<game_bike_find_matrix>},
    {0x800FBDC0, translated<game_walker_find_matrix>},
    {0x801007E8, translated<game_giant_find_matrix>},
});
