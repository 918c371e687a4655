/*
 * Fights from a carrier with two families of tasks: one turns the carrier until it faces
 * something, the other flies attacks. Each has its own start, checks and frame function, which
 * choose their case by the entry's id. An attack starts at kChoosesAttack, where plan makes a
 * chain of tasks to suit the carrier; those then get their way points from plan, steer, fire or
 * bomb in game_task_carrier_attack_act, and finish by game_task_carrier_attack_is_done. Ranges are
 * compared as squares, and y grows downwards, so what lies below the carrier has a positive
 * offset.
 */
#include "battle/minds/tasks/carrier_fighting.h"

#include "battle/blocks/bombs.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/seats.h"
#include "battle/match/match.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/carrier_driving.h"
#include "battle/minds/tasks/carrier_pursuit.h"
#include "battle/minds/tasks/carrier_steering.h"
#include "battle/minds/tasks/carrier_task.h"
#include "battle/minds/tasks/fighting.h"
#include "battle/minds/tasks/routes.h"
#include "battle/minds/tasks/steering.h"
#include "battle/models/matrices.h"
#include "battle/shapes/vectors.h"
#include "battle/units/unit_type.h"
#include "battle/weapons/weapon.h"
#include "sdk/maths.h"

#include <algorithm>

void game_task_carrier_aim_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind) {
    game_task_drive_start(record, entry, mind);
    // Has to follow the general start, which may set a time of its own. Counted down from 256, it
    // gives turn_to eight stretches of 32 frames.
    record->middle->task->time_left = 256;
}

// --- Aiming by the carrier -------------------------------------------------------------------------

