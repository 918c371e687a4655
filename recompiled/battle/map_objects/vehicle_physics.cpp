#include "battle/map_objects/vehicle_physics.h"

#include "battle/effects/effects.h"
#include "battle/effects/small_effects.h"
#include "battle/effects/spawning.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/vehicle_frame.h"
#include "battle/match/match.h"
#include "battle/models/matrices.h"
#include "sdk/drawing/gte.h"

#include <algorithm>
#include <cstdlib>

// --- Forces ------------------------------------------------------------------------------------------

namespace {

constexpr Ptr<Point> upright_axis{0x800C4628};  // what turn_push.y turns about
constexpr Ptr<Point> tilt_axis{0x800C4630};     // what tilt_push turns about, in the body's heading

// What turns about its own axes faster than this is held back.
void brake_tumbling(Vehicle& vehicle) {
    constexpr s32 kFast = 700, kBrake = 200;
    const auto brake = [&](Ram<s16>& push, s32 angle) {
        if (angle > kFast) push -= kBrake;
        else if (angle < -kFast) push += kBrake;
    };
    brake(vehicle.turn_push.z, vehicle.angles.z);
    brake(vehicle.turn_push.x, vehicle.angles.x);
}

// How the turning impulses push a point that lies so far from the centre.
Vector turning(const Vehicle& vehicle, const Vector& from_centre) {
    Vector change{};
    const auto turn = [&](s32 push, const Vector& axis) {
        const Vector side = cross(axis, from_centre);
        change = change + Vector{push * side.x >> 6, push * side.y >> 6, push * side.z >> 6};
    };
    turn(vehicle.turn_push.y, vector_of(*upright_axis));
    turn(vehicle.turn_push.x, right_of(vehicle.matrix));
    turn(vehicle.turn_push.z, ahead_of(vehicle.matrix));
    if (vehicle.tilt_push) {
        const SineCosine& heading = sine_table[vehicle.angles.y & 0xFFF];
        gte_load_heading(heading.sine, heading.cosine);
        turn(vehicle.tilt_push, gte_rotate(vector_of(*tilt_axis)));
    }
    return change;
}

// Gives how much of its sideways speed the point loses. Fast points begin to slide and do so until they are slow.
s32 grip(Vehicle& vehicle, u32 i, s32 side_speed) {
    const bool has_wheels = vehicle.kind == kKindCar || vehicle.kind == kKindBike;
    const bool has_hand_brake = has_wheels && vehicle.type->points[i].z < 0;
    Ram<u16>& state = vehicle.point_states[i];
    if (has_hand_brake && vehicle.controls & kVehicleAims) state |= kPointSlides;
    const bool slides = state & kPointSlides;
    const s32 speed = std::abs(side_speed);
    if (slides && speed <= vehicle.slide_end) state &= ~kPointSlides;
    if (!slides && speed >= vehicle.slide_start) state |= kPointSlides;
    return s16(scaled(side_speed, slides ? vehicle.slide_grip : vehicle.grip));
}

void throw_up_dust(CpuState& cpu, const Point& point) {
    constexpr s16 kRaise = 100;
    if (!(match_clock->frames & 1)) return;
    const StackLocal<Point> place(cpu);
    *place = point;
    place->y -= kRaise;
    eng_effect_spawn(cpu, kSpawnSpray, place, {});
}

// Who drives up a slope has more thrust.
s32 drive_of(const Vehicle& vehicle, u32 i, s32 slope) {
    const s32 drive = vehicle.point_drives[i];
    if (drive * slope >= 0 || !(vehicle.controls & (kVehicleDrives | kVehicleReverses))) return drive;
    return s16(drive - scaled(*gravity, slope));
}

// What friction and drive do to a point that touches the ground.
Vector rolling(CpuState& cpu, Ptr<Vehicle> vehicle, u32 i) {
    const Point& point = vehicle->points[i];
    const Vector normal = ground_normal_at(point.x, point.z);
    const SineCosine& wheel = sine_table[vehicle->wheel_angles[i] & 0xFFF];
    const Vector ahead = matrix_turn(FIELD(vehicle, matrix), {wheel.sine, 0, wheel.cosine});
    const Vector side = cross(normal, ahead);
    const s32 friction = grip(*vehicle, i, s16(dot(side, vector_of(vehicle->point_speeds[i]))));
    const Vector change = scaled(side, -friction);

    const u16 state = vehicle->point_states[i];
    const bool rolls =
        vehicle->kind == kKindPlane ? !(state & kPointSlides) : !(state & (kPointSlides | kPointWasSteep));
    if (rolls) return change + scaled(ahead, drive_of(*vehicle, i, ahead.y));
    throw_up_dust(cpu, point);
    return change;
}

struct PointChanges {
    Point of[6];
};

// Forces and speeds have a limit where they would turn round, so what was torn apart comes together again.
s32 limited(s32 n) { return std::clamp(n, -32768, 32767); }
void add_limited(ShortVector& to, const Vector& v) {
    store(to, {limited(to.x + v.x), limited(to.y + v.y), limited(to.z + v.z)});
}

// The points keep their distances.
void game_vehicle_pull_springs(Ptr<Vehicle> vehicle, Ptr<Point> changes) {
    const u32 count = vehicle->point_count;
    for (u32 i = 0; i < count; ++i)
        for (u32 j = i + 1; j < count; ++j) {
            Vector apart = way(vehicle->points[j], vehicle->points[i]);
            const s32 distance = s32(sdk_isqrt(s32(sdk_vector_normal_core(apart))));
            const s32 speed = s16(dot(apart, way(vehicle->point_speeds[j], vehicle->point_speeds[i])));
            const s32 stretch = (vehicle->distances[6 * i + j] - distance) * 16;
            const s32 force = limited(stretch - (speed * 25 >> 8));
            add_limited(changes[i], scaled(apart, force));
            add_limited(changes[j], scaled(apart, -force));
        }
}

void game_vehicle_move_points(CpuState& cpu, Ptr<Vehicle> vehicle) {
    cpu_enter(cpu);
    const u32 count = vehicle->point_count;
    if (vehicle->kind != kKindPlane || vehicle->ground_points) brake_tumbling(*vehicle);
    if (vehicle->kind != kKindFloater) vehicle->points_push.y += s16(*gravity);

    const StackLocal<PointChanges> changes(cpu);
    for (u32 i = 0; i < count; ++i) {
        Vector change =
            vector_of(vehicle->points_push) + turning(*vehicle, way(vehicle->points_centre, vehicle->points[i]));
        if (vehicle->point_states[i] & kPointIsOnGround) change = change + rolling(cpu, vehicle, i);
        store(changes->of[i], change);
    }
    game_vehicle_pull_springs(vehicle, FIELD(Ptr<PointChanges>(changes), of));

    for (Point* const push : {&vehicle->turn_push, &vehicle->points_push}) {
        push->set(0, 0, 0);
        push->rest = 0;
    }
    vehicle->tilt_push = 0;
    for (u32 i = 0; i < count; ++i) {
        Point& speed = vehicle->point_speeds[i];
        add_limited(speed, vector_of(changes->of[i]));
        add(vehicle->points[i], {speed.x >> 6, speed.y >> 6, speed.z >> 6});
    }
}

}  // namespace

