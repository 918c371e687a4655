/*
 * Steers a unit's carrier toward scenery, another unit or a way point, and decides how long such a
 * task runs and when it is done. Starting binds a task to its entry, whose number then picks the
 * goal, the action and the finish test. Acting takes the offset from unit to goal to
 * game_task_plane_steer, which releases the mind's input and sets buttons and stick anew for the
 * kind of carrier. Tasks for a given point push it as a way point at the start and later steer to
 * the last way point. Height grows toward negative y.
 */
#include "battle/minds/tasks/carrier_pursuit.h"

#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/carrier_steering.h"
#include "battle/minds/tasks/carrier_task.h"
#include "battle/minds/tasks/steering.h"
#include "battle/minds/tasks/travel.h"
#include "battle/models/matrices.h"
#include "battle/shapes/vectors.h"
#include "sdk/maths.h"

// --- Making them -----------------------------------------------------------------------------------

namespace {

// What a pursuit is after, by its entry's number; null: nothing.
Ptr<WorldObject> goal_of(Ptr<Task> task) {
    // The other two pursuit numbers have no object and fall through to null, which callers must
    // expect. A new number with an object belongs here and in game_task_pursue_is_valid.
    switch (task->entry->number) {
        case kPursueScenery: return task->mind->chosen_scenery;
        case kPursueTarget: return task->mind->target;
        case kPursueOther: return task->mind->other_unit;
    }
    return {};
}

}  // namespace

void game_task_pursue_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<Task> task = record->middle->task;
    // Binding comes first, since the number and the goal below are read through the task.
    game_task_bind_entry(task, entry, mind);
    const u16 number = task->entry->number;
    if (number == kPursueInReverse || number == kPursuePoint) task->time_left = 90;
    // The distance to the goal sets the time, cut to 16 bits. If the goal is missing, the time
    // stays as binding left it.
    if (const Ptr<WorldObject> goal = goal_of(task))
        task->time_left = s16(game_task_frames_to_point(task, FIELD(goal, position)));
}

// --- Flying ----------------------------------------------------------------------------------------

