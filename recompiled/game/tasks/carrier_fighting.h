// Tasks that aim and fire from a carrier, or drop bombs.
#pragma once
#include "game/map_objects/map_object.h"
#include "game/tasks/task.h"
#include "game/units/mind.h"

// Turns the carrier to the target and fires once it aims at it.
constexpr GameRoutine<void(Ptr<NestedTask> task)> game_task_carrier_aim{0x800DF120};
// A point of the map far to one side of another, for a new approach.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<Point> out, Ptr<Point> point)> game_task_point_near_in_map{
    0x800DF270};
// Whether a point lies behind the carrier.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<ShortVector> point)> game_task_point_behind_carrier{0x800DF380};
// Whether a point lies straight ahead, as seen from the unit.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<ShortVector> point)> game_task_point_ahead_of_carrier{0x800DF404};
// Whether a dive would hit an object below.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<WorldObject> object)> game_task_object_in_elevation_cone{
    0x800DF4A8};
// Whether something dropped now could hit an object below.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<WorldObject> object)> game_task_object_in_reach_bowl{0x800DF5A0};
// Whether an object, or without one a point, lies right below.
constexpr GameRoutine<bool(Ptr<NestedTask> task, Ptr<WorldObject> object, Ptr<ShortVector> point)>
    game_task_point_in_carrier_radius{0x800DF684};
// Drops a bomb at a place from another point's height; two at kind 35.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, Ptr<ShortVector> place, Ptr<ShortVector> height)>
    game_task_spawn_at_points{0x800DF734};
// Binds it to its entry and sets its time.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_start_by_anim{0x800DF854};

// --- Aiming ----------------------------------------------------------------------------------------
// Binds it to its entry, with 256 frames.
constexpr GameRoutine<void(Ptr<NestedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_start_256{0x800DA3C4};
// Whether the carrier looks at an object.
constexpr GameRoutine<bool(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<WorldObject> object)>
    game_task_carrier_faces_object{0x800DAA98};
// Whether it looks along an offset, as exactly as its steering allows.
constexpr GameRoutine<bool(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<ShortVector> offset)> game_task_carrier_faces{
    0x800DAAF0};
// Whether it looks at a point.
constexpr GameRoutine<bool(Ptr<NestedTask>, Ptr<MapObject> carrier, Ptr<ShortVector> point)>
    game_task_carrier_faces_point{0x800DABC0};

// --- Called by address alone -----------------------------------------------------------------------
// Destroys a TaskCarrierAim.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_destruct_carrier_aim{0x800DA274};
// Turns the carrier toward what it aims at. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_aim_run{0x800DA3F8};
// Whether the unit rides and has something to aim at.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_aim_ready{0x800DA734};
// Whether the carrier, or its gunner, aims at it.
constexpr GameRoutine<bool(Ptr<NestedTask> task)> game_task_carrier_aim_done{0x800DA820};
// Destroys a TaskCarrierAction.
constexpr GameRoutine<void(CpuState&, Ptr<NestedTask> task, u32 flags)> game_task_carrier_action_destruct{0x800DEFD0};
// Chooses where to fly, or the manoeuvres that suit the carrier. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_action_plan{0x800DF9B4};
// A frame's work: aims the carrier, fires or drops bombs.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_weapon_act{0x800DFD58};
// Whether the unit rides in a carrier and has a target.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_weapon_ready{0x800E0210};
// Whether the goal is reached, or too near.
constexpr GameRoutine<bool(CpuState&, Ptr<NestedTask> task)> game_task_carrier_weapon_done{0x800E02DC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> carrier_aim_cases{0x800C30D4};     // [11] by kind of map object - 1
inline constexpr Ptr<Ram<u32>> carrier_action_cases{0x800C3B28};  // [72] by id of map object - 7
