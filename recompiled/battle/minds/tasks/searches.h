// What tasks look for: the nearest block, crate, unit or scenery, and what stands in the way.
#pragma once
#include "battle/blocks/block.h"
#include "battle/minds/tasks/task.h"
#include "battle/objects/scenery.h"
#include "battle/units/unit.h"

// result of game_task_object_at next to its own: 1 for ground that searches avoid
inline constexpr Ptr<Ram<u32>> scan_met_bad_ground{0x8011765C};

// Finds the nearest of four places beside a target where the object fits.
bool game_task_find_free_place(CpuState&, Ptr<Task> task, Ptr<Point> out, Ptr<WorldObject> object, Ptr<Point> target,
                               s16 margin, Ptr<WorldObject> ignored, Ptr<ShortVector> more_margins);
// The nearest block, crate or scenery, between two squared distances.
Ptr<WorldObject> game_task_nearest_of_kinds(CpuState&, Ptr<Task>, Ptr<WorldObject> centre, u32 categories, u32 least,
                                            u32 limit);
// What stands in the way; null also for an outline, which segment_hit then names.
Ptr<WorldObject> game_task_find_obstacle(CpuState&, Ptr<Task> task, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                         u32 categories, s32 height, Ptr<WorldObject> ignored);
// The object that covers a point, leaving out the unit and its carrier.
Ptr<WorldObject> game_task_object_at(Ptr<Task>, Ptr<Actor> unit, Ptr<ShortVector> point, u32 categories,
                                     Ptr<WorldObject> ignored);
// The block that the unit carries, else the nearest loose one it may take.
Ptr<Block> game_task_nearest_block(Ptr<Task>, Ptr<Actor> unit, bool spares_others, bool prefers_mega,
                                   bool also_prefers_mega);
// The nearest object of the unit's own sector, else of those around it.
Ptr<WorldObject> game_task_nearest_in_sectors(Ptr<Task> task, u32 categories);
// The same for scenery whose kind has all these flags.
Ptr<Scenery> game_task_nearest_scenery(Ptr<Task> task, u32 kind_flags);
// A unit with a player: the first of the own team, or the nearest.
Ptr<Actor> game_task_find_players_unit(CpuState&, Ptr<Task> task, bool wants_member, bool spares_team);
// The main building of a unit's team. Null: there is none.
Ptr<Scenery> building_of(Ptr<Actor> unit);
