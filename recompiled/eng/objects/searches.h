// Finds objects: near a point, by touch, along a line, in the middle of a view.
#pragma once
#include "eng/level/outline.h"
#include "eng/match/player.h"
#include "eng/objects/scenery.h"
#include "game/blocks/block.h"

struct Crate;
struct Sector;

// What the last line search met
struct SegmentHit {
    Ram<u32> is_outline;        // 1: an outline, 0: an object or nothing
    Ram<Ptr<Outline>> outline;  // that was met
    CrossingResult crossing;    // where
};
static_assert(sizeof(SegmentHit) == 32);

inline constexpr Ptr<SegmentHit> segment_hit{0x800BC2E8};  // what game_task_find_best met: read it after each call
// ground point that the player's view picked; rest is -1330 then
inline constexpr Ptr<Point> picked_ground{0x800BDD44};

// The free block that stands at a point of the ground.
constexpr GameRoutine<Ptr<Block>(CpuState&, Ptr<ShortVector> point)> eng_find_object_at_point{0x80069F9C};
// A crate less than 256 units away along each axis.
constexpr GameRoutine<Ptr<Crate>(Ptr<ShortVector> point)> eng_find_object_near_point{0x8006A1DC};
// Objects whose shapes hold a point, at most 32; gives their number.
constexpr GameRoutine<u32(CpuState&, u32 categories, Ptr<ShortVector> point, Ptr<Ram<Ptr<WorldObject>>> out,
                          Ptr<WorldObject> except)>
    eng_find_shape_hit{0x8006B580};
// The object at the middle of a player's view; may set picked_ground instead.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<TeamInfo> player, u32 categories, Ptr<ShortVector> centre, u32)>
    eng_view_pick_object{0x8006B690};
// Scenery that counts for tasks, in a sector and around it.
constexpr GameRoutine<u32(CpuState&, Ptr<Sector> sector)> eng_sectors_visit{0x8006C210};
// The sector's free block at a point of the ground.
constexpr GameRoutine<Ptr<Block>(CpuState&, Ptr<Sector> sector, Ptr<ShortVector> point)> eng_sector_find_shape_at{
    0x8006C5B8};
// The sector's crate near a point.
constexpr GameRoutine<Ptr<Crate>(Ptr<Sector> sector, Ptr<ShortVector> point)> eng_sector_find_near{0x8006C654};
// The sector's object nearest to a point; tells the squared distance.
constexpr GameRoutine<Ptr<WorldObject>(Ptr<Sector> sector, u32 categories, Ptr<ShortVector> point,
                                       Ptr<Ram<u32>> distance)>
    eng_sector_nearest{0x8006CE60};
// Scenery of a kind that is nearer than the best so far.
constexpr GameRoutine<Ptr<Scenery>(Ptr<Sector> sector, u32 kind_flags, Ptr<ShortVector> point, Ptr<Ram<u32>> distance,
                                   Ptr<Ram<Ptr<Scenery>>> best)>
    eng_sector_nearest_flagged{0x8006CF28};
// The sector's scenery that counts for tasks.
constexpr GameRoutine<u32(Ptr<Sector> sector)> eng_sector_count_flagged{0x8006D03C};

// --- By touch --------------------------------------------------------------------------------------
// Objects around that a shape touches, at most 32; gives their number.
constexpr GameRoutine<u32(CpuState&, u32 categories, Ptr<CollisionShape> shape, Ptr<Ram<Ptr<WorldObject>>> out)>
    eng_shape_hit_sectors{0x8006A52C};
// Shapes of other objects that an object's shape touches, at most 32.
constexpr GameRoutine<u32(CpuState&, u32 categories, Ptr<CollisionShape> shape, Ptr<Ram<Ptr<CollisionShape>>> out,
                          bool by_parts)>
    eng_object_hit_sectors{0x8006A808};
// Pairs of parts that touch, at most 32; only mode 3 finds any.
constexpr GameRoutine<u32(CpuState&, u32 categories, Ptr<CollisionShape> shape, Ptr<Ram<Ptr<CollisionShape>>> own,
                          Ptr<Ram<Ptr<CollisionShape>>> others, s32 mode)>
    eng_shape_pairs_hit_sectors{0x8006ACF0};

// --- Along a line ----------------------------------------------------------------------------------
// The first object on a short line.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, u32 categories, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                       Ptr<WorldObject> except)>
    eng_find_in_sectors_a{0x8006BBF4};
// The first object on a line across the map.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, u32 categories, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                       Ptr<WorldObject> except, s32 height)>
    eng_find_best_in_sectors{0x8006BD0C};
// Follows the outline that the last search met, for its farthest crossing.
constexpr GameRoutine<void(CpuState&, Ptr<ShortVector> from, Ptr<ShortVector> to)> eng_find_in_sectors_b{0x8006BF98};
// The sector's object on a line, nearest to its start.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<Sector> sector, u32 categories, Ptr<ShortVector> from,
                                       Ptr<ShortVector> to, Ptr<Ram<u32>> distance, Ptr<WorldObject> except, s32 height,
                                       s32 only_category)>
    eng_sector_segment_nearest{0x8006C900};
// The sector's outline chunk on a line, if nearer than what was found.
constexpr GameRoutine<Ptr<WorldObject>(CpuState&, Ptr<Sector> sector, Ptr<WorldObject> found, Ptr<ShortVector> from,
                                       Ptr<ShortVector> to, Ptr<Ram<u32>> distance, s32, bool is_search)>
    eng_sector_item_segment_nearest{0x8006CBF8};
