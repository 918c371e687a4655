/*
 * Drives, flies, boards, leaves and stops carriers for a unit's mind, through tasks whose entry
 * number picks the case in each function. Starting binds the entry and sets its time; planning
 * splits a task into smaller ones or clears kTaskIsUnplanned; acting writes a frame's input or a
 * choice of the mind; the checks tell whether a task still makes sense, is done or is stuck. Ways
 * run from game_task_drive_plan through game_task_drive_to to game_task_drive_around, which goes
 * straight or around what it meets. Between calls, state is kept in the task, the mind and the
 * carrier, above all the last way point and stuck_count.
 */
#include "battle/minds/tasks/carrier_driving.h"

#include "battle/blocks/bases.h"
#include "battle/blocks/drops.h"
#include "battle/ground/queries.h"
#include "battle/map_objects/map_objects.h"
#include "battle/map_objects/vehicle_physics.h"
#include "battle/match/match.h"
#include "battle/minds/memory.h"
#include "battle/minds/minds.h"
#include "battle/minds/tasks/carrier_pursuit.h"
#include "battle/minds/tasks/carrier_steering.h"
#include "battle/minds/tasks/carrier_task.h"
#include "battle/minds/tasks/fighting.h"
#include "battle/minds/tasks/routes.h"
#include "battle/minds/tasks/searches.h"
#include "battle/minds/tasks/steering.h"
#include "battle/minds/tasks/travel.h"
#include "battle/objects/searches.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "battle/teams/team.h"
#include "battle/units/routes.h"
#include "sdk/maths.h"

#include <cstdlib>

// --- Making them -----------------------------------------------------------------------------------

void game_task_drive_start(Ptr<NestedTask> record, u16 entry, Ptr<UnitMind> mind) {
    const Ptr<Task> task = record->middle->task;
    game_task_bind_entry(task, entry, mind);
    // Without an object, time_left stays as the binding left it.
    const auto give_time_to_reach = [&](Ptr<WorldObject> object) {
        if (object) task->time_left = s16(game_task_frames_to_point(task, FIELD(object, position)));
    };
    // The entry is read through the task, so it has to be bound first. Entries that have no case
    // here keep the time they have by then.
    switch (task->entry->number) {
        case kDriveAlongRoute: task->time_left = 300; break;
        case kBrakeAtTarget:
        case kPursueTarget: give_time_to_reach(mind->target); break;
        case kStopCarrier: task->time_left = 90; break;
        case kStayWithOther: give_time_to_reach(mind->other_unit); break;
        case kPursueOther: task->time_left = 4096; break;
    }
}

// --- Ways ------------------------------------------------------------------------------------------

namespace {

constexpr s32 kSearchHeight = -512;
constexpr u32 kScenery = 1 << kCategoryScenery;
// Everything that may not stand where a carrier is to go. The search for a way looks for less:
// scenery and, except for floaters, outlines.
constexpr u32 kSolid = 1 << kCategoryBlock | 1 << kCategoryMapObject | kScenery | kSearchesOutlines;

// A way that a carrier is to take. It is split into tasks, of which the last is made first.
struct Way : Ride {
    CpuState& cpu;
    const Ptr<NestedTask> record;
    const Ptr<ShortVector> from;
    const Ptr<Point> to;