namespace {

// Ids of the tasks that turn the carrier. choose_attack also uses kAimsAtTarget as the entry to
// make.
enum AimId : u16 { kAimsAtTarget = 433, kAimsAtUnit = 434, kAimsAtPoint = 438, kPullsTarget = 667 };

// As exactly as its steering allows.
bool game_task_carrier_faces(CpuState& cpu, Ptr<NestedTask> record, Ptr<MapObject> carrier, Ptr<ShortVector> offset) {
    cpu_enter(cpu);
    offset->y = 0;
    eng_vector_normalize(offset);
    // The coarser of the two turning steps is allowed as error; with less, the carrier could swing
    // past the direction again and again.
    const s32 tolerance = std::max(+carrier->type->steering_step, +carrier->type->turn_limit);
    // 4096 stands for straight ahead. With a tolerance of 64 the forward part has to exceed 4032,
    // which is within about 10 degrees.
    return 4096 - tolerance < game_carrier_forward_part(record->middle->task, carrier, offset);
}
bool game_task_carrier_faces_point(CpuState& cpu, Ptr<NestedTask> record, Ptr<MapObject> carrier,
                                   Ptr<ShortVector> point) {
    // A vector of its own, because game_task_carrier_faces changes what it is given and the point
    // must stay as it is.
    const StackLocal<Point> offset(cpu);
    store(*offset, way(carrier->position, *point));
    return game_task_carrier_faces(cpu, record, carrier, offset);
}
bool game_task_carrier_faces_object(CpuState& cpu, Ptr<NestedTask> record, Ptr<MapObject> carrier,
                                    Ptr<WorldObject> object) {
    return game_task_carrier_faces_point(cpu, record, carrier, FIELD(object, position));
}

bool game_task_carrier_aim_is_valid(Ptr<NestedTask> record) {
    constexpr s32 kTakesHold = 250;  // until then
    const Ride ride(record);
    if (!ride.carrier) return false;
    switch (ride.task->entry->id) {
        case kAimsAtUnit: return bool(ride.mind->other_unit);
        case kAimsAtTarget: return bool(ride.mind->target);
        case kAimsAtPoint: return ride.mind->last_way_point >= 0;
        case kPullsTarget:
            // For the first frames a target is enough; once time_left is below 250, somebody has
            // to be on the hook. As the time starts at 256 and aim_point gives frames back until
            // the carrier faces the target, the turning does not use up this grace.
            return ride.task->time_left < kTakesHold ? carrier_pulls_somebody(ride.carrier) : bool(ride.mind->target);
    }
    return false;
}

// Judges by the heading of the unit, not of the carrier, since the turret may point elsewhere than
// the hull.
bool turret_faces(CpuState& cpu, const Ride& ride, const ShortVector& point) {
    const StackLocal<Point> direction(cpu);
    store(*direction, way(ride.carrier->position, point));
    direction->y = 0;
    eng_vector_normalize(direction);
    const SineCosine& heading = sine_table[ride.unit->heading & 0xFFF];
    // Both vectors have length 4096, so the shift by 12 brings their product back to that scale:
    // equal directions give about 4096. With a heading of 0 the unit looks along z.
    return (direction->x * heading.sine + direction->z * heading.cosine) >> 12 > 4096 - ride.type->turret_turn;
}

bool game_task_carrier_aim_is_done(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ride ride(record);
    const Ptr<MapObject> carrier = ride.carrier;
    const Ptr<WorldObject> target = ride.mind->target;
    // Comes before the cases, as all but kPullsTarget read the carrier.
    if (!carrier) return false;
    switch (ride.task->entry->id) {
        case kAimsAtUnit: return game_task_carrier_faces_object(cpu, record, carrier, ride.mind->other_unit);
        case kAimsAtTarget:
            // The turret counts only if the seat has aimed, the type has a turret and the unit
            // sits where it is operated. In any other case the whole carrier has to face the
            // target.
            if (carrier->seat_has_aimed && ride.type->turret_node >= 0 &&
                game_carrier_seat_index(carrier, ride.unit) == ride.type->operator_seat)
                return turret_faces(cpu, ride, target->position);
            return game_task_carrier_faces_object(cpu, record, carrier, target);
        case kAimsAtPoint: return game_task_carrier_faces_point(cpu, record, carrier, game_way_point_last(ride.mind));
        // Pulling goes on until the target is gone, however well the carrier faces it.
        case kPullsTarget: return !target;
    }
    return false;
}

// --- Turning the carrier ---------------------------------------------------------------------------

// Forward and back in turns.
void drive_to_and_fro(const Ride& ride, bool is_forward) {
    constexpr s32 kForward = 11, kBack = -10;
    // The limits keep it creeping: throttle only below a speed of 11, reverse only down to about
    // -10, so that it turns without leaving the spot far behind.
    if (is_forward && ride.carrier->speed < kForward) ride.press_throttle();
    if (!is_forward && ride.carrier->speed >= kBack) ride.reverse();
}

void turn_to(CpuState& cpu, Ptr<NestedTask> record, const ShortVector& point) {
    constexpr s32 kPeriod = 32;  // frames in one direction
    const Ride ride(record);
    const StackLocal<Point> offset(cpu);
    store(*offset, way(ride.carrier->position, point));
    // Clears what the last frame pressed; otherwise throttle and reverse could be held together
    // when the direction changes.
    game_mind_release_input(ride.mind);
    // Tests one bit of the time left, which changes every 32 frames: 255 to 224 drive forward, 223
    // to 192 back, and so on.
    const bool is_forward = ride.task->time_left & kPeriod;
    switch (ride.carrier->kind) {
        case kKindCar:
        case kKindBike:
            drive_to_and_fro(ride, is_forward);
            // The side changes along with the direction, as in a turn in a narrow street, so that
            // both stretches turn the nose the same way.
            ride.steer(is_forward);
            break;
        case kKindTank:
        case kKindWalker:
        case kKindHovercraft:
        case kKindFloater:
        case kKindGunTurret:
        case kKindGiantWalker:
            game_task_carrier_steer(cpu, record, offset);
            // After the steering, which may press the throttle: only the stick is to remain.
            ride.input->buttons = 0;  // it turns on the spot
            break;
        // Kinds not listed go to and fro as well, but keep the same side in both directions.
        default: ride.steer(true); drive_to_and_fro(ride, is_forward);
    }
}

// Null: the unit has nothing to turn to in this frame.
Ptr<ShortVector> aim_point(CpuState& cpu, Ptr<NestedTask> record) {
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<WorldObject> target = mind->target;
    switch (ride.task->entry->id) {
        case kAimsAtUnit: return FIELD(mind->other_unit.get(), position);
        case kAimsAtPoint: return game_way_point_last(mind);
        case kPullsTarget:
            // Without a target there is nothing to turn to, and the code below may not read its
            // position.
            if (!target) return {};
            if (game_task_carrier_faces_object(cpu, record, ride.carrier, target)) {
                // Fires only until somebody is held; from then on the carrier stands still and
                // pressing again is avoided.
                if (!carrier_pulls_somebody(ride.carrier)) ride.input->buttons |= kButtonFire;
                return {};
            }
            // Still turning: the frame is given back, and the target's position is returned below.
            ride.task->time_left += 1;
    }
    // Reached by kAimsAtTarget and by kPullsTarget while it turns. The target has to exist here,
    // which the check for validity asks for in the first case and the line above in the second.
    return FIELD(target, position);
}

bool aim(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ride ride(record);
    const u16 id = ride.task->entry->id;
    // An id that this family doesn't know ends its task at once instead of turning to a point that
    // it lacks.
    if (id != kAimsAtUnit && id != kAimsAtTarget && id != kAimsAtPoint && id != kPullsTarget) {
        task_end(cpu, ride.task, true);
        return true;
    }
    if (!ride.carrier) return true;
    if (const Ptr<ShortVector> point = aim_point(cpu, record)) turn_to(cpu, record, *point);
    // Alone means at the wheel with nobody else aboard; in a carrier with a single seat it makes
    // no difference.
    const bool is_alone = ride.carrier->driver == ride.unit && ride.carrier->rider_count == 1;
    if (ride.type->seats >= 2 && is_alone) ride.carrier->seat_returns = 1;
    return true;
}

// --- Where the target is ---------------------------------------------------------------------------

// From the carrier. What lies higher is out of the way of bombs.
struct Below {
    const Vector offset;
    // Made from offset, so it has to stay declared after it: members are initialized in the order
    // of their declaration.
    const u32 distance = square(offset.x) + square(offset.z);  // squared, on the ground