void vehicle_stop_spin(Vehicle& vehicle, std::initializer_list<Vector> axes) {
    for (u32 i = 0; i + 1 < vehicle.point_count; ++i) {
        Vector outward = way(vehicle.points_centre, vehicle.points[i]);
        sdk_vector_normal_core(outward);
        Point& speed = vehicle.point_speeds[i];
        const Vector spin = way(vehicle.velocity, speed);
        for (const Vector& axis : axes) {
            const Vector side = cross(axis, outward);
            add(speed, scaled(side, -s16(dot(spin, side))));
        }
    }
}

// --- Recoil ------------------------------------------------------------------------------------------

namespace {

constexpr Ptr<Ram<s16>> recoil_spin{0x801173B4};  // turning part of a recoil, 4096 is 1.0

void push_points(Vehicle& vehicle, const Vector& force, const Vector& place) {
    const Vector whole = cross_whole(place, force), turn{limited(whole.x), limited(whole.y), limited(whole.z)};
    for (u32 i = 0; i < vehicle.point_count; ++i) {
        const Vector from_centre = way(vehicle.points_centre, vehicle.points[i]);
        add(vehicle.point_speeds[i], force + scaled(cross(turn, from_centre), *recoil_spin));
    }
}
void game_vehicle_push_at(Ptr<Vehicle> vehicle, Ptr<ShortVector> force, Ptr<ShortVector> place) {
    push_points(*vehicle, vector_of(*force), vector_of(*place));
}

void game_vehicle_recoil(Ptr<Vehicle> vehicle) {
    constexpr Vector kPlace{0, -200, 0};
    constexpr s16 kRecoilTime = 13;
    const MapObjectType& type = *vehicle->type;
    const s32 kick = s16(vehicle->kick);
    if (type.turret_node < 0 || vehicle->weapon != vehicle->mounted_weapons[0] || !kick) return;
    const SineCosine& heading = sine_table[vehicle->seat_headings[u32(type.operator_seat)] & 0xFFF];
    const Ptr<RotationMatrix> matrix = FIELD(vehicle, matrix);
    const Vector force = matrix_turn(matrix, {-kick * heading.sine >> 12, 0, -kick * heading.cosine >> 12});
    push_points(*vehicle, force, matrix_turn(matrix, kPlace));
    vehicle->recoil_time = kRecoilTime;
}

// --- The ground --------------------------------------------------------------------------------------

// Takes the motion into the ground out of a point that presses against it.
void stand_on(Vehicle& vehicle, u32 i, const Vector& normal) {
    const Point& point = vehicle.points[i];
    Point& speed = vehicle.point_speeds[i];
    const s32 into_ground = dot(normal, vector_of(speed));
    if (into_ground >= 0) return;
    const bool has_legs = vehicle.kind == kKindWalker || vehicle.kind == kKindGiantWalker;
    const bool is_steep = eng_ground_too_steep(point.x, point.z);
    if (has_legs && !is_steep) speed.y = 0;
    else add(speed, scaled(normal, -into_ground));
    if (is_steep) {
        vehicle.point_states[i] |= kPointWasSteep;
        vehicle.last_steep = match_clock->milliseconds;
    } else {
        vehicle.point_states[i] &= ~kPointWasSteep;
    }
}

void game_vehicle_touch_ground(Ptr<Vehicle> vehicle) {
    vehicle->ground_points = 0;
    for (u32 i = 0; i < vehicle->point_count; ++i) {
        Point& point = vehicle->points[i];
        const s32 depth = point.y - ground_height_at(point.x, point.z);
        if (depth <= 0) {
            vehicle->point_states[i] &= ~kPointIsOnGround;
            continue;
        }
        vehicle->point_states[i] |= kPointIsOnGround;
        ++vehicle->ground_points;
        const Vector normal = ground_normal_at(point.x, point.z);
        stand_on(*vehicle, i, normal);
        add(point, scaled(normal, -scaled(depth, normal.y)));
    }
}

void ripple_at(const Point& point) {
    constexpr u16 kSize = 600;
    if (const Ptr<SmallEffect> effect = eng_small_effect_alloc())
        eng_edge_ripple_construct(effect, point.x, point.y, point.z, kSize);
}

void keep_between(Vehicle& vehicle, u32 i, Ram<s16> ShortVector::*axis, s16 low, s16 high) {
    Point& point = vehicle.points[i];
    const s16 at = point.*axis, before = vehicle.previous_points[i].*axis;
    if (low < at && at < high) return;
    const bool is_high = low < at, was_inside = is_high ? before < high : low < before;
    if (was_inside) ripple_at(point);
    vehicle.point_speeds[i].*axis = 0;
    point.*axis = is_high ? high : low;
}

}  // namespace

