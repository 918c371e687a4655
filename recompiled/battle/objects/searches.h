// Finds objects: near a point, by touch, along a line, in the middle of a view. `categories` has a bit for each
// ObjectCategory that is wanted.
#pragma once
#include "battle/blocks/block.h"
#include "battle/level/outline.h"
#include "battle/match/player.h"
#include "battle/objects/scenery.h"

#include <vector>

struct Crate;
struct Sector;

using ObjectList = std::vector<Ptr<WorldObject>>;
using ShapeList = std::vector<Ptr<CollisionShape>>;

// --- By touch --------------------------------------------------------------------------------------
// Objects around that a shape touches.
ObjectList eng_find_touched_objects(CpuState&, u32 categories, Ptr<CollisionShape> shape);
// Shapes of other objects that an object's shape touches; by parts: those of objects that have any.
ShapeList eng_find_touched_shapes(CpuState&, u32 categories, Ptr<CollisionShape> shape, bool by_parts);

struct TouchingShapes {
    Ptr<CollisionShape> own, other;
};
// Which parts of an object touch which parts of others.
std::vector<TouchingShapes> eng_find_touching_pairs(CpuState&, u32 categories, Ptr<CollisionShape> shape);

// --- At a point ------------------------------------------------------------------------------------
// The free block that stands at a point of the ground.
Ptr<Block> eng_find_block_at(CpuState&, Ptr<ShortVector> point);
// A crate less than 256 units away along each axis.
Ptr<Crate> eng_find_crate_near(Ptr<ShortVector> point);
// Objects of the point's sector whose shapes hold it.
ObjectList eng_find_objects_at(CpuState&, u32 categories, Ptr<ShortVector> point, Ptr<WorldObject> except);

template <class Object>
struct Nearest {
    Ptr<Object> object{};
    u32 distance = ~0u;  // squared, on the ground
};
// The sector's object nearest to a point.
Nearest<WorldObject> eng_sector_nearest(Ptr<Sector> sector, u32 categories, Ptr<ShortVector> point);
// Scenery of the sector whose kind has these flags takes the place of the nearest so far, if it is nearer.
void eng_sector_nearest_flagged(Ptr<Sector> sector, u32 kind_flags, Ptr<ShortVector> point, Nearest<Scenery>& nearest);
// Scenery that counts for tasks, in a sector and around it.
u32 eng_count_scenery_around(CpuState&, Ptr<Sector> sector);

// --- Along a line ----------------------------------------------------------------------------------
constexpr u32 kSearchesOutlines = 0x200;       // beside the categories
constexpr u32 kSearchesAtHeight = 0x80000000;  // of the line's ends, not at that of each object

// What the last line search met
struct SegmentHit {
    Ram<u32> is_outline;        // 1: an outline, 0: an object or nothing
    Ram<Ptr<Outline>> outline;  // that was met
    CrossingResult crossing;    // where
};
static_assert(sizeof(SegmentHit) == 32);
inline constexpr Ptr<SegmentHit> segment_hit{0x800BC2E8};  // what game_task_find_obstacle met last

// The first object on a short line.
Ptr<WorldObject> eng_find_on_short_line(CpuState&, u32 categories, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                        Ptr<WorldObject> except);
// The first object on a line across the map, so much below each object's position. An outline is no object:
// segment_hit has it.
Ptr<WorldObject> eng_find_on_line(CpuState&, u32 categories, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                  Ptr<WorldObject> except, s32 height);
// Follows the outline that the last search met, for its farthest crossing.
void eng_follow_met_outline(CpuState&, Ptr<ShortVector> from, Ptr<ShortVector> to);

// --- In a view -------------------------------------------------------------------------------------
inline constexpr Ptr<Point> picked_ground{0x800BDD44};  // by the player's view
constexpr s16 kGroundWasPicked = -1330;                 // picked_ground->rest then

// The object at the middle of a player's view; may set picked_ground instead.
Ptr<WorldObject> eng_view_pick_object(CpuState&, Ptr<MatchPlayer> player, u32 categories, Ptr<ShortVector> centre);
