/*
 * Turns the offset to a goal into stick and buttons for a carrier on the move, and brakes it near
 * the last way point. The function steer releases the input, gets the sideways and forward parts
 * of the course, and hands them to the method for tracks, wheels or turning on the spot. Braking
 * steers first and then changes the throttle and reverse that steering chose, so that order
 * matters. Distances for wheels and braking are taken to the last way point, not from the offset,
 * so the two must describe the same goal.
 */
#include "battle/minds/tasks/carrier_steering.h"

#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/carrier_task.h"
#include "battle/minds/tasks/steering.h"
#include "battle/shapes/vectors.h"
#include "sdk/maths.h"

namespace {

// --- Turning ---------------------------------------------------------------------------------------

constexpr s32 kAhead = 4000, kStraightAhead = 4080;  // of 4096: how far forward a goal lies

// Near its goal it keeps the direction that it has.
void game_task_steer_wheels(Ptr<NestedTask> record, s32 side, s32 forward, Ptr<UnitInput> input,
                            Ptr<MapObject> carrier) {
    constexpr u32 kNear = 256 * 256;
    const Ride ride(record);
    // Returning leaves pad_x as it is, which is centred after steer has released the input.
    if (forward >= kStraightAhead || game_way_point_in_range(ride.task, ride.unit, kNear)) return;
    // The side is mirrored when backing: a goal on the right steers right with a button held, but
    // left without one. A goal on the left steers right only with pad_y set.
    const bool turns_right = (side > 0 && input->buttons) || (side < 0 && input->pad_y);
    if (forward >= kAhead) {  // the wheels may be turned far enough
        // With a steering step of 40, wheels turned beyond 80 the wanted way are left alone, while
        // at exactly 80 they still get the stick.
        const s32 enough = 2 * carrier->type->steering_step, steering = carrier.as<Car>()->steering;
        if (turns_right ? steering > enough : steering < -enough) return;
    }
    input->pad_x = turns_right ? kFullStick : s16(-kFullStick);
}

void game_task_steer_on_the_spot(Ptr<NestedTask>, s32 side, s32 forward, Ptr<UnitInput> input, Ptr<MapObject> carrier) {
    const s32 turn = carrier.as<Hovercraft>()->turn, slowing = carrier->type->turn_step;
    const s32 slower = turn > 0 ? turn - slowing : turn + slowing;
    // Sums the turning still to come if it slows down from now on. With turn 60 and slowing 10
    // that is 60 * 50 / 20 = 150, the same as 50 + 40 + 30 + 20 + 10. A negative turn gives the
    // same positive sum.
    const s32 turn_left_over = quotient(s32(u32(turn) * u32(slower)), 2 * slowing);  // until it has stopped turning
    // A quarter of the missing forward part stands for the angle left. At forward 3600 it is 124,
    // less than 150, so the stick goes against the turn; at 3400 it is 174 and the turn goes on.
    const bool turns_too_far = (4096 - forward) / 4 < turn_left_over;
    const bool turns_right = turns_too_far ? turn < 0 || (turn == 0 && side <= 0) : side > 0;
    input->pad_x = turns_right ? kFullStick : s16(-kFullStick);
    // Drives only when nearly facing the goal; otherwise all buttons are dropped and it turns in
    // place.
    if (forward > kAhead) input->buttons |= kButtonDrive;
    else input->buttons = 0;
}

// --- Steering --------------------------------------------------------------------------------------

void drive_tracks(const Ride& ride, s32 side, s32 forward) {
    constexpr s32 kAside = 83;
    // With a steering step of 48 the throttle starts at forward 4000, so a tank turns first and
    // then drives.
    if (forward >= 4096 - 2 * ride.type->steering_step) ride.press_throttle();
    // A small sideways part needs no steering, unless the goal is behind, where it is small as
    // well.
    if (side >= kAside || side <= -kAside || forward < 0) ride.steer(side > 0);
}

void drive_wheels(const Ride& ride, Ptr<NestedTask> record, s32 side, s32 forward) {
    constexpr u32 kMoreInReverse = 256;
    // The extra 256 keeps a carrier from switching to and fro at the edge. With radius 100 and a
    // squared distance of 10100, one rolling forward drives on past 10000, while one backing keeps
    // backing until 10256 is passed.
    const u32 turning_circle = square(+ride.carrier->turn_radius) + (ride.carrier->speed < 0 ? kMoreInReverse : 0);
    const ShortVector& goal = *game_way_point_last(ride.mind);
    if (turning_circle < ground_distance_squared(ride.carrier->position, goal) || forward > kAhead)
        ride.press_throttle();
    else ride.reverse();
    // Must come after the choice above, because it reads the buttons and pad_y to tell driving
    // from backing.
    game_task_steer_wheels(record, side, forward, ride.input, ride.carrier);
}

s32 steer(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> offset) {
    cpu_enter(cpu);
    const Ride ride(record);
    game_mind_release_input(ride.mind);
    // The same 0 results for a goal exactly abreast, so callers cannot tell the two apart by it.
    if (!ride.carrier) return 0;
    const auto [side, forward] = carrier_course(cpu, ride.task, ride.carrier, offset);
    // Aircraft are steered like cars here. A kind not listed gets no input, but its forward part
    // is still returned.
    switch (ride.type->kind) {
        case kKindTank:
        case kKindGunTurret: drive_tracks(ride, side, forward); break;
        case kKindCar:
        case kKindBike:
        case kKindPlane:
        case kKindHelicopter:
        case kKindHelicopter2: drive_wheels(ride, record, side, forward); break;
        case kKindWalker:
        case kKindHovercraft:
        case kKindFloater:
        case kKindGiantWalker: game_task_steer_on_the_spot(record, side, forward, ride.input, ride.carrier); break;
    }
    return forward;
}

// The way from the unit to a place.
struct WayTo : StackLocal<Point> {
    WayTo(CpuState& cpu, Ptr<NestedTask> record, const ShortVector& place) : StackLocal(cpu) {
        store(**this, way(Ride(record).unit->position, place));
    }
};
const ShortVector& last_way_point(Ptr<NestedTask> record) { return *game_way_point_last(Ride(record).mind); }

}  // namespace