void game_vehicle_stay_on_map(Ptr<Vehicle> vehicle) {
    constexpr s32 kMargin = 200;
    const MapBounds& bounds = *map_bounds;
    for (u32 i = 0; i < vehicle->point_count; ++i) {
        keep_between(*vehicle, i, &ShortVector::x, s16(bounds.min_x + kMargin), s16(bounds.max_x - kMargin));
        keep_between(*vehicle, i, &ShortVector::z, s16(bounds.min_z + kMargin), s16(bounds.max_z - kMargin));
    }
}

static void game_floater_hover(Ptr<Hovercraft> floater) {
    constexpr u32 kStandingPoints = 5;
    for (u32 i = 0; i < kStandingPoints; ++i) floater->point_states[i] |= kPointIsOnGround;
    const s32 height = eng_ground_height(FIELD(floater, position)) - floater->position.y;
    floater->points_push.y += 4 * height - 2000 - (floater->velocity.y * 137 >> 9);
}

// --- What tasks ask ----------------------------------------------------------------------------------

void game_vehicle_front(Ptr<Vehicle> carrier, u32, Ptr<ShortVector> out) {
    const Point &a = carrier->points[0], &b = carrier->points[1];
    out->set(s16((a.x + b.x) / 2), s16((a.y + b.y) / 2), s16((a.z + b.z) / 2));
}

void game_vehicle_count_steep_points(Ptr<Vehicle> carrier, Ptr<Ram<u8>> left, Ptr<Ram<u8>> right, Ptr<Ram<u8>> front,
                                     Ptr<Ram<u8>> back) {
    for (const Ptr<Ram<u8>> side : {left, right, front, back}) *side = 0;
    for (u32 i = 0; i < carrier->point_count; ++i) {
        if (carrier->point_states[i] != kPointWasSteep) continue;
        const u32 sides = u16(carrier->type->points[i].rest);
        if (sides & kPointIsLeft) ++*left;
        else if (sides & kPointIsRight) ++*right;
        if (sides & kPointIsFront) ++*front;
        else if (sides & kPointIsBack) ++*back;
    }
}

static const TranslatedFunctions functions(kGame, {
    {0x800F5CFC, translated<game_vehicle_move_points>},
    {0x800F67B4, translated<game_vehicle_touch_ground>},
    {0x800F6B38, translated<game_vehicle_pull_springs>},
    {0x800F7458, translated<game_vehicle_stay_on_map>},
    {0x800F87F4, translated<game_vehicle_front>},
    {0x800F8858, translated<game_vehicle_count_steep_points>},
    {0x800F8EC0, translated<game_vehicle_recoil>},
    {0x800F9058, translated<game_vehicle_push_at>},
    {0x800FB56C, translated<game_floater_hover>},
    {0x800FBDA0, translated<game_vehicle_touch_ground>},  // of those with legs
});
