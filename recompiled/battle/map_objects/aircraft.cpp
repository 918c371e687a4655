#include "battle/map_objects/aircraft.h"

#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/driving.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/vehicle_frame.h"
#include "battle/map_objects/vehicle_physics.h"
#include "sdk/drawing/gte.h"

#include <algorithm>
#include <cstdlib>

// They turn by their bank. While a point touches the ground they are cars.

namespace {

constexpr Ptr<Point> plane_lift{0x800C49D8};           // direction that planes are held up along
constexpr Ptr<Point> hover_side{0x800C4E20};           // sideways direction of a hovering helicopter
constexpr Ptr<Ram<s16>> aircraft_damping{0x801173BC};  // loss of speed along the upper axis, 4096 is 1.0

// --- Steering ----------------------------------------------------------------------------------------

// How to change a turn so that it ends at the wanted angle.
s16 game_aircraft_steer_step(Ptr<MapObject>, s16 rate, s16 error, s16 acceleration, s16 limit) {
    constexpr s32 kNearly = 12;
    const s32 arrive = 64 * error - rate, square = rate * rate, sign = error < 0 ? -1 : 1;
    if (std::abs(error) < kNearly) return s16(arrive);
    if (rate * error < 0) return s16(sign * acceleration);
    const s32 brake = s32(u32(quotient(-square, 2 * error)) * 1024) >> 16;
    const s32 braking_way = quotient(square, acceleration / 2 * 2) >> 6;
    if (std::abs(error) < braking_way) {
        const bool overshoots = sign * (rate + brake) > sign * 64 * error;
        return s16(overshoots ? arrive : brake);
    }
    if (std::abs(rate) >> 6 >= limit) return 0;
    const s32 next = (rate + sign * acceleration) >> 6;
    return s16(sign * next <= sign * error ? sign * acceleration : brake);
}

s32 short_way(s32 angle) {
    const s32 turn = angle & 0xFFF;
    return turn > 2048 ? turn - 4096 : turn;
}
s16 impulse(s32 rate) { return s16(rate * 201 >> 11); }

// Gives the impulse that turns it toward a wanted angle.
s16 steer(Ram<s16>& rate, s32 wanted, s32 angle, const SteeringRate& limits) {
    rate += game_aircraft_steer_step({}, rate, s16(wanted - angle), limits.acceleration, limits.limit);
    return impulse(rate);
}

// --- What both do ------------------------------------------------------------------------------------

void push(Aircraft& aircraft, const Vector& along, s32 strength) {
    add(aircraft.points_push, scaled(along, s16(strength)));
}
s32 speed_along(const Aircraft& aircraft, const Vector& axis) { return s16(dot(axis, vector_of(aircraft.velocity))); }

bool is_below_ceiling(const Aircraft& aircraft) { return aircraft.position.y > -aircraft.type->ceiling; }
bool is_above_ceiling(const Aircraft& aircraft) { return aircraft.position.y < -aircraft.type->ceiling; }

// What still rises above its ceiling is pushed down.
void sink_to_ceiling(Aircraft& aircraft) {
    const s32 rise = -aircraft.velocity.y;
    if (rise > 0 && aircraft.points_push.y < rise / 2 - s16(*gravity)) aircraft.points_push.y += 200;
}

void stop_all_spin(Aircraft& aircraft) {
    vehicle_stop_spin(aircraft, {right_of(aircraft.matrix), down_of(aircraft.matrix), ahead_of(aircraft.matrix)});
}
void points_align(Ptr<Aircraft> aircraft) { stop_all_spin(*aircraft); }

void drive_on_ground(Ptr<Aircraft> aircraft) {
    aircraft->bank_rate = aircraft->pitch_rate = 0;
    game_car_drive(aircraft);
}

void move_landing_gear(Aircraft& aircraft) {
    constexpr s32 kLow = 500, kStep = 300;
    const s32 height = ground_height_at(aircraft.position.x, aircraft.position.z) - aircraft.position.y;
    aircraft.landing_gear = s16(std::clamp(aircraft.landing_gear + (height > kLow ? -kStep : kStep), 0, 4096));
}

constexpr u16 kFullRotorSpeed = 600;

// --- The map's edge ----------------------------------------------------------------------------------

enum MapEdge : u32 { kNoEdge, kEdgeLowX, kEdgeHighX, kEdgeLowZ, kEdgeHighZ };

MapEdge edge_over(const Point& point) {
    constexpr s32 kMargin = 200;
    const MapBounds& bounds = *map_bounds;
    if (point.x < bounds.min_x + kMargin) return kEdgeLowX;
    if (point.x > bounds.max_x - kMargin) return kEdgeHighX;
    if (point.z < bounds.min_z + kMargin) return kEdgeLowZ;
    if (point.z > bounds.max_z - kMargin) return kEdgeHighZ;
    return kNoEdge;
}

void edge_check(Ptr<Aircraft> aircraft) {
    if (aircraft->ground_points) return game_vehicle_stay_on_map(aircraft);
    MapEdge edge = kNoEdge;
    for (u32 i = 0; i < aircraft->point_count && edge == kNoEdge; ++i) edge = edge_over(aircraft->points[i]);
    aircraft->map_edge = edge;
}

// It turns back over the map, whatever its driver wants.
template <u32 controls>
void edge_turn(Ptr<Aircraft> aircraft) {
    constexpr s32 kInward[] = {1024, 3072, 0, 2048};
    constexpr s32 kNearly = 850, kBack = 2048;
    aircraft->controls = controls;
    const u32 edge = aircraft->map_edge - kEdgeLowX;
    if (edge >= std::size(kInward)) return;
    const s32 away = (aircraft->angles.y - kInward[edge]) & 0xFFF;
    if (away > kNearly && away < kBack) aircraft->controls |= kVehicleStickLeft;
    else if (away >= kBack && away < 4096 - kNearly) aircraft->controls |= kVehicleStickRight;
}
constexpr auto game_plane_turn_back = edge_turn<kVehicleDrives | kVehicleAims>;
constexpr auto game_helicopter_turn_back = edge_turn<kVehicleDrives | kVehicleStickDown>;

void turn_radius(Ptr<Aircraft> aircraft) {
    if (aircraft->ground_points) return game_car_turn_radius(aircraft);
    const MapObjectType& type = *aircraft->type;
    const s32 cosine = sine_table[(type.bank * type.turn_gain >> 12) & 0xFFF].cosine;
    const s32 chord = s32(sdk_isqrt(8192 - 2 * cosine));  // of the turn in a frame
    aircraft->turn_radius = chord > 0 ? u16(aircraft->speed / chord * 64) : 0;
}

// --- Planes ------------------------------------------------------------------------------------------

constexpr s32 kStallRatio = 2000;  // of the top speed

void lift(Aircraft& plane, s32 strength) { push(plane, vector_of(*plane_lift), strength); }
s32 lift_by_speed(const Aircraft& plane) {
    return -(s16(*gravity) * s16(plane.speed_ratio * *plane_lift_factor >> 6)) >> 12;
}

void keep_speed(Aircraft& plane) {
    const MapObjectType& type = *plane.type;
    if (plane.controls & kVehicleDrives && plane.forward_speed >> 6 < type.top_speed) {
        push(plane, ahead_of(plane.matrix), type.thrust);
        plane.state &= ~kMapObjectHasStalled;
    }
    push(plane, vector_of(plane.velocity), -type.drag);
    const Vector down = down_of(plane.matrix);
    push(plane, down, -(speed_along(plane, down) * *aircraft_damping) >> 12);
}

// Nose up or down by the stick. Who is too slow stalls until it has speed again.
s32 plane_pitch(Aircraft& plane) {
    const s32 angle = plane.type->dive_angle;
    if (plane.speed_ratio < kStallRatio && !(plane.state & kMapObjectHasStalled)) {
        plane.state |= kMapObjectHasStalled;
        return 0;
    }
    if (plane.controls & kVehicleStickUp) return -angle;
    if (!(plane.controls & kVehicleStickDown)) return 0;
    if (plane.speed_ratio > kStallRatio) plane.state &= ~kMapObjectHasStalled;
    return angle;
}

s32 plane_bank(const Aircraft& plane) {
    if (plane.state & kMapObjectHasStalled) return 0;
    const s32 angle = plane.controls & kVehicleAims ? plane.type->hard_bank : plane.type->bank;
    if (plane.controls & kVehicleStickRight) return angle;
    return plane.controls & kVehicleStickLeft ? -angle : 0;
}

s32 plane_support(const Aircraft& plane, s32 bank) {
    const s32 fall = s16(*gravity);
    if (plane.map_edge) return -2 * fall;
    if (plane.controls & kVehicleStickDown && bank == 0) return lift_by_speed(plane);
    if (plane.controls & kVehicleStickUp) return 0;
    return plane.speed_ratio < 1000 ? -(fall * plane.speed_ratio) >> 12 : -fall;
}

// Its way over the ground follows the nose.
void fly_where_it_points(Aircraft& plane) {
    if (plane.forward_speed <= 0) return;
    const s32 x = plane.velocity.x, z = plane.velocity.z;
    const s32 speed = s16(sdk_isqrt(s32(square(x) + square(z))));
    Vector ahead = ahead_of(plane.matrix);
    ahead.y = 0;
    sdk_vector_normal_core(ahead);
    add(plane.points_push, {-x, 0, -z});
    push(plane, ahead, speed);
}

// A turn that ends has limits of its own.
const SteeringRate& limits_of(s32 wanted, s32 angle, s32 rate, const SteeringRate& turn, const SteeringRate& level) {
    return wanted == 0 && angle * rate < 0 ? level : turn;
}

void game_plane_fly(Ptr<Aircraft> plane) {
    constexpr s32 kStallPitch = -600;
    const MapObjectType& type = *plane->type;
    if (plane->map_edge) game_plane_turn_back(plane);
    keep_speed(*plane);
    s32 pitch = plane_pitch(*plane);
    const s32 bank = plane_bank(*plane);
    plane->steering = s16(toward_zero(plane->steering, type.steering_return));
    if (plane->state & kMapObjectHasStalled) pitch = kStallPitch;
    else if (is_below_ceiling(*plane)) lift(*plane, plane_support(*plane, bank));
    fly_where_it_points(*plane);
    if (is_above_ceiling(*plane)) {
        sink_to_ceiling(*plane);
        if (bank == 0) pitch = std::min(pitch, 0);
    }
    stop_all_spin(*plane);

    const s32 bank_now = short_way(plane->angles.z), pitch_now = short_way(plane->angles.x);
    plane->turn_push.z = steer(plane->bank_rate, bank, bank_now,
                               limits_of(bank, bank_now, plane->bank_rate, type.bank_rate, type.level_bank_rate));
    plane->turn_push.y = impulse(s16(type.turn_gain * bank_now >> 6));
    plane->turn_push.x = steer(plane->pitch_rate, pitch, pitch_now,
                               limits_of(pitch, pitch_now, plane->pitch_rate, type.pitch_rate, type.level_pitch_rate));
}

void game_plane_drive(Ptr<Aircraft> plane) {
    constexpr s32 kTakesOffFrom = 1000;
    if (!plane->ground_points) return game_plane_fly(plane);
    if (plane->forward_speed > kTakesOffFrom && plane->controls & kVehicleStickDown)
        lift(*plane, lift_by_speed(*plane));
    drive_on_ground(plane);
}

void game_plane_animate(Ptr<Aircraft> plane) {
    if (!plane->map_edge) move_landing_gear(*plane);
    const s32 speed = plane->rotor_speed + (plane->controls & kVehicleDrives ? 16 : -4);
    plane->rotor_speed = u16(std::clamp<s32>(speed, 0, kFullRotorSpeed));
    plane->rotor_angle += plane->rotor_speed;
}

// --- Helicopters -------------------------------------------------------------------------------------

s32 climb(const Aircraft& helicopter) { return s16(*gravity) * helicopter.type->climb >> 6; }

void hover(Aircraft& helicopter) {
    if (helicopter.forward_speed > 0) push(helicopter, ahead_of(helicopter.matrix), -helicopter.type->brake);
    if (helicopter.controls & kVehicleStickUp && is_below_ceiling(helicopter))
        helicopter.points_push.y -= climb(helicopter);
    else if (helicopter.controls & kVehicleStickDown) helicopter.points_push.y += climb(helicopter);
}

void fly_on(Aircraft& helicopter) {
    const MapObjectType& type = *helicopter.type;
    const s32 speed = helicopter.forward_speed >> 6;
    if (helicopter.controls & kVehicleDrives && speed < type.top_speed) {
        push(helicopter, ahead_of(helicopter.matrix), type.thrust);
    } else if (helicopter.controls & kVehicleStickDown && speed > -type.reverse_speed) {
        const SineCosine& heading = sine_table[helicopter.angles.y & 0xFFF];
        push(helicopter, {heading.sine, 0, heading.cosine}, -type.reverse_thrust);
    }
}

void lose_speed(Aircraft& helicopter) {
    constexpr u32 kWays = kVehicleDrives | kVehicleStickDown | kVehicleAims;
    push(helicopter, vector_of(helicopter.velocity), -helicopter.type->drag);
    const bool takes_off = helicopter.state & kMapObjectTakesOff;
    const bool flies_back = (helicopter.controls & kWays) == kVehicleStickDown;
    const Vector right = right_of(helicopter.matrix), down = down_of(helicopter.matrix);
    if (takes_off || !flies_back) {
        const s32 loss = s16(scaled(speed_along(helicopter, down), *aircraft_damping));
        push(helicopter, takes_off ? Vector{0, down.y, 0} : down, -loss);
    }
    push(helicopter, right, -(speed_along(helicopter, right) * 125 >> 10));
}

s32 helicopter_pitch(const Aircraft& helicopter) {
    if (helicopter.controls & kVehicleAims) return 0;
    const s32 angle = helicopter.type->dive_angle;
    if (helicopter.controls & kVehicleStickUp) return -angle;
    return helicopter.controls & kVehicleStickDown ? angle : 0;
}
s32 helicopter_bank(const Aircraft& helicopter) {
    const s32 angle = helicopter.type->bank;
    if (helicopter.controls & kVehicleStickRight) return angle;
    return helicopter.controls & kVehicleStickLeft ? -angle : 0;
}

// Without a driver it sinks slowly.
void hold_height(Aircraft& helicopter) {
    constexpr s32 kFast = 3000;
    const bool is_empty = !helicopter.driver && !helicopter.map_edge;
    if (is_empty && helicopter.velocity.y < kFast) helicopter.points_push.y = 0;
    else if (is_empty || is_below_ceiling(helicopter)) helicopter.points_push.y -= s16(*gravity);
}

void slide_aside(Aircraft& helicopter) {
    const MapObjectType& type = *helicopter.type;
    const SineCosine& heading = sine_table[helicopter.angles.y & 0xFFF];
    gte_load_heading(heading.sine, heading.cosine);
    const Vector side = gte_rotate(vector_of(*hover_side));
    const s32 speed = speed_along(helicopter, right_of(helicopter.matrix)) >> 5;
    if (helicopter.angles.z > 0 && speed < type.top_speed) push(helicopter, side, type.thrust);
    else if (speed > -type.top_speed) push(helicopter, side, -type.thrust);
}

void game_helicopter_fly(Ptr<Aircraft> helicopter) {
    constexpr s32 kLeastRatio = 500;
    const MapObjectType& type = *helicopter->type;
    s32 turn_gain = type.turn_gain;
    if (helicopter->map_edge) {
        turn_gain = s16(2 * turn_gain);
        game_helicopter_turn_back(helicopter);
    }
    const bool hovers = helicopter->controls & kVehicleAims;
    if (!(helicopter->state & kMapObjectTakesOff)) (hovers ? hover : fly_on)(*helicopter);
    lose_speed(*helicopter);

    const s32 ratio = std::max<s32>(helicopter->speed_ratio, kLeastRatio);
    s32 pitch = helicopter_pitch(*helicopter);
    const s32 bank = s16(scaled(helicopter_bank(*helicopter), ratio));
    helicopter->steering = s16(toward_zero(helicopter->steering, type.steering_return));
    hold_height(*helicopter);
    if (is_above_ceiling(*helicopter)) {
        sink_to_ceiling(*helicopter);
        pitch = std::min(pitch, 0);
    }
    stop_all_spin(*helicopter);

    const s32 bank_now = short_way(helicopter->angles.z);
    helicopter->turn_push.z =
        steer(helicopter->bank_rate, bank, bank_now, bank ? type.bank_rate : type.level_bank_rate);
    if (!hovers) helicopter->turn_push.y = impulse(s16(bank_now * s16((turn_gain << 12) / ratio) >> 6));
    else if (bank) slide_aside(*helicopter);
    helicopter->turn_push.x = steer(helicopter->pitch_rate, pitch, short_way(helicopter->angles.x),
                                    pitch ? type.pitch_rate : type.level_pitch_rate);
}

// It rises straight up until it is high enough.
void take_off(Aircraft& helicopter) {
    constexpr s32 kHigh = 1000;
    const s32 height = ground_height_at(helicopter.position.x, helicopter.position.z) - helicopter.position.y;
    const bool is_high = height > kHigh && !(helicopter.controls & kVehicleDrives);
    if (is_high || is_above_ceiling(helicopter)) helicopter.state &= ~kMapObjectTakesOff;
    helicopter.points_push.y -= climb(helicopter);
}

void game_helicopter_drive(Ptr<Aircraft> helicopter) {
    constexpr u32 kRises = kVehicleStickUp | kVehicleAims;
    const u32 controls = helicopter->controls;
    const bool starts = controls & kVehicleTakesOff || (controls & kRises) == kRises;
    if (helicopter->ground_points && starts) helicopter->state |= kMapObjectTakesOff;
    if (helicopter->state & kMapObjectTakesOff) take_off(*helicopter);
    if (helicopter->ground_points) drive_on_ground(helicopter);
    else game_helicopter_fly(helicopter);
}

void game_helicopter_animate(Ptr<Aircraft> helicopter) {
    move_landing_gear(*helicopter);
    helicopter->rotor_speed = kFullRotorSpeed;
    helicopter->rotor_angle += kFullRotorSpeed;
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800F3740, translated<game_aircraft_steer_step>},
    {0x800FA3B8, translated<game_plane_drive>},
    {0x800FA4F4, translated<game_plane_fly>},
    {0x800FAD70, translated<game_plane_animate>},
    {0x800FAE74, translated<points_align>},
    {0x800FB0E0, translated<edge_check>},
    {0x800FB1D8, translated<game_plane_turn_back>},
    {0x800FB290, translated<turn_radius>},
    {0x800FD760, translated<game_helicopter_drive>},
    {0x800FD8A4, translated<game_helicopter_fly>},
    {0x800FE460, translated<game_helicopter_animate>},
    {0x800FE4F8, translated<points_align>},
    {0x800FE764, translated<edge_check>},
    {0x800FE85C, translated<game_helicopter_turn_back>},
    {0x800FE914, translated<turn_radius>},
});
