#include "battle/map_objects/driving.h"

#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/map_objects.h"
#include "battle/map_objects/vehicle_frame.h"
#include "battle/map_objects/vehicle_physics.h"
#include "sdk/maths.h"

#include <algorithm>
#include <cstdlib>

s32 speed_ratio(s32 speed, const MapObjectType& type) {
    return std::min(quotient(std::abs(speed) * 64, type.top_speed), 4096);
}

s32 toward_zero(s32 angle, s32 step) { return angle > 0 ? std::max(angle - step, 0) : std::min(angle + step, 0); }

namespace {

// --- Throttle ----------------------------------------------------------------------------------------

s32 brake_to(s32 speed, const MapObjectType& type) {
    const s32 loss = type.coasting_loss;
    if (speed >> 6 > type.top_speed) return -type.brake;
    if (speed >> 6 < -type.reverse_speed) return type.brake;
    return -std::min(std::max(speed, -loss), loss);
}

s32 car_drive(const Vehicle& car) {
    const MapObjectType& type = *car.type;
    const s32 speed = car.forward_speed;
    if (car.controls & kVehicleDrives) {
        if (speed >= 64 * type.top_speed) return 0;
        return speed < 0 ? type.brake : type.thrust;
    }
    if (car.controls & kVehicleReverses) {
        if (speed <= -64 * type.reverse_speed) return 0;
        return speed < 0 ? -type.reverse_thrust : -type.brake;
    }
    return brake_to(speed, type);
}

// Tanks and hovercraft brake as soon as they are too fast.
s32 heavy_drive(const Vehicle& vehicle, s32 thrust) {
    const MapObjectType& type = *vehicle.type;
    const s32 speed = vehicle.forward_speed;
    if (vehicle.controls & kVehicleDrives) return speed >> 6 < type.top_speed ? thrust : -type.brake;
    if (!(vehicle.controls & kVehicleReverses)) return brake_to(speed, type);
    if (speed >= 0) return -type.brake;
    return speed >> 6 > -type.reverse_speed ? -type.reverse_thrust : s32(type.brake);
}

void set_drives(Vehicle& vehicle, s32 even, s32 odd) {
    for (u32 i = 0; i < 4; ++i) vehicle.point_drives[i] = s16(i % 2 ? odd : even);
}

}  // namespace

// --- Cars and bikes ----------------------------------------------------------------------------------

void game_car_drive(Ptr<Car> car) {
    constexpr s32 kDamping = -4020;
    const MapObjectType& type = *car->type;
    s32 drive = car_drive(*car), steering = car->steering;
    if (car->controls & kVehicleStickRight)
        steering = std::min<s32>(steering + type.steering_step, type.steering_limit);
    else if (car->controls & kVehicleStickLeft)
        steering = std::max(steering - type.steering_step, -type.steering_limit);
    else steering = toward_zero(steering, type.steering_return);

    if (car->type_number == kDrifterId) {
        const bool is_on_slope = std::any_of(car->point_states, car->point_states + car->point_count,
                                             [](u16 state) { return state & kPointWasSteep; });
        if (!is_on_slope) add(car->points_push, scaled(vector_of(car->velocity), kDamping));
        drive = steering = 0;
    }
    set_drives(*car, drive, drive);
    car->steering = s16(steering);
    car->wheel_angles[0] = car->wheel_angles[1] = s16(steering);
}

void game_car_turn_radius(Ptr<Car> car) { car->turn_radius = u16(car->type->turn_radius); }

