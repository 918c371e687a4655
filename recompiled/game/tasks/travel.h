// Tasks that plan a way across the map and split it into walks.
#pragma once
#include "eng/units/unit.h"
#include "game/tasks/task.h"

inline constexpr Ptr<Ram<u32>> last_travel_plan{0x8010C200};  // result of game_task_route_plan; read by nobody else

// Destroys a SharedTask: flag 2 its Task, flag 1 frees it.
constexpr GameRoutine<void(CpuState&, Ptr<SharedTask> task, u32 flags)> game_task_destruct_b{0x800CFA3C};
// Makes a task that takes the unit to a place.
constexpr GameRoutine<Ptr<SharedTask>(Ptr<SharedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind)>
    game_task_travel_construct{0x800CFB3C};
// Binds it to its entry; entry 104 gets 20 frames.
constexpr GameRoutine<void(Ptr<SharedTask> task, u16 entry, Ptr<UnitMind> mind)> game_task_travel_start{0x800CFC4C};
// Entry of the task that walks the first part of a way and plans again.
constexpr GameRoutine<u16(Ptr<SharedTask> task)> game_task_travel_next_entry{0x800D0FAC};
// Entry of the task that walks a straight part of a way.
constexpr GameRoutine<u16(Ptr<SharedTask> task)> game_task_travel_detour_entry{0x800D1074};
// Makes a travel task to a given point.
constexpr GameRoutine<Ptr<SharedTask>(Ptr<SharedTask> record, bool is_complete, u16 entry, Ptr<UnitMind> mind,
                                      Ptr<Point> point)>
    game_task_point_construct{0x800D2230};
// Adds the way point; time to get there by the unit's speed.
constexpr GameRoutine<void(Ptr<SharedTask> task, u16 entry, Ptr<UnitMind> mind, Ptr<Point> point)>
    game_task_point_start{0x800D2434};

// --- Ways ------------------------------------------------------------------------------------------
// Plans the way.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, Ptr<Actor> unit, Ptr<ShortVector> from,
                           Ptr<ShortVector> to)>
    game_task_travel_plan{0x800D114C};
// Makes sub-tasks for a way through zones and around obstacles. False: none.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, Ptr<Actor> unit, Ptr<ShortVector> from,
                           Ptr<ShortVector> to)>
    game_task_route_plan{0x800D11CC};
// Splits an open way into a straight and a diagonal part. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, Ptr<Actor> unit, Ptr<ShortVector> from,
                           Ptr<ShortVector> to)>
    game_task_route_legs{0x800D164C};
// Chooses on which side to pass an obstacle. False: on neither.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, Ptr<Actor> unit, Ptr<ShortVector> from, Ptr<Point> first,
                           Ptr<Point> second, Ptr<Point> out)>
    game_task_route_pick_side{0x800D1B40};
// The points at which a way passes an obstacle on either side.
constexpr GameRoutine<bool(Ptr<Task>, Ptr<WorldObject> obstacle, Ptr<ShortVector> first, Ptr<ShortVector> second,
                           Ptr<ShortVector> from, Ptr<ShortVector> direction)>
    game_task_path_step{0x800D1DA4};

// --- Called by address alone -----------------------------------------------------------------------
// Chooses the place by the entry's id and plans the way there.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_travel_begin{0x800CFC98};
// Id 81: makes a direction away from the target the only way point.
constexpr GameRoutine<bool(Ptr<SharedTask> task)> game_task_travel_face_away{0x800D0674};
// Whether the unit has arrived, by the entry's id. Stays on the interpreter: the cases are not known.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_travel_case_test{0x800D0734};
// Whether there still is a place to go to.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task)> game_task_travel_test{0x800D0950};
// Destroys a travel task that was given its point.
constexpr GameRoutine<void(CpuState&, Ptr<SharedTask> task, u32 flags)> game_task_destruct_travel_b{0x800D2110};
// Takes its way point back and ends the task.
constexpr GameRoutine<bool(CpuState&, Ptr<SharedTask> task, bool is_done)> game_task_point_pop_step{0x800D23EC};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<u32>> travel_done_cases{0x800C27C8};  // [33] by entry id - 81
inline constexpr Ptr<Ram<u32>> travel_leg_cases{0x800C2850};   // [20] by entry id - 97