    Way(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> from, Ptr<Point> to)
        : Ride(record), cpu(cpu), record(record), from(from), to(to) {}
    // Always true, so that callers can return it as "a way was made". A false result comes from
    // the steps before it.
    bool go(u16 entry, Ptr<Point> point, bool is_on_path = false) const {
        game_task_create_at(cpu, task, entry, point, is_on_path);
        return true;
    }
    // From the point on, a task like this one plans again.
    bool go_by(u16 entry, Ptr<Point> point, bool is_on_path = false) const {
        // The order counts, as the task made last runs first. For an entry 114 with a point P on
        // the way, 114 is made again for the far end, then the drive to P; at P the task 114 looks
        // for the rest of the way from there.
        return go(task->entry_number, to) && go(entry, point, is_on_path);
    }
};
constexpr u16 kTravels = 215, kDrives = 218, kDrivesToGoal = 219, kDrivesToFight = 221, kFlies = 225;

// Large units start from where their shape is.
Ptr<ShortVector> start_of(const Way& way) {
    const Ptr<Actor> unit = way.unit;
    // Height is left out of the comparison. A start that is not the unit's own place is taken as
    // it is, even for a large unit.
    const bool is_at_unit = way.from->x == unit->position.x && way.from->z == unit->position.z;
    if (!is_at_unit || object_detail(way.cpu, unit) != kDetailLargeUnit) return way.from;
    const Ptr<CollisionShape> shape = FIELD(unit, shape);
    const bool has_front = shape->kind == kShapeBox || shape->kind == kShapeCylinder;
    // Shapes other than boxes and cylinders are taken from their centre.
    return has_front ? FIELD(shape, front) : FIELD(shape, centre);
}

constexpr u32 kNearPath = 256 * 256;  // there it goes on to the next point
constexpr u32 kBesidePath = 512;      // how far away from the path it leads, in 4096ths

bool follow_path(const Way& way, Ptr<RoutePoint> point, bool is_on_path) {
    // No next point means no way: nothing is made and the caller passes the false on.
    if (!point) return false;
    const StackLocal<Point> place(way.cpu);
    // The offset is scaled by an eighth, so an offset_x of 4096 moves the place 512 units aside
    // from the point of the path.
    place->set(s16(point->x + (point->offset_x >> 3)), 0, s16(point->z + (point->offset_z >> 3)));
    return way.go_by(kDrives, place, is_on_path);
}

// Leaves out untouched and returns false if choose_side settles on neither point, so out may only
// be read after a true result.
bool game_task_drive_pick_side(Ptr<NestedTask> record, Ptr<ShortVector> reference, Ptr<Point> first, Ptr<Point> second,
                               Ptr<Point> out) {
    const Ride ride(record);
    const auto is_free = [&](Ptr<Point> point) {
        // A point that is already among the way points counts as taken, which keeps the carrier
        // from going back and forth between two detours. The flag for bad ground is read last,
        // once game_task_object_at has looked at the point.
        return !game_task_object_at(ride.task, ride.unit, point, kSolid, {}) &&
               !game_way_points_contain(ride.mind, point) && eng_pos_in_map(point) && !*scan_met_bad_ground;
    };
    // One point is finished before the next is begun, so the shared flag is read for the point
    // that was just looked at.
    const bool first_is_free = is_free(first), second_is_free = is_free(second);
    const Ptr<Point> chosen = choose_side(reference, first, first_is_free, second, second_is_free);
    if (chosen) *out = *chosen;
    return bool(chosen);
}

bool pass_on_a_side(const Way& way, Ptr<WorldObject> obstacle) {
    // The table has 4096 steps for a full turn, and the mask brings negative angles into it: -1024
    // becomes 3072. As x is the second argument of the arc tangent, the cosine belongs to x and
    // the sine to z.
    const SineCosine& heading =
        sine_table[u32(sdk_atan2(s16(way.to->z - way.from->z), s16(way.to->x - way.from->x))) & 0xFFF];
    const StackLocal<Point> direction(way.cpu), first(way.cpu), second(way.cpu), chosen(way.cpu);
    direction->set(heading.cosine, 0, heading.sine);
    first->rest = second->rest = -1;  // as way points have it: the carrier is not sent to the same one again
    // Each step needs the points that the one before has filled in, so the chain stops at the
    // first failure without making a task.
    return game_path_sides_of_obstacle(way.task, obstacle, first, second, way.from, direction) &&
           game_task_drive_pick_side(way.record, way.from, first, second, chosen) && way.go_by(kTravels, chosen);
}

bool go_around_object(const Way& way, Ptr<WorldObject> obstacle) {
    // From inside the obstacle there is no way around it, so the carrier heads for the goal
    // itself.
    if (stands_inside(way.cpu, way.unit, obstacle)) return way.go(kDrives, way.to);
    const Ptr<Path> path = obstacle->path;
    // Obstacles without a path of their own are passed by one of two points at their sides.
    if (!path) return pass_on_a_side(way, obstacle);
    return follow_path(
        way, game_path_around_object(way.cpu, path, start_of(way), way.to, obstacle, kNearPath, kBesidePath), false);
}

bool go_around_outline(const Way& way) {
    // The segment met no object here, so the points come from the outline, and the drive is marked
    // as being on a path.
    return follow_path(way, next_around_outline(way.cpu, way.unit, start_of(way), way.to, kNearPath, kBesidePath),
                       true);
}

// Picks the last stretch by what the planned task was for and by whether the carrier is a plane.
// The tasks from above are made without a point.
bool go_straight(const Way& way) {
    constexpr u16 kAttacksFromAbove = 226, kFollowsFromAbove = 413;
    const bool is_plane = way.carrier->kind == kKindPlane;
    switch (way.task->entry->number) {
        case kDriveToTarget:
        case kDriveToScenery:
            if (!is_plane) return way.go(kDrivesToFight, way.to);
            game_task_create(way.cpu, way.task, kAttacksFromAbove);
            return true;
        case kDriveToOther:
            if (!is_plane) return way.go(kDrivesToGoal, way.to);
            game_task_create(way.cpu, way.task, kFollowsFromAbove);
            return true;
        case kDriveToGoalPoint: return way.go(is_plane ? kFlies : kDrivesToGoal, way.to);
        // Differs from the last line only for floaters: they get kDrives here and kDrivesToGoal
        // there.
        case kFlyToPoint: return way.go(is_plane ? kFlies : kDrives, way.to);
    }
    return way.go(is_plane ? kFlies : way.carrier->kind == kKindFloater ? kDrivesToGoal : kDrives, way.to);
}

bool game_task_drive_around(CpuState& cpu, Ptr<NestedTask> record, Ptr<ShortVector> from, Ptr<Point> to,
                            Ptr<UnitMind>) {
    cpu_enter(cpu);
    const Way way(cpu, record, from, to);
    // Without a carrier no task is made, and the task that asked stays unplanned.
    if (!way.carrier) return false;
    // Floaters are not held up by outlines, only by scenery.
    const u32 searches = way.carrier->kind == kKindFloater ? kScenery : kScenery | kSearchesOutlines;
    if (const Ptr<WorldObject> obstacle = game_task_find_obstacle(cpu, way.task, from, to, searches, kSearchHeight, {}))
        return go_around_object(way, obstacle);
    // segment_hit belongs to the search just made, so no other search may come between the two.
    return segment_hit->is_outline ? go_around_outline(way) : go_straight(way);
}

bool game_task_drive_to(CpuState& cpu, Ptr<NestedTask> record, Ptr<Point> point) {
    cpu_enter(cpu);
    const Ride ride(record);
    return game_task_drive_around(cpu, record, FIELD(ride.unit, position), point, ride.mind);
}

// --- Where to --------------------------------------------------------------------------------------

u32 reach(Ptr<WorldObject> object) { return object ? eng_shape_extent_toward(FIELD(object, shape), 0) : 0; }

// The map's middle stands for the base of a team without one.
void find_base(const Ride& ride, Ptr<Point> centre) {
    // Without a base, centre keeps what the caller had in it. It therefore has to be a fresh
    // point, as in both callers.
    if (ride.unit->owner->base) game_task_base_cell_centre(ride.task, centre, ride.unit, kMiddleCell);
}

// What the cases of planning share. The methods write their result into the one place, and
// beside_base hands it out, so it holds only until the next of them runs and no longer than the
// plan itself.
struct Plan : Ride {
    CpuState& cpu;
    const Ptr<NestedTask> record;
    const StackLocal<Point> place{cpu};

