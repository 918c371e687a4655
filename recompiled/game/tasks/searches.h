// What tasks look for: the nearest block, crate, unit or scenery, and what stands in the way.
#pragma once
#include "eng/objects/scenery.h"
#include "eng/units/unit.h"
#include "game/blocks/block.h"
#include "game/tasks/task.h"

// result of game_task_sector_scan next to its own: 1 for ground that searches avoid
inline constexpr Ptr<Ram<u32>> scan_met_bad_ground{0x8011765C};

// Finds the nearest of four places beside a target where the object fits.
constexpr GameRoutine<bool(CpuState&, Ptr<Task> task, Ptr<Point> out, Ptr<WorldObject> object, Ptr<Point> target,
                           s16 margin, Ptr<WorldObject> ignored, Ptr<ShortVector> more_margins)>
    game_task_terrain_probe{0x800CEA48};
// The nearest block, crate or scenery, between two squared distances.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<Task>, Ptr<WorldObject> centre, u32 categories, u32 least,
                                       u32 limit)>
    game_task_nearest_of_kinds{0x800CEF5C};
// What stands in the way; null also for an outline, which segment_hit then names.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<Task> task, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                       u32 categories, s32 height, Ptr<WorldObject> ignored)>
    game_task_find_best{0x800CF080};
// The object that covers a point, leaving out the unit and its carrier.
constexpr GameRoutine<Ptr<WorldObject>(Ptr<Task>, Ptr<Actor> unit, Ptr<ShortVector> point, u32 categories,
                                       Ptr<WorldObject> ignored)>
    game_task_sector_scan{0x800CF100};
// The block that the unit carries, else the nearest loose one it may take.
constexpr GameRoutine<Ptr<Block>(Ptr<Task>, Ptr<Actor> unit, bool spares_others, bool prefers_mega,
                                 bool also_prefers_mega)>
    game_task_nearest_obj240{0x800D3734};
// The nearest object of the unit's own sector, else of those around it.
constexpr GameRoutine<Ptr<WorldObject>(Ptr<Task> task, u32 categories)> game_task_sector_search{0x800DCB34};
// The same for scenery whose kind has all these flags.
constexpr GameRoutine<Ptr<Scenery>(Ptr<Task> task, u32 kind_flags)> game_task_nearest_flagged{0x800DCC20};
// A unit with a player: the first of the own team, or the nearest.
constexpr GameRoutine<Ptr<Actor>(CpuState&, Ptr<Task> task, bool wants_member, bool spares_team)> game_task_find_unit{
    0x800DCD00};

// --- Its own data ----------------------------------------------------------------------------------
// [7] by category, code addresses in game_task_nearest_of_kinds
inline constexpr Ptr<Ram<u32>> nearest_cases{0x800C2670};