namespace {

// On the ground the reverse input is held throughout and the throttle comes and goes. From frame 2
// to 60 both are pressed, from 61 to 127 only reverse, and from 128, where the remainder is 0
// again, both once more. In the air, or in the first ground frame, there is just throttle.
void drive_with_pauses(const Ride& ride) {
    constexpr u32 kPeriod = 128, kDrives = 60;  // frames
    const u32 frames_on_ground = ride.carrier->ground_frames;
    if (frames_on_ground > 1) ride.reverse();
    if (frames_on_ground <= 1 || frames_on_ground % kPeriod <= kDrives) ride.press_throttle();
}

bool is_too_low(const Ride& ride) {
    constexpr s32 kLowest = -767, kLowestInFight = -1536;
    const s32 y = ride.carrier->position.y, ceiling = ride.type->ceiling;
    // A bomber must stay above 767, or from 1536 up once its mind has a target.
    if (ride.type->number == kBomberId) return y >= kLowest || (y > kLowestInFight && ride.mind->target);
    // Others must reach seven eighths of their ceiling: with a ceiling of 4096 the limit is 512 -
    // 4096 = -3584, so a y of -3000 is too low.
    return y > (ceiling >> 3) - ceiling;
}

// Turning toward the goal, the aircraft would fly around it.
bool is_in_turning_circle(const Ride& ride, const ShortVector& goal, bool is_right) {
    const Ptr<Vehicle> aircraft = ride.carrier.as<Vehicle>();
    const SineCosine& heading = sine_table[u32(aircraft->angles.y) & 0xFFF];
    const s32 radius = s16(aircraft->turn_radius), side = is_right ? 1 : -1;
    // The circle's centre lies one turn radius to the chosen side, at right angles to the heading;
    // sines and cosines have 12 fraction bits. With heading 0, radius 1000 and a right turn it is
    // at x + 1000, so a goal 500 to the right is 500 from the centre and inside. Height plays no
    // part.
    const s32 x = aircraft->position.x + side * (radius * heading.cosine >> 12);
    const s32 z = aircraft->position.z + side * (-radius * heading.sine >> 12);
    return square(x - goal.x) + square(z - goal.z) < square(radius);
}

// The aircraft has a bank already, and comes out of it in time.
void bank_toward(const Ride& ride, s32 side, s32 forward) {
    constexpr s32 kAhead = 4000, kStraightAhead = 4080, kLevel = 32;
    const Ptr<Aircraft> aircraft = ride.carrier.as<Aircraft>();
    // Adding this to the bank tells where the bank is heading, so that the stick can be reversed
    // before it overshoots.
    const s32 bank = aircraft->angles.z, change = aircraft->bank_rate >> 5;
    if (forward < kAhead) {
        // Well off course, the wanted bank is three times the sideways part. With side 100 the
        // stick goes right at bank 250 and is left alone from 300 on.
        if (side > 0 ? bank < 3 * side : 3 * side < bank) ride.steer(side > 0);
    } else if (forward < kStraightAhead) {
        // Nearly on course, it keeps a slight bank of about 32 toward the goal, always pushing one
        // way or the other. With side above 0 and change 8, bank 24 still steers right and bank 25
        // steers left.
        ride.steer(side > 0 ? change + bank <= kLevel : change + bank < -kLevel);
    } else if (bank != 0) {
        // On course, it levels out. At bank 20 with change -5 it steers left, but with change -25
        // the bank would pass zero, so it steers right to catch it.
        ride.steer(bank > 0 ? -change >= bank : bank < -change);
    }
}

// --- Helicopters -----------------------------------------------------------------------------------

void game_task_helicopter_steer(Ptr<NestedTask> record, Ptr<ShortVector> offset) {
    const Ride ride(record);
    const Ptr<Vehicle> helicopter = ride.carrier.as<Vehicle>();
    const s32 ceiling = ride.type->ceiling;
    // With ground points it simply drives, and neither height nor direction is looked at.
    if (helicopter->ground_points) {
        ride.input->buttons = kButtonDrive;
    } else if (helicopter->position.y > (ceiling >> 3) - ceiling) {
        ride.input->buttons = kButtonAim;  // hovers and climbs
        ride.input->pad_y = kFullStick;
    } else if (game_task_aircraft_turn_to(record, helicopter, ride.input, s16(sdk_atan2(offset->x, offset->z)), 0)) {
        ride.input->buttons = kButtonDrive;
    }
}

}  // namespace

bool game_task_aircraft_turn_to(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<UnitInput> input, s16 yaw, s16 pitch) {
    constexpr s32 kSteep = 100, kNearlyRight = 128;
    const Ptr<Aircraft> aircraft = carrier.as<Aircraft>();
    // The stick is pushed only while the turn left is more than three steps of the present rate
    // would cover. For a turn of 200, a bank_rate of 1600 gives 150 and pushes right; 2400 gives
    // 225 and lets go.
    const s32 turn = s16(yaw - aircraft->angles.y), change = 3 * (aircraft->bank_rate >> 5);
    if (turn > 0 && change < turn) input->pad_x = kFullStick;
    if (turn <= 0 && turn < change) input->pad_x = -kFullStick;
    // A wanted pitch of 0 makes this 0, so pad_y keeps what the caller set. Otherwise differences
    // up to 100 either way are tolerated, which keeps the stick from flickering.
    const s32 dive = pitch ? -aircraft->angles.x - pitch : 0;
    if (dive > kSteep) input->pad_y = -kFullStick;
    if (dive < -kSteep) input->pad_y = kFullStick;
    // The mask drops whole circles of 4096, so a difference of -4000 counts as 96 and passes.
    return (turn & 0xFFF) < kNearlyRight;
}

// --- Toward a goal ---------------------------------------------------------------------------------