    Plan(CpuState& cpu, Ptr<NestedTask> record) : Ride(record), cpu(cpu), record(record) {}

    bool go_to(Ptr<Point> point) const {
        game_task_drive_to(cpu, record, point);  // without a way it is planned again
        // Tells only whether there is a carrier. A failed search for a way still gives true, and
        // then kTaskIsUnplanned has not been cleared.
        return bool(carrier);
    }
    bool approach(Ptr<WorldObject> object, u32 more_distance) const {
        if (!object) return false;
        game_mind_set_goal(mind, object);
        // Stops well within reach of the weapon: with a reach of 1200 and 300 more for the size of
        // the object, the place is sought at 800 + 300 = 1100.
        const u32 distance = 2 * game_mind_weapon_reach(mind) / 3 + more_distance;
        game_task_find_free_place(cpu, task, place, unit, FIELD(object, position), s16(distance), object, {});
        return go_to(place);
    }
    Ptr<Point> beside_base(s16 distance) const {
        const StackLocal<Point> centre(cpu);
        find_base(*this, centre);
        game_task_find_free_place(cpu, task, place, unit, centre, distance, carrier, {});
        return place;
    }
    bool make_task(u16 entry, Ptr<Point> point) const {
        game_task_create_at(cpu, task, entry, point, false);
        return true;
    }
    bool go_for_blocks(Ptr<WorldObject> from) const {
        // place is filled by the search, so the task is made only if a zone was found.
        return game_drop_zone_nearest(place, FIELD(from, position)) && make_task(kTravels, place);
    }
    bool leave_base() const {
        game_mind_set_goal(mind, carrier);
        const Ptr<Point> outside = beside_base(2048);
        // The check for a carrier guards the reads of its kind. On foot, go_to then returns false.
        const bool flies = carrier && (carrier->kind == kKindPlane || carrier->kind == kKindFloater ||
                                       carrier->kind == kKindHelicopter || carrier->kind == kKindHelicopter2);
        // What flies is sent straight to the place, while the others have a way searched that
        // avoids obstacles.
        return flies ? make_task(kFlies, outside) : go_to(outside);
    }
    bool drive_at_once() const {
        // For tasks that need no parts: with the flag gone, the task itself is carried out frame
        // by frame.
        task->status &= ~kTaskIsUnplanned;
        return true;
    }
};

bool game_task_drive_plan(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr u16 kGoesHome = 217, kTurnsAround = 438;
    constexpr u32 kNear = 1024 * 1024;
    const Plan plan(cpu, record);
    const Ptr<UnitMind> mind = plan.mind;
    const Ptr<Actor> unit = plan.unit;
    switch (plan.task->entry->number) {
        case kDriveToTarget: return plan.approach(mind->target, reach(mind->target));
        case kDriveToScenery: return plan.approach(mind->chosen_scenery, reach(mind->target));
        case kDriveToOther: return plan.approach(mind->other_unit, 0);

        // blocks: where they fall, there and near another team's base, and the one that it wants to tow
        case kDriveToDropZone: return plan.go_for_blocks(unit);
        case kDriveToTargetsDropZone: {
            const Ptr<Scenery> building = building_of(mind->target.as<Actor>());
            // Without a building the unit's own place decides which zone is the nearest.
            return plan.go_for_blocks(building ? Ptr<WorldObject>(building) : unit);
        }
        case kDriveToBlock:
            // A block has to be wanted by now; game_task_drive_is_valid refuses this entry without
            // one.
            game_mind_set_goal(mind, mind->wanted_block);
            return plan.go_to(FIELD(mind->wanted_block.get(), position));

        case kDriveHome: return plan.make_task(kGoesHome, plan.beside_base(1536));
        case kDriveOutOfBase: return plan.leave_base();

        // points
        case kDriveToGoalPoint: return plan.go_to(FIELD(mind, goal_point));
        // follow_route steers to the last way point and later overwrites it, so the goal point has
        // to be pushed before the drive begins.
        case kDriveAlongRoute: game_way_point_push(mind, FIELD(mind, goal_point)); return plan.drive_at_once();
        case kDriveToPoint:
        case kFlyToPoint: game_mind_set_goal(mind, plan.carrier); return plan.go_to(game_way_point_last(mind));
        case kDriveStraightToPoint: {
            const Ptr<Point> point = game_way_point_last(mind);
            // Turning around pays only for a point that is close and not ahead. One 500 units
            // behind makes the carrier turn first; at 2000 units it drives at once and turns on
            // the way.
            if (!plan.carrier || game_task_point_is_ahead(plan.task, plan.carrier, point) ||
                !game_object_in_range(plan.task, unit, kNear, point))
                return plan.drive_at_once();
            game_task_create(cpu, plan.task, kTurnsAround);
            return true;
        }
    }
    return plan.drive_at_once();
}

// --- Whether it still makes sense ------------------------------------------------------------------

bool can_drive_to_way_point(const Ride& ride) {
    const Ptr<Point> point = game_way_point_last(ride.mind);
    // The unit must be at the wheel and the point inside the map, clear of solid objects and of
    // bad ground. The flag comes last because the search has to run before it is read.
    return ride.carrier && eng_pos_in_map(point) && !game_task_object_at(ride.task, ride.unit, point, kSolid, {}) &&
           ride.unit->state & kActorDrives && !*scan_met_bad_ground;
}

bool game_task_drive_is_valid(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<MapObject> wanted = mind->wanted_carrier;
    const Ptr<Actor> target = mind->target.as<Actor>();
    const bool drives = ride.unit->state & kActorDrives;
    switch (ride.task->entry->number) {
        // The target was cast to Actor without a look at what it is, so object_detail has to
        // confirm a unit before building_of reads it as one.
        case kDriveToTargetsDropZone: return target && object_detail(cpu, target) == kDetailUnit && building_of(target);
        // A carrier with a capacity of zero cannot tow, whatever block is wanted.
        case kDriveToBlock: return ride.carrier && mind->wanted_block && ride.type->cargo_capacity;
        case kBoardCarrier: return bool(wanted);
        // The operator needs a seat besides the driver's.
        case kBoardAsOperator: return wanted && wanted->type->seats >= 2;
        case kDriveHome: return drives && !(wanted && wanted->kind == kKindGunTurret);
        case kDriveToTarget:
        case kBrakeAtTarget: return drives && target;
        case kDriveToPoint:
        case kDriveStraightToPoint:
        case kFlyToPoint:
        case kStopAtPoint: return can_drive_to_way_point(ride);
        case kDriveToOther:
        case kStayWithOther: return drives && mind->other_unit;
    }
    // Entries with nothing to lose, such as kLeaveCarrier or kStopCarrier, stay valid until they
    // are done or their time is up.
    return true;
}

// --- A frame ---------------------------------------------------------------------------------------

// At each point of the unit's route the next one becomes the goal.
void follow_route(CpuState& cpu, Ptr<NestedTask> record) {
    constexpr u32 kNear = 256 * 256;
    const Ride ride(record);
    game_task_carrier_steer_to_way_point(cpu, record);
    if (!ride.carrier) return;
    // Comes after the steering, so that letting go of the throttle has the last word when the
    // carrier is too fast.
    if (ride.type->top_speed < ride.carrier->speed) ride.release_throttle();
    const StackLocal<Point> front(cpu);
    // Measured from the front of the carrier, so a long one changes to the next point before its
    // middle gets there.
    game_vehicle_front(ride.carrier.as<Vehicle>(), 1, front);
    const Ptr<Point> goal = game_way_point_last(ride.mind);
    if (!game_point_in_range(ride.task, kNear, goal, front)) return;
    // Writes the next point over the way point in place; nothing is pushed, so the list does not
    // grow along the route. The goal point follows it.
    eng_unit_route_point(cpu, ride.unit, goal);
    game_mind_set_goal_point(ride.mind, goal);
}

bool game_task_drive_act(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr u32 kNear = 1280 * 1280;
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<Actor> unit = ride.unit;
    const u16 number = ride.task->entry->number;
    switch (number) {
        case kDriveAlongRoute: follow_route(cpu, record); break;
        case kBrakeAtTarget:
        case kStopAtPoint: game_task_carrier_brake_at_way_point(cpu, record, false); break;
        case kDriveStraightToPoint: game_task_carrier_steer_to_way_point(cpu, record); break;
        case kStopCarrier: game_task_carrier_brake_at_way_point(cpu, record, true); break;
        case kStayWithOther: {
            const Ptr<Actor> other = mind->other_unit;
            // Within 1280 units it brakes, farther off it catches up. The other unit has to exist,
            // which game_task_drive_is_valid checks for this entry.
            if (game_object_in_range(ride.task, unit, kNear, FIELD(other, position)))
                game_task_carrier_brake_at_object(cpu, record, other, false);
            else game_task_carrier_steer_to_object(cpu, record, other);
            break;
        }

        case kBoardCarrier:
        case kBoardAsOperator:
            // Becomes 1 for an operator and 0 otherwise, and has to be set along with the button
            // that asks for the seat.
            unit->wanted_seat = number == kBoardAsOperator;
            unit->input.buttons |= kButtonBoard;
            task_end(cpu, ride.task, true);
            break;
        case kChooseNearCarrier:
            game_mind_set_wanted_carrier(mind, game_map_object_nearest(FIELD(unit, position), ride.carrier));
            game_mind_set_goal(mind, mind->wanted_carrier);
            task_end(cpu, ride.task, true);
            break;
        // Does not end the task: the button is pressed again in each frame until
        // game_task_drive_is_done finds the unit without a carrier.
        case kLeaveCarrier: unit->input.buttons |= kButtonLeave; break;
        case kDriveNowhere: task_end(cpu, ride.task, true); break;
    }
    return true;
}

// --- Whether it is there ---------------------------------------------------------------------------

bool has_stopped(const Ride& ride) {
    // More than a question: it lets go of the throttle and reverses while the carrier still rolls
    // forward. Callers put it last in their conditions, so that braking begins only once the unit
    // is close enough.
    if (!ride.carrier) return false;
    ride.release_throttle();
    if (ride.carrier->speed <= 0) return true;
    ride.reverse();
    return false;
}

bool is_far_from_base(CpuState& cpu, const Ride& ride) {
    // The same distance at which Plan::leave_base looks for its place outside.
    constexpr u32 kFar = 2048 * 2048;
    const StackLocal<Point> centre(cpu);
    find_base(ride, centre);
    return !game_object_in_range(ride.task, ride.unit, kFar, centre);
}

bool game_task_drive_is_done(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr u32 kNear = 256 * 256, kPartOfReach = 12;
    const Ride ride(record);
    const Ptr<UnitMind> mind = ride.mind;
    const Ptr<MapObject> carrier = ride.carrier;
    switch (ride.task->entry->number) {
        case kDriveToBlock:
            // Done when the wanted block hangs on this carrier, or when there is no room for
            // another: with a capacity of 2, at a cargo_count of 2.
            return carrier && ((mind->wanted_block && mind->wanted_block->carrier == carrier) ||
                               carrier->cargo_count == ride.type->cargo_capacity);
        case kBoardCarrier:
        // Two null pointers would be equal too, but boarding without a wanted carrier is refused
        // by game_task_drive_is_valid.
        case kBoardAsOperator: return mind->wanted_carrier == carrier;
        case kLeaveCarrier: return !carrier;
        case kDriveToTarget:
        case kBrakeAtTarget: return game_mind_target_in_reach(cpu, mind, kPartOfReach) && has_stopped(ride);
        case kDriveOutOfBase: return is_far_from_base(cpu, ride);
        case kDriveStraightToPoint: return game_way_point_in_range(ride.task, ride.unit, kNear);
        case kStopAtPoint:
            // Slow enough depends on the engine: with a thrust of 1280 the speed has to be below
            // 20, forward or back.
            return game_way_point_in_range(ride.task, ride.unit, kNear) && carrier &&
                   std::abs(carrier->speed) < ride.type->thrust >> 6;
        case kStopCarrier: return carrier && carrier->speed == 0;
        case kDriveToOther:
        case kStayWithOther: {
            const Ptr<Actor> other = mind->other_unit;
            // The range check takes a squared limit, hence the square of the weapon's reach.
            return other &&
                   game_object_in_range(ride.task, ride.unit, square(s32(game_mind_weapon_reach(mind))),
                                        FIELD(other, position)) &&
                   has_stopped(ride);
        }
    }
    // Entries without a case are never reported as done here; kDriveNowhere and kChooseNearCarrier
    // end themselves while acting.
    return false;
}

// --- Getting free ----------------------------------------------------------------------------------

bool game_task_drive_is_stuck(CpuState& cpu, Ptr<NestedTask> record) {
    cpu_enter(cpu);
    constexpr u32 kHalfSecond = 500, kForGood = 0x7FFFFFFF;
    const Ride ride(record);
    // The count is also the answer: zero clears it and means free, anything else is kept for
    // game_task_drive_get_free.
    const auto is_stuck = [&](u32 frames) {
        ride.mind->stuck_count = frames;
        return frames != 0;
    };
    const auto count_on = [&] {
        // Gives the frame back, so that time spent stuck is not taken from the drive.
        ride.task->time_left += 1;
        return is_stuck(ride.mind->stuck_count + 1);
    };
    if (!ride.carrier) return is_stuck(0);
    // Steep ground within the last 500 milliseconds counts as stuck, even if nothing is touched.
    if (match_clock->milliseconds - ride.carrier->last_steep < kHalfSecond) return count_on();
    const Ptr<WorldObject> obstacle = ride.carrier->touched;
    // Touching anything but scenery, for instance another unit, sets the count back to zero.
    if (!obstacle || object_category(cpu, obstacle) != kCategoryScenery) return is_stuck(0);
    // Tries the carrier's shape at the way point. If it would touch the same obstacle there, the
    // point can't be reached, and the huge count makes game_task_drive_get_free give up at once.
    const bool covers_goal = game_task_shapes_would_touch(cpu, ride.task, FIELD(ride.carrier, shape),
                                                          FIELD(obstacle, shape), game_way_point_last(ride.mind));
    return covers_goal ? is_stuck(kForGood) : count_on();
}

bool game_task_drive_get_free(Ptr<NestedTask> record) {
    constexpr u32 kPatience = 5, kGivesUp = 15;
    const Ride ride(record);
    const u32 frames = ride.mind->stuck_count;
    // Counts of 0 to 4 are waited out, 5 to 14 lead to a manoeuvre, and from 15 on the input is
    // released and false tells that it gave up.
    if (frames < kPatience) return true;
    if (frames >= kGivesUp) {
        game_mind_release_input(ride.mind);
        return false;
    }
    const s32 kind = ride.carrier ? +ride.carrier->kind : kKindNone;
    if (kind == kKindTank && ride.input->pad_y == -kFullStick && !(ride.input->buttons & kButtonDrive)) {  // to and fro
        ride.press_throttle();
        ride.input->pad_y = 0;
        return true;
    }
    ride.release_throttle();
    ride.reverse();
    // Driving backwards turns the nose to the other side, so the stick is mirrored to go on
    // turning the same way.
    if (kind == kKindCar || kind == kKindBike) ride.input->pad_x = s16(-ride.input->pad_x);
    return true;
}

}  // namespace

// Apart from game_task_drive_start, these functions have no name outside, so the table is the way
// to reach them. An address must stay with its function.
static const TranslatedFunctions functions(kGame, {
    {0x800D7A10, translated<nested_task_destruct<drive_task_vtable>>},
    {0x800D7B54, translated<game_task_drive_start>},
    {0x800D7C88, translated<game_task_drive_plan>},
    {0x800D82D8, translated<game_task_drive_act>},
    {0x800D8698, translated<game_task_drive_is_done>},
    {0x800D8A38, translated<game_task_drive_is_valid>},
    {0x800D8D8C, translated<game_task_drive_is_stuck>},
    {0x800D8F1C, translated<game_task_drive_get_free>},
    {0x800D90BC, translated<game_task_drive_to>},
    {0x800D90F4, translated<game_task_drive_around>},
    {0x800D9750, translated<game_task_drive_pick_side>},
});