s32 game_task_carrier_steer_to_object(CpuState& cpu, Ptr<NestedTask> record, Ptr<WorldObject> object) {
    cpu_enter(cpu);
    // The temporary offset lives until the call has returned, so the pointer to it stays valid
    // throughout.
    return game_task_carrier_steer(cpu, record, WayTo(cpu, record, object->position));
}
s32 game_task_carrier_steer_to_way_point(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    return game_task_carrier_steer(cpu, record, WayTo(cpu, record, last_way_point(record)));
}

// --- Braking ---------------------------------------------------------------------------------------

namespace {

s32 stopping_distance(s32 speed, s32 brake) {
    constexpr s32 kWithoutBrake = 384;
    if (brake < 1) return kWithoutBrake;
    const s32 fine_speed = 64 * speed;
    // Works in 64ths of speed. Speed 10 and brake 64 give 704 * 640 / 128 = 3520, and 3520 >> 6 =
    // 55, the sum of 10 down to 1. Without a brake the fixed distance also avoids dividing by
    // zero.
    return s32(u32(fine_speed + brake) * u32(fine_speed)) / (2 * brake) >> 6;
}

void game_task_carrier_brake(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> offset, bool must_stop) {
    cpu_enter(cpu);
    constexpr u16 kComesToAStop = 639;
    game_task_carrier_steer(cpu, record, offset);
    const Ride ride(record);
    const s32 speed = ride.carrier ? +ride.carrier->speed : 0;
    // Standing, rolling backward or having no carrier leaves nothing to brake, and the steering
    // above stands.
    if (speed < 1) return;
    const s32 distance = s32(sdk_isqrt(s32(ground_distance_squared(ride.unit->position, last_way_point(record)))));
    const s32 needed = stopping_distance(speed, ride.type->brake);
    // One frame's travel is added so that braking does not start too late. With speed 10 and 55
    // needed, it keeps its throttle from 82 on, coasts from 81 to 65 and brakes below 65. With
    // must_stop it brakes at any distance.
    if (distance >= speed + needed && !must_stop) {
        if (distance < needed + (needed >> 1)) ride.release_throttle();
        return;
    }
    ride.release_throttle();
    ride.reverse();
    if (must_stop) return;
    game_task_create(cpu, ride.task, kComesToAStop);
    ride.task->status |= kTaskIsUnplanned;
}

}  // namespace

void game_task_carrier_brake_at_way_point(CpuState& cpu, Ptr<NestedTask> record, bool must_stop) {
    cpu_enter(cpu);
    game_task_carrier_brake(cpu, record, WayTo(cpu, record, last_way_point(record)), must_stop);
}

// The object is the last way point for as long as that takes.
void game_task_carrier_brake_at_object(CpuState& cpu, Ptr<NestedTask> record, Ptr<WorldObject> object, bool must_stop) {
    cpu_enter(cpu);
    const Ptr<UnitMind> mind = Ride(record).mind;
    const WayTo offset(cpu, record, object->position);
    const StackLocal<Point> taken(cpu);
    // Braking measures to the last way point, so the object has to be one meanwhile. The pop below
    // must match this push, or the mind would go on toward a leftover point.
    game_way_point_push(mind, FIELD(object, position));
    game_task_carrier_brake(cpu, record, offset, must_stop);
    game_way_point_pop(taken, mind);
}

static const TranslatedFunctions functions(kGame, {
    {0x800D9984, translated<game_task_carrier_brake_at_way_point>},
    {0x800D9A2C, translated<game_task_carrier_brake_at_object>},
    {0x800D9AEC, translated<game_task_carrier_brake>},
    {0x800D9D20, translated<game_task_carrier_steer_to_object>},
    {0x800D9D90, translated<game_task_carrier_steer_to_way_point>},
    {0x800D9E2C, translated<steer>, kYieldsToGameCode},
    {0x800DA098, translated<game_task_steer_wheels>},
    {0x800DA1B0, translated<game_task_steer_on_the_spot>},
});