namespace {

void game_bike_drive(Ptr<Car> bike) {
    game_car_drive(bike);
    bike->wheel_angles[1] = 0;
}

void nothing(Ptr<Vehicle>) {}

// --- Tanks -------------------------------------------------------------------------------------------

void run_track(Tank& tank, u32 track) {
    const Vector twice = vector_of(tank.point_speeds[track]) + vector_of(tank.point_speeds[track + 2]);
    const s32 step = dot(ahead_of(tank.matrix), {twice.x >> 1, twice.y >> 1, twice.z >> 1}) >> 6;
    tank.track_ways[track] += step;
    tank.track_speeds[track] = s16(step * 64);
}

void game_tank_drive(Ptr<Tank> tank) {
    const MapObjectType& type = *tank->type;
    const s32 drive = heavy_drive(*tank, tank->forward_speed < 0 ? type.brake : type.thrust);
    s32 turn = 0;
    if (!(tank->controls & kVehicleAims)) {
        const s32 most = s16(type.thrust * type.track_steering >> 6);
        if (tank->controls & kVehicleStickRight) turn = most;
        else if (tank->controls & kVehicleStickLeft) turn = -most;
    }
    set_drives(*tank, drive + turn, drive - turn);
    for (u32 track = 0; track < 2; ++track) run_track(*tank, track);
}

void game_tank_turn_radius(Ptr<Tank> tank) {
    const s32 cosine = sine_table[tank->type->steering_step & 0xFFF].cosine;
    const s32 chord = s32(sdk_isqrt(8192 - 2 * cosine));  // of the turn in a frame
    tank->turn_radius = chord > 0 ? u16(tank->forward_speed / chord) : 0;
}

void game_tank_engine_sound(Ptr<Tank> tank) {
    const s32 speed = (std::abs(tank->track_speeds[0]) + std::abs(tank->track_speeds[1])) / 2;
    map_object_tune_engine(tank, speed_ratio(speed, *tank->type));
}

// --- What turns on the spot --------------------------------------------------------------------------

constexpr Ptr<Point> spin_axis{0x800C4BA0};  // about which hovercraft lose their spin

void game_hovercraft_stop_spin(Ptr<Hovercraft> hovercraft) { vehicle_stop_spin(*hovercraft, {vector_of(*spin_axis)}); }

void game_hovercraft_drive(Ptr<Hovercraft> hovercraft) {
    const MapObjectType& type = *hovercraft->type;
    const s32 drive = heavy_drive(*hovercraft, type.thrust);
    set_drives(*hovercraft, drive, drive);
    const u32 controls = hovercraft->controls & kVehicleAims ? 0 : u32(hovercraft->controls);
    s32 turn = hovercraft->turn;
    if (controls & kVehicleStickLeft) turn = std::max(turn - type.turn_step, -type.turn_limit);
    else if (controls & kVehicleStickRight) turn = std::min<s32>(turn + type.turn_step, type.turn_limit);
    else turn = toward_zero(turn, type.turn_return);
    game_hovercraft_stop_spin(hovercraft);
    hovercraft->turn_push.y = s16(turn * 201 >> 5);
    hovercraft->turn = s16(turn);
}

// Its points stay level with the one in the middle.
void game_floater_drive(Ptr<Hovercraft> floater) {
    constexpr u32 kMiddle = 4;
    const s32 height = floater->points[kMiddle].y;
    for (u32 i = 0; i < floater->point_count; ++i) floater->points[i].y = s16(floater->type->points[i].y + height);
    game_hovercraft_drive(floater);
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800F9688, translated<game_car_drive>},
    {0x800F99A0, translated<game_car_turn_radius>},
    {0x800F99B4, translated<nothing>},
    {0x800F9A98, translated<game_bike_drive>},
    {0x800F9D34, translated<game_tank_drive>},
    {0x800FA08C, translated<game_tank_turn_radius>},
    {0x800FA114, translated<nothing>},
    {0x800FA11C, translated<game_tank_engine_sound>},
    {0x800FB460, translated<game_floater_drive>},
    {0x800FB6C8, translated<game_hovercraft_drive>},
    {0x800FB93C, translated<game_hovercraft_stop_spin>},
    {0x800FBB48, translated<nothing>},
    {0x800FBB50, translated<nothing>},
    {0x800FBD80, translated<game_hovercraft_drive>},  // of walkers
});