namespace {

bool game_task_plane_steer(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> offset, Ptr<ShortVector> goal) {
    cpu_enter(cpu);
    const Ride ride(record);
    // Input is released before the carrier is tested, so a unit without one does not go on with
    // its last input.
    game_mind_release_input(ride.mind);
    if (!ride.carrier) return true;
    const auto [side, forward] = carrier_course(cpu, ride.task, ride.carrier, offset);
    switch (ride.carrier->kind) {
        case kKindFloater: game_task_carrier_steer(cpu, record, offset); return true;
        case kKindHelicopter:
        case kKindHelicopter2: game_task_helicopter_steer(record, offset); return true;
    }
    // Helicopters and floaters have returned by now. The rest get throttle first, then the climb,
    // then exactly one choice of sideways steering.
    drive_with_pauses(ride);
    if (is_too_low(ride)) ride.reverse();  // which pulls the nose up
    // A goal inside the circle would be orbited for as long as the turn went on, so the aircraft
    // steers away from it until it lies outside.
    if (is_in_turning_circle(ride, *goal, side > 0)) ride.steer(side <= 0);
    else bank_toward(ride, side, forward);
    return true;
}

// Both the offset and the goal itself are passed on: the course comes from the offset, the turning
// circle test from the goal's place. The offset is measured from the unit, the circle from the
// carrier.
bool pursue(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> goal) {
    const StackLocal<Point> offset(cpu);
    store(*offset, way(Ride(record).unit->position, *goal));
    return game_task_plane_steer(cpu, record, offset, goal);
}

}  // namespace

bool game_task_carrier_pursue_object(CpuState& cpu, Ptr<NestedTask> record, Ptr<WorldObject> object) {
    cpu_enter(cpu);
    // This is the object's own position field, so each call aims at where the object is now.
    return pursue(cpu, record, FIELD(object, position));
}
bool game_task_carrier_pursue_way_point(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    return pursue(cpu, record, game_way_point_last(Ride(record).mind));
}

// --- The pursuit -----------------------------------------------------------------------------------

namespace {

bool game_task_pursue_is_valid(Ptr<NestedTask> record) {
    const Ride ride(record);
    const u16 number = ride.task->entry->number;
    const bool needs_goal = number == kPursueScenery || number == kPursueTarget || number == kPursueOther;
    // A carrier is always required. Turning in reverse and pursuing a point are valid without an
    // object, while the other three end being valid as soon as theirs is null.
    return ride.carrier && (!needs_goal || goal_of(ride.task));
}

bool game_task_carrier_turn_in_reverse(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ride ride(record);
    game_mind_release_input(ride.mind);
    // Right is the choice when there is no goal or no carrier, and also when the goal lies dead
    // ahead or behind.
    bool is_right = true;
    // This reads the mind's general goal, not one of the three objects that goal_of picks from.
    if (const Ptr<WorldObject> goal = ride.mind->goal; goal && ride.carrier) {
        const StackLocal<Point> direction(cpu);
        store(*direction, way(ride.carrier->position, goal->position));
        eng_vector_normalize(direction);
        is_right = game_carrier_sideways_part(ride.task, ride.carrier, direction) >= 0;
    }
    ride.steer(is_right);
    ride.reverse();
    return true;
}

bool game_task_pursue_act(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ptr<Task> task = record->middle->task;
    if (task->entry->number == kPursueInReverse) return game_task_carrier_turn_in_reverse(cpu, record);
    const Ptr<WorldObject> goal = goal_of(task);
    // Without an object it reports true and leaves the input as it was. That includes
    // kPursuePoint, for which goal_of gives null.
    return !goal || game_task_carrier_pursue_object(cpu, record, goal);
}

// Scenery and targets are done within 1024, a point within 256, both written as squares. A missing
// object counts as not done; turning in reverse and kPursueOther never report done here, and an
// unlisted number is done at once.
bool game_task_pursue_is_done(Ptr<NestedTask> record) {
    constexpr u32 kNear = 1024 * 1024, kNearPoint = 256 * 256;
    const Ride ride(record);
    switch (ride.task->entry->number) {
        case kPursueScenery:
        case kPursueTarget: {
            const Ptr<WorldObject> goal = goal_of(ride.task);
            return goal && game_object_in_range(ride.task, ride.unit, kNear, FIELD(goal, position));
        }
        case kPursuePoint: return game_way_point_in_range(ride.task, ride.unit, kNearPoint);
        case kPursueInReverse:
        case kPursueOther: return false;
    }
    return true;
}

bool game_task_pursue_get_free(Ptr<NestedTask>) { return true; }

// --- To a given point ------------------------------------------------------------------------------

void game_task_drive_to_point_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point) {
    const Ptr<Task> task = record->middle->task;
    // The point must be pushed before the time is worked out below, since that measures the way to
    // it.
    game_way_point_push(mind, point);
    game_task_bind_entry(task, entry, mind);
    task->time_left = s16(game_task_frames_to_way_point(task));
}