    Below(const Ride& ride, const ShortVector& point) : offset(way(ride.carrier->position, point)) {}
    // A point at the same height still counts. Height takes no part in the distance, which is why
    // it is tested separately.
    bool is_within(u32 limit) const { return offset.y >= 0 && distance < limit; }
};

bool game_task_point_behind_carrier(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> point) {
    const Ride ride(record);
    const StackLocal<Point> offset(cpu);
    store(*offset, way(ride.carrier->position, *point));
    // Only the sign matters here, so the offset need not be normalized.
    return game_carrier_forward_part(ride.task, ride.carrier, offset) < 0;
}

bool game_task_point_ahead_of_carrier(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> point) {
    constexpr s32 kAhead = 3700;
    const Ride ride(record);
    const StackLocal<Point> offset(cpu);
    store(*offset, way(ride.unit->position, *point));
    // Needed because the result is compared with a fixed part of 4096: more than 3700 means within
    // about 25 degrees. Height is kept, so a target far below is not ahead.
    eng_vector_normalize(offset);
    return game_carrier_forward_part(ride.task, ride.carrier, offset) > kAhead;
}

// The deeper it lies, the farther a dive leads.
bool game_task_dive_would_hit(Ptr<NestedTask> record, Ptr<WorldObject> object) {
    constexpr u32 kRadius = 512;
    const Ride ride(record);
    const Below below(ride, object->position);
    const SineCosine& dive = sine_table[ride.type->dive_angle & 0xFFF];
    // Height divided by the tangent of the dive angle. At 45 degrees a target 1000 units lower is
    // met 1000 units ahead.
    const s32 way_ahead = quotient(below.offset.y * dive.cosine, dive.sine);
    // Adds the squares, not the lengths: 1000 ahead and a radius of 512 give a limit of about 1123
    // units, not 1512.
    return below.is_within(square(way_ahead) + square(kRadius));
}

// The faster the carrier, the farther a bomb flies.
bool game_task_bomb_could_hit(Ptr<NestedTask> record, Ptr<WorldObject> object) {
    constexpr u32 kRadius = 1280;
    const Ride ride(record);
    const Below below(ride, object->position);
    const u32 speed = u32(s32(ride.carrier->speed));
    // The way of a falling body grows with its speed and the root of the height, so squared it is
    // height times speed squared times 4/10. A height of 100 and a speed of 20 give 16000. The
    // speed enters twice, so its sign doesn't matter.
    const s32 way_ahead = s32(u32(below.offset.y) * speed * speed * 4) / 10;  // squared
    return below.is_within(u32(way_ahead) + square(kRadius));
}

// point is read only without an object, so one of the two has to be given.
bool game_task_is_right_below(Ptr<NestedTask> record, Ptr<WorldObject> object, Ptr<ShortVector> point) {
    constexpr u32 kNear = 1280 * 1280 + 1024;
    return Below(Ride(record), object ? object->position : *point).is_within(kNear);
}

// --- Bombs and shots -------------------------------------------------------------------------------

void game_carrier_aim_and_fire(Ptr<NestedTask> record) {
    const Ride ride(record);
    const Vector offset = way(ride.carrier->position, ride.mind->target->position);
    const s32 distance = s32(sdk_isqrt(s32(square(offset.x) + square(offset.z))));
    // Yaw is taken from x against z, pitch from the height against the distance on the ground; a
    // lower target gives a positive pitch.
    const s16 yaw = s16(sdk_atan2(offset.x, offset.z)), pitch = s16(sdk_atan2(offset.y, distance));
    // Turns the aircraft first and holds fire until the direction is reached.
    if (!game_task_aircraft_turn_to(record, ride.carrier, ride.input, yaw, pitch)) return;
    // Looks at the stick after the turn has set it: the aim button is added only when no pitch
    // input is left.
    if (ride.input->pad_y == 0) ride.input->buttons |= kButtonAim;
    ride.input->buttons |= kButtonFire;
}

Ptr<Route> route_of(CpuState& cpu, Ptr<WorldObject> target) {
    const Ptr<Actor> unit = target.as<Actor>();
    // The category is checked before the route is read, as only units have one. A null target
    // gives a null route.
    return target && object_category(cpu, target) == kCategoryUnit ? unit->route.get() : Ptr<Route>{};
}
// Reads the target at once, so callers have to rule out null before.
bool keeps_to_route(CpuState& cpu, Ptr<WorldObject> target) {
    return object_category(cpu, target) == kCategoryUnit && target.as<Actor>()->type->number == kUnitRouted;
}

void game_task_drop_bomb(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> place, Ptr<ShortVector> height) {
    cpu_enter(cpu);
    constexpr s32 kBelow = 256;
    const Ptr<WorldObject> target = Ride(record).mind->target;
    // 256 units lower than the given height, as y grows downwards: the bomb starts clear of the
    // carrier.
    const s16 y = s16(height->y + kBelow);
    const StackLocal<Point> point(cpu), ahead(cpu);
    point->set(place->x, y, place->z);
    // The usual case is a single bomb. Only a unit that keeps to its route gets a second one.
    if (!target || !keeps_to_route(cpu, target)) return game_bomb_drop(point, 120);
    const Ptr<Route> route = route_of(cpu, target);
    // Aims the extra bomb at another point of the route: with a count of 10, the one numbered 7.
    // Without a route or such a point only the bomb below is dropped.
    if (route && game_path_point(route, u16(route->count - 3), ahead)) {
        ahead->y = y;
        game_bomb_drop(ahead, 150);
        *bomb_countdown = 0;  // or the second one would have to wait
    }
    game_bomb_drop(point, 180);
}

bool game_task_point_aside(Ptr<NestedTask> record, Ptr<Point> out, Ptr<Point> point) {
    const s32 distance = Ride(record).type->number == kBomberId ? 6400 : 12800;
    const s16 x = point->x, z = point->z;
    *out = *point;
    // Tries right, up, left and down in turn and takes the first place inside the map. A bomber
    // over x = 1000 first tries x = 7400, other types x = 13800.
    for (const auto& [right, up] : {std::pair{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) {
        out->x = s16(x + right * distance);
        out->z = s16(z + up * distance);
        if (eng_pos_in_map(out)) return true;
    }
    *out = *point;
    // out then holds the point itself. plan doesn't look at the result, so near no free side the
    // aircraft just flies to that point.
    return false;
}

// --- Attacks by aircraft ---------------------------------------------------------------------------

enum AttackId : u16 {
    kGainsDistance = 520,  // to attack again
    kTurnsToTarget = 521,
    kDives = 522,  // and fires
    kFiresInPassing = 523,
    kChoosesAttack = 536,
    kDropsBombs = 646,
    kHoversAndFires = 659,
    kComesIntoReach = 660,
    kBombsRoute = 668,  // of a unit that keeps to one
    kGainsDistanceFromRoute = 672,
    kCircles = 673
};

// How long a step may take. kChoosesAttack falls to the 4 at the end, as it is only there to be
// split up.
s16 frames_for(u16 id) {
    switch (id) {
        case kGainsDistance:
        case kDives:
        case kFiresInPassing:
        case kDropsBombs:
        case kGainsDistanceFromRoute: return 500;
        case kTurnsToTarget:
        case kBombsRoute: return 400;
        case kHoversAndFires:
        case kComesIntoReach: return 200;
        case kCircles: return 3000;
    }
    return 4;
}

}  // namespace

void game_task_carrier_attack_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<Task> task = record->middle->task;
    game_task_bind_entry(task, entry, mind);
    // The id is read through the entry, so the binding has to come first.
    task->time_left = frames_for(task->entry->id);
}

namespace {

// --- Which attack ----------------------------------------------------------------------------------

// Stands in for the disc's code, whose table knows how each type of map object attacks. What is made last comes first.
void choose_attack(CpuState& cpu, const Ride& ride) {
    constexpr s32 kFirstType = 7, kLastType = 78;
    constexpr u16 kFires = 194, kComesNear = 220;
    const auto make = [&](std::initializer_list<u16> entries) {
        for (const u16 entry : entries) game_task_create(cpu, ride.task, entry);
    };
    const s32 id = ride.type->number;
    // Types outside 7 to 78 are handled like planes, whatever their kind says. The plus signs make
    // plain numbers of both sides, so that they have a common type.
    switch (id < kFirstType || id > kLastType ? +kKindPlane : +ride.type->kind) {
        case kKindPlane:
            // Read from right to left: gain distance, turn to the target, dive.
            if (id != kBomberId) return make({kDives, kTurnsToTarget, kGainsDistance});
            // The target can't be null here, since plan returns before this without one.
            if (keeps_to_route(cpu, ride.mind->target)) return make({kBombsRoute, kGainsDistanceFromRoute});
            return make({kDropsBombs, kTurnsToTarget, kGainsDistance});
        case kKindFloater: return make({kFiresInPassing, kTurnsToTarget, kGainsDistance});
        case kKindHelicopter:
        case kKindHelicopter2: return make({kHoversAndFires, kComesIntoReach});
        // Carriers on the ground come near, aim by turning and then fire.
        default: return make({kFires, kAimsAtTarget, kComesNear});
    }
}

// --- Where to fly ----------------------------------------------------------------------------------

bool plan(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr u32 kFar = 6400 * 6400;
    constexpr u16 kLastButOne = 0xFFFF;
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<WorldObject> target = mind->target;
    const StackLocal<Point> point(cpu), far_point(cpu);
    // Also fills point, so it may be read only after a true result. A target that is no unit or
    // has no route gives false.
    const auto find_point_of_route = [&] {
        const Ptr<Route> route = route_of(cpu, target);
        return route && game_path_point(route, kLastButOne, point);
    };
    // Holds for every id, kCircles included, although that one never reads the target.
    if (!target || !ride.carrier) return false;
    switch (ride.task->entry->id) {
        // Returns without clearing the flag, unlike the others: this task is only split and has
        // nothing to carry out itself.
        case kChoosesAttack: choose_attack(cpu, ride); return true;
        case kGainsDistance:
            game_task_point_aside(record, far_point, FIELD(target, position));
            game_way_point_push(mind, far_point);
            break;
        case kBombsRoute:
            if (!find_point_of_route()) return false;
            game_way_point_push(mind, point);
            break;
        case kGainsDistanceFromRoute:
            if (!find_point_of_route()) return false;
            if (game_object_in_range(ride.task, ride.unit, kFar, point)) {
                game_task_point_aside(record, far_point, point);
                game_way_point_push(mind, far_point);
            } else {
                // Already more than 6400 units away: with no way point left, last_way_point is -1
                // and game_task_carrier_attack_is_done ends the step at once.
                game_way_points_clear(mind);
            }
            break;
        case kCircles:
            game_way_point_push(mind, point);  // the map's middle
            break;
    }
    // The step is ready to be flown itself. Ids without a case, such as kDives, need no way point
    // and come straight here.
    ride.task->status &= ~kTaskIsUnplanned;
    return true;
}

// --- A frame of an attack --------------------------------------------------------------------------

void drop_bomb(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> place) {
    const Ptr<MapObject> carrier = Ride(record).carrier;
    const Ptr<Weapon> weapon = carrier->weapon;
    // The bomb's height comes from the weapon's muzzle, or from the carrier if it has no weapon.
    game_task_drop_bomb(cpu, record, place, weapon ? FIELD(weapon, muzzle_point) : FIELD(carrier, position));
}
void bomb_target(CpuState& cpu, Ptr<NestedTask> record) {
    const Ptr<WorldObject> target = Ride(record).mind->target;
    // Asked anew in each frame, so bombs are released only while the carrier is over the target.
    if (game_task_is_right_below(record, target, {})) drop_bomb(cpu, record, FIELD(target, position));
}

void dive(const Ride& ride, Ptr<NestedTask> record) {
    // Since y grows downwards, a smaller y means that the carrier is still above the highest
    // ground. Lower than that, it neither fires nor holds the stick fully.
    if (ride.carrier->position.y < map_bounds->highest_ground && game_task_dive_would_hit(record, ride.mind->target)) {
        ride.input->buttons |= kButtonFire;
        ride.input->pad_y = kFullStick;
    } else if (match_clock->frames & 1) {
        // Every other frame only, which halves the effect of the stick while the target can't be
        // hit yet.
        ride.input->pad_y = kFullStick;
    }
}

bool game_task_carrier_attack_act(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ride ride(record);
    const Ptr<WorldObject> target = ride.mind->target;
    const u16 id = ride.task->entry->id;
    // Checked here once, as the steps below use the carrier without asking.
    if (!ride.carrier) return true;
    switch (id) {
        case kGainsDistance:
        case kTurnsToTarget:
            if (id == kGainsDistance) game_task_carrier_pursue_way_point(cpu, record);
            else game_task_carrier_pursue_object(cpu, record, target);
            // Bombers use the flight away and the turn as well, and drop whenever they pass over
            // the target.
            if (ride.type->number == kBomberId) bomb_target(cpu, record);
            break;
        case kDives:
            game_task_carrier_pursue_object(cpu, record, target);
            dive(ride, record);
            break;
        case kFiresInPassing:
            game_task_carrier_pursue_object(cpu, record, target);
            // Fires as soon as the carrier's speed and height would carry the shot to the target.
            if (game_task_bomb_could_hit(record, target)) ride.input->buttons |= kButtonFire;
            break;
        case kDropsBombs:
            game_task_carrier_pursue_object(cpu, record, target);
            bomb_target(cpu, record);
            break;
        case kHoversAndFires: game_carrier_aim_and_fire(record); break;
        case kComesIntoReach: game_task_carrier_pursue_object(cpu, record, target); break;
        case kBombsRoute:
        case kGainsDistanceFromRoute: {
            game_task_carrier_pursue_way_point(cpu, record);
            const Ptr<Point> point = game_way_point_last(ride.mind);
            // Passes no object, so the distance is taken to the way point and not to the moving
            // unit.
            if (game_task_is_right_below(record, {}, point)) drop_bomb(cpu, record, point);
            break;
        }
        case kCircles: game_task_carrier_pursue_way_point(cpu, record); break;
    }
    return true;
}

bool game_task_carrier_attack_is_valid(Ptr<NestedTask> record) {
    const Ride ride(record);
    switch (ride.task->entry->id) {
        case kGainsDistance:
        case kTurnsToTarget:
        case kDives:
        case kFiresInPassing:
        case kDropsBombs:
        case kHoversAndFires:
        case kComesIntoReach:
        case kBombsRoute:
        // All of these read the target while acting, so losing it ends them. kCircles and
        // kChoosesAttack need only the carrier.
        case kGainsDistanceFromRoute: return ride.carrier && ride.mind->target;
    }
    return bool(ride.carrier);
}

bool game_task_carrier_attack_is_done(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr s32 kLevel = 200;
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<WorldObject> target = mind->target;
    // Without a target this is no usable point. The cases that read it rely on the check for
    // validity, except kGainsDistanceFromRoute, which doesn't use it.
    const Ptr<Point> place = FIELD(target, position);
    const auto is_near = [&](u32 limit, Ptr<ShortVector> point) {
        return game_object_in_range(ride.task, ride.unit, limit, point);
    };
    if (!ride.carrier) return false;
    switch (ride.task->entry->id) {
        case kGainsDistance: return is_near(1280 * 1280, game_way_point_last(mind));
        case kTurnsToTarget:
            // Facing the target is not enough: the roll angle must have dropped below 200 too, so
            // that the next step starts out of the curve.
            return game_task_point_ahead_of_carrier(cpu, record, place) &&
                   ride.carrier.as<Vehicle>()->angles.z < kLevel;
        case kDives:
        case kFiresInPassing:
        // Passing the target ends the run even if the carrier never came within 768 units;
        // otherwise it would circle back in the middle of the attack.
        case kDropsBombs: return is_near(768 * 768, place) || game_task_point_behind_carrier(cpu, record, place);
        case kHoversAndFires:
        case kBombsRoute: return !target;
        case kComesIntoReach: return game_mind_target_in_reach(cpu, mind, 0) != 0;
        case kGainsDistanceFromRoute:
            // -1 is what plan leaves when the carrier was far enough from the start. The squared
            // limit 0xA0000 is about 810 units.
            return mind->last_way_point == -1 || !target || is_near(0xA0000, game_way_point_last(mind));
        case kChoosesAttack:
        // Circling goes on until its 3000 frames are over or the carrier is lost.
        case kCircles: return false;
    }
    return true;
}

}  // namespace

// Helpers that are not listed, such as dive, choose_attack and aim_point, are reached only through
// these functions.
static const TranslatedFunctions functions(kGame, {
    {0x800DA274, translated<nested_task_destruct<carrier_aim_task_vtable>>},
    {0x800DA3C4, translated<game_task_carrier_aim_start>},
    {0x800DA3F8, translated<aim>, kYieldsToGameCode},
    {0x800DA734, translated<game_task_carrier_aim_is_valid>},
    {0x800DA820, translated<game_task_carrier_aim_is_done>},
    {0x800DAA98, translated<game_task_carrier_faces_object>},
    {0x800DAAF0, translated<game_task_carrier_faces>},
    {0x800DABC0, translated<game_task_carrier_faces_point>},
    {0x800DEFD0, translated<nested_task_destruct<carrier_attack_task_vtable>>},
    {0x800DF120, translated<game_carrier_aim_and_fire>},
    {0x800DF270, translated<game_task_point_aside>},
    {0x800DF380, translated<game_task_point_behind_carrier>},
    {0x800DF404, translated<game_task_point_ahead_of_carrier>},
    {0x800DF4A8, translated<game_task_dive_would_hit>},
    {0x800DF5A0, translated<game_task_bomb_could_hit>},
    {0x800DF684, translated<game_task_is_right_below>},
    {0x800DF734, translated<game_task_drop_bomb>},
    {0x800DF854, translated<game_task_carrier_attack_start>},
    {0x800DF9B4, translated<plan>, kYieldsToGameCode},
    {0x800DFD58, translated<game_task_carrier_attack_act>},
    {0x800E0210, translated<game_task_carrier_attack_is_valid>},
    {0x800E02DC, translated<game_task_carrier_attack_is_done>},
});
