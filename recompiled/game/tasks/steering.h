// Turns a direction into a push of the stick, and gets units free that are stuck.
#pragma once
#include "eng/units/unit.h"
#include "game/map_objects/map_object.h"
#include "game/tasks/task.h"

// Gets a stuck unit free: jumps, then tries the sides. False: it gives up.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task)> game_task_phase_steer{0x800CE050};
// Makes the unit step to one side.
constexpr GameRoutine<void(Ptr<Task>, Ptr<Actor> unit)> game_task_steer_side_a{0x800CE340};
// Makes the unit step to the other side.
constexpr GameRoutine<void(Ptr<Task>, Ptr<Actor> unit)> game_task_steer_side_b{0x800CE3A0};
// Makes the unit go straight on.
constexpr GameRoutine<void(Ptr<Task>, Ptr<Actor> unit)> game_task_steer_facing{0x800CE400};
// Whether the other lies ahead of an object, within 30 degrees; reversed: behind it.
constexpr GameRoutine<bool(Ptr<Task>, Ptr<WorldObject> object, Ptr<WorldObject> other, bool is_reversed)>
    game_task_object_in_view{0x800CE478};
// Whether a direction is ahead of an object, within 30 degrees to each side.
constexpr GameRoutine<bool(Ptr<Task>, Ptr<WorldObject> object, Ptr<ShortVector> direction)> game_task_direction_in_view{
    0x800CE514};
// Whether a point lies ahead of an object.
constexpr GameRoutine<bool(Ptr<Task>, Ptr<WorldObject> object, Ptr<ShortVector> point)> game_task_points_between{
    0x800CE624};
// Steers from an object toward another, or away, unless close in a jump. Always true.
constexpr GameRoutine<bool(Ptr<Task> task, Ptr<WorldObject> object, Ptr<WorldObject> other, bool is_reversed)>
    game_task_steer_to_object{0x800CE678};
// Steers toward the cell of the base where the unit builds. Always true.
constexpr GameRoutine<bool(Ptr<Task> task, Ptr<WorldObject> object)> game_task_steer_to_base_cell{0x800CE764};
// Pushes the unit's stick along a direction, in the nearest of eight.
constexpr GameRoutine<void(Ptr<Task> task, Ptr<ShortVector> direction)> game_task_steer_toward{0x800CE8B0};
// Pushes the stick on each axis on which the direction exceeds 512.
constexpr GameRoutine<void(Ptr<Task> task, Ptr<ShortVector> direction, s32 strength)> game_task_set_stick{0x800CE994};
// The direction that an object looks in, of length 4096.
constexpr GameRoutine<void(Ptr<ShortVector> out, Ptr<WorldObject> object)> game_object_heading_vector{0x800CEA04};
// Releases all buttons and pushes the stick away from an object.
constexpr GameRoutine<void(Ptr<Task> task, Ptr<WorldObject> object)> game_task_stick_by_offset{0x800CF3B4};
// How far a direction points to the carrier's side, -4096 to 4096.
constexpr GameRoutine<s32(Ptr<Task>, Ptr<MapObject> carrier, Ptr<ShortVector> direction)> game_task_angle_toward{
    0x800CF554};
// How far a direction points ahead of the carrier, -4096 to 4096.
constexpr GameRoutine<s32(Ptr<Task>, Ptr<MapObject> carrier, Ptr<ShortVector> direction)> game_task_angle_toward_b{
    0x800CF630};
// Pushes the stick away from a point; the buttons stay as they are.
constexpr GameRoutine<void(Ptr<Task>, Ptr<Actor> unit, Ptr<ShortVector> point)> game_task_stick_unit_by_offset{
    0x800D3188};

// --- Ranges ----------------------------------------------------------------------------------------
// The middle of a cell of the base of the unit's team.
constexpr GameRoutine<void(Ptr<Task>, Ptr<ShortVector> out, Ptr<Actor> unit, u32 cell)> game_task_target_cell{
    0x800CF280};
// Whether two points are nearer than the radius; heights do not count.
constexpr GameRoutine<bool(Ptr<Task>, u32 radius_squared, Ptr<ShortVector> a, Ptr<ShortVector> b)> game_point_in_range{
    0x800CF2AC};
// The same for an object and a point.
constexpr GameRoutine<bool(Ptr<Task>, Ptr<WorldObject> object, u32 radius_squared, Ptr<ShortVector> point)>
    game_object_in_range{0x800CF308};
// The same for an object and the last way point. True without one.
constexpr GameRoutine<bool(Ptr<Task> task, Ptr<WorldObject> object, u32 radius_squared)> game_point_stack_top_in_range{
    0x800CF334};
// Distance along both axes and 30 more: the frames that a task gets.
constexpr GameRoutine<u16(Ptr<Task>, Ptr<ShortVector> a, Ptr<ShortVector> b)> game_taxicab_distance{0x800CF460};
// That distance from the unit to a point.
constexpr GameRoutine<u16(Ptr<Task> task, Ptr<ShortVector> point)> game_task_owner_point{0x800CF4DC};
// That distance from the unit to the last way point.
constexpr GameRoutine<u16(Ptr<Task> task)> game_task_owner_point_b{0x800CF508};
// Whether two shapes would touch with the first one at another place.
constexpr GameRoutine<bool(CpuState&, Ptr<Task>, Ptr<CollisionShape> a, Ptr<CollisionShape> b, Ptr<Point> place)>
    game_task_shape_dispatch{0x800CF708};