// Unlike the drive to a point, this leaves the time as binding set it.
void game_task_pursue_point_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point) {
    game_way_point_push(mind, point);
    game_task_bind_entry(record->middle->task, entry, mind);
}

bool game_task_pursue_point_act(CpuState& cpu, Ptr<NestedTask> record) {
    return game_task_carrier_pursue_way_point(cpu, record);
}

// Shared by the drive and the flight to a point, hence its two addresses in the table below.
bool finish(CpuState& cpu, Ptr<NestedTask> record, bool is_done) {
    return game_task_end_at_way_point(cpu, record->middle, is_done);
}

template <Ptr<VirtualSlot> vtable, auto start>
Ptr<NestedTask> construct(Ptr<NestedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point) {
    // The base is built only when is_complete is set; otherwise the caller must have done so, as
    // the next line already needs the middle part and its task. The vtable follows the base, so
    // that this task's own one stands.
    if (is_complete) nested_task_construct(record);
    record->middle->task->vtable = vtable;
    start(record, entry, mind, point);
    return record;
}

}  // namespace

Ptr<NestedTask> game_task_drive_to_point_construct(Ptr<NestedTask> record, bool is_complete, u16 entry,
                                                   Ptr<UnitMind> mind, Ptr<Point> point) {
    return construct<drive_to_point_task_vtable, game_task_drive_to_point_start>(record, is_complete, entry, mind,
                                                                                 point);
}
Ptr<NestedTask> game_task_pursue_point_construct(Ptr<NestedTask> record, bool is_complete, u16 entry,
                                                 Ptr<UnitMind> mind, Ptr<Point> point) {
    return construct<pursue_point_task_vtable, game_task_pursue_point_start>(record, is_complete, entry, mind, point);
}

static const TranslatedFunctions functions(kGame, {
    {0x800DAC14, translated<nested_task_destruct<drive_to_point_task_vtable>>},
    {0x800DAD70, translated<game_task_drive_to_point_construct>},
    {0x800DB048, translated<game_task_drive_to_point_start>},
    {0x800DB0C4, translated<finish>},
    {0x800DB11C, translated<nested_task_destruct<pursue_task_vtable>>},
    {0x800DB26C, translated<game_task_pursue_start>},
    {0x800DB3A8, translated<game_task_pursue_is_valid>},
    {0x800DB44C, translated<game_task_pursue_act>},
    {0x800DB51C, translated<game_task_pursue_is_done>},
    {0x800DB5F0, translated<game_task_pursue_get_free>},
    {0x800DB5F8, translated<game_task_carrier_turn_in_reverse>},
    {0x800DB6F4, translated<game_task_carrier_pursue_object>},
    {0x800DB764, translated<game_task_carrier_pursue_way_point>},
    {0x800DB804, translated<game_task_plane_steer>},
    {0x800DBC28, translated<game_task_helicopter_steer>},
    {0x800DBD08, translated<game_task_aircraft_turn_to>},
    {0x800DBDE0, translated<nested_task_destruct<pursue_point_task_vtable>>},
    {0x800DBF3C, translated<game_task_pursue_point_construct>},
    {0x800DC2E4, translated<game_task_pursue_point_start>},
    {0x800DC33C, translated<game_task_pursue_point_act>},
    {0x800DC35C, translated<finish>},
});
