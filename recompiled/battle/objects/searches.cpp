/*
 * Finds objects, shapes, scenery and outlines by touch, at a point, along a line or near the
 * middle of a view. The searches choose sectors first, gather the wanted categories from the
 * sectors' linked lists, and then test shapes or compare squared distances. Line searches leave
 * the details of a met outline in the shared segment_hit, which eng_follow_met_outline reads and
 * updates, so a search has to come before it. The view search can answer through picked_ground
 * instead of its result. Wrappers at the end turn lists and nearest records into values in the
 * callers' memory, and a table ties the functions to addresses.
 */
#include "battle/objects/searches.h"

#include "battle/areas/areas.h"
#include "battle/ground/queries.h"
#include "battle/level/routes.h"
#include "battle/objects/crates.h"
#include "battle/objects/sectors.h"
#include "battle/shapes/overlaps.h"
#include "battle/units/unit.h"
#include "battle/units/unit_type.h"
#include "battle/views/cameras.h"
#include "sdk/drawing/gte.h"
#include "sys/heap.h"

#include <algorithm>
#include <ranges>

namespace {

// --- What stands where -------------------------------------------------------------------------------

void add_objects(ObjectList& found, Ptr<Sector> sector, u32 categories) {
    // Bit n of the mask selects list n: with categories 5, lists 0 and 2 are added, in that order.
    for (u32 category = 0; category < std::size(sector->first); ++category) {
        if (!(categories >> category & 1)) continue;
        for (Ptr<WorldObject> object = sector->first[category]; object; object = object->next) found.push_back(object);
    }
}
// Gives a copy of the lists' pointers, so callers can filter it without touching the sector's own
// links. A null sector gives an empty list.
ObjectList objects_in(Ptr<Sector> sector, u32 categories) {
    ObjectList found;
    if (sector) add_objects(found, sector, categories);
    return found;
}
ObjectList objects_around(Ptr<Sector> middle, u32 categories) {
    ObjectList found;
    // The order of the sectors decides the order of the results. That matters to callers with
    // limited room, since write() drops what comes last.
    for (const Ptr<Sector> sector : eng_sectors_around(middle) | std::views::reverse)
        add_objects(found, sector, categories);
    return found;
}

// The sector of a point, then those behind a border that is near.
std::vector<Ptr<Sector>> sectors_near(Ptr<ShortVector> point) {
    // Has to be at least the reach of eng_sector_crate_near, or a crate just across a border would
    // be missed.
    constexpr s32 kNear = 256;
    const s32 x = point->x, z = point->z, column = sector_cell(x), row = sector_cell(z);
    // A point outside the grid has no sectors, even if the grid's edge is near.
    if (!is_sector_cell(column) || !is_sector_cell(row)) return {};
    // Sectors lie in rows of eight: row 2, column 3 is number 19. The point's own sector goes
    // first, so the searches that stop at their first hit prefer it.
    std::vector<Ptr<Sector>> found{sectors + u32(8 * row + column)};
    for (const s32 other : {sector_cell(x - kNear), sector_cell(x + kNear)})
        if (other != column && is_sector_cell(other)) found.push_back(sectors + u32(8 * row + other));
    // Only the row changes here and only the column above, so a sector that touches merely at the
    // corner is not added.
    for (const s32 other : {sector_cell(z - kNear), sector_cell(z + kNear)})
        if (other != row && is_sector_cell(other)) found.push_back(sectors + u32(8 * other + column));
    return found;
}

// The difference wraps to 16 bits first. A negative one still squares correctly in unsigned
// arithmetic: -3 gives 9. The largest result is 0x40000000, from -32768, so even three of them can
// be added without overflow.
u32 squared(s32 difference) { return u32(s16(difference)) * u32(s16(difference)); }
// Squared and without height, so it serves for comparing and not as a length: 3 across and 4 along
// give 25.
u32 ground_distance(const ShortVector& a, const ShortVector& b) { return squared(a.x - b.x) + squared(a.z - b.z); }

// --- Shapes --------------------------------------------------------------------------------------------

ShapeList parts_of(Ptr<CollisionShape> shape) {
    // A shape without followers is its own only part. Otherwise the first shape is the whole, and
    // only those chained behind it are parts, so the whole is left out.
    if (!shape->next) return {shape};
    ShapeList parts;
    for (Ptr<CollisionShape> part = shape->next; part; part = part->next) parts.push_back(part);
    return parts;
}

// Tests the whole shape as well as the parts behind it, so touching the whole is enough. Searches
// that need exact parts go through parts_of instead.
bool touches_any_shape(CpuState& cpu, Ptr<CollisionShape> shape, Ptr<WorldObject> object) {
    for (Ptr<CollisionShape> other = FIELD(object, shape); other; other = other->next)
        if (shapes_touch(cpu, shape, other)) return true;
    return false;
}

// The category is checked before the cast to Actor, because only a unit's type is to be read here.
// A null object gives false, so a shape without owner can still touch things.
bool touches_nothing(CpuState& cpu, Ptr<WorldObject> object) {
    return object && object_category(cpu, object) == kCategoryUnit && object.as<Actor>()->type->number == kUnitWaiting;
}

}  // namespace

// --- By touch ------------------------------------------------------------------------------------------

ObjectList eng_find_touched_objects(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape) {
    cpu_enter(cpu);
    if (shape->kind == kShapeNone) return {};
    ObjectList hit;
    // The sectors are chosen by the shape's centre alone, and each object enters the result at
    // most once, however many of its shapes are touched.
    for (const Ptr<WorldObject> object : objects_around(eng_sector_at(FIELD(shape, centre)), categories)) {
        cpu_turn(cpu);
        // The searcher is left out by comparing shape addresses, not owners as in the two searches
        // below. This relies on the caller passing the object's own first shape.
        if (FIELD(object, shape) != shape && touches_any_shape(cpu, shape, object)) hit.push_back(object);
    }
    return hit;
}

ShapeList eng_find_touched_shapes(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape, bool by_parts) {
    cpu_enter(cpu);
    const Ptr<WorldObject> owner = shape->owner;
    // A waiting unit finds nothing when it searches with its own shape. Others that search can
    // still find it.
    if (shape->kind == kShapeNone || touches_nothing(cpu, owner)) return {};
    ShapeList hit;
    for (const Ptr<WorldObject> object : objects_around(eng_sector_at(FIELD(shape, centre)), categories)) {
        cpu_turn(cpu);
        if (object == owner) continue;
        const Ptr<CollisionShape> whole = FIELD(object, shape);
        // By parts, an object is entered once for each touched part, so its parts can fill several
        // places in the result. Otherwise only its whole shape is tested, and it is entered at
        // most once.
        for (const Ptr<CollisionShape> other : by_parts ? parts_of(whole) : ShapeList{whole})
            if (shapes_touch(cpu, shape, other)) hit.push_back(other);
    }
    return hit;
}

std::vector<TouchingShapes> eng_find_touching_pairs(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape) {
    cpu_enter(cpu);
    if (shape->kind == kShapeNone) return {};
    std::vector<TouchingShapes> hit;
    for (const Ptr<WorldObject> object : objects_around(eng_sector_at(FIELD(shape, centre)), categories)) {
        cpu_turn(cpu);
        if (object == shape->owner) continue;
        // Compares each part of one with each part of the other: 2 parts against 3 make 6 tests
        // and up to 6 pairs. The whole shapes play no role unless they have no parts.
        for (const Ptr<CollisionShape> own : parts_of(shape))
            for (const Ptr<CollisionShape> other : parts_of(FIELD(object, shape)))
                if (shapes_touch(cpu, own, other)) hit.push_back({own, other});
    }
    return hit;
}

// --- At a point ----------------------------------------------------------------------------------------

static Ptr<Block> eng_sector_block_at(CpuState& cpu, Ptr<Sector> sector, Ptr<ShortVector> point) {
    cpu_enter(cpu);
    for (const Ptr<WorldObject> object : objects_in(sector, 1 << kCategoryBlock)) {
        const Ptr<Block> block = object.as<Block>();
        // Blocks that are held, falling or dropping are passed over, even if the point lies inside
        // their shape.
        if (block->object_flags & (kObjectIsHeld | kObjectFalls) || block->flags & kBlockDrops) continue;
        // All bits of kInsideOnGround have to be set, while other bits may have either value. A
        // plain test for non-zero would also take a partial match.
        if ((eng_shape_contains_point(FIELD(block, shape), point, true) & kInsideOnGround) == kInsideOnGround)
            return block;
    }
    return {};
}

// Gives the first match in the order of sectors_near, not the nearest block. The neighbours are
// needed because a block listed in one sector can reach over its border.
Ptr<Block> eng_find_block_at(CpuState& cpu, Ptr<ShortVector> point) {
    for (const Ptr<Sector> sector : sectors_near(point))
        if (const Ptr<Block> block = eng_sector_block_at(cpu, sector, point)) return block;
    return {};
}

static Ptr<Crate> eng_sector_crate_near(Ptr<Sector> sector, Ptr<ShortVector> point) {
    // The bound is exclusive and holds for each axis by itself, so the reach is a box: 255 away on
    // all three axes is near, 256 on one of them is not.
    const auto is_near = [](s32 a, s32 b) { return std::abs(a - b) < 256; };
    for (const Ptr<WorldObject> crate : objects_in(sector, 1 << kCategoryCrate)) {
        const Point& place = crate->position;
        if (is_near(place.x, point->x) && is_near(place.z, point->z) && is_near(place.y, point->y))
            return crate.as<Crate>();
    }
    return {};
}

Ptr<Crate> eng_find_crate_near(Ptr<ShortVector> point) {
    for (const Ptr<Sector> sector : sectors_near(point))
        if (const Ptr<Crate> crate = eng_sector_crate_near(sector, point)) return crate;
    return {};
}

// Looks only in the point's own sector, unlike the block search. The answer has to equal kInside
// exactly, so all three low bits are needed and no others may be set.
ObjectList eng_find_objects_at(CpuState& cpu, u32 categories, Ptr<ShortVector> point, Ptr<WorldObject> except) {
    constexpr u32 kInside = 7;
    cpu_enter(cpu);
    ObjectList found = objects_in(eng_sector_at(point), categories);
    std::erase_if(found, [&](Ptr<WorldObject> object) {
        return object == except || eng_shape_contains_point(FIELD(object, shape), point, true) != kInside;
    });
    return found;
}

// Height is ignored. Among equally distant objects the first in the list stays, because only a
// smaller distance replaces it.
Nearest<WorldObject> eng_sector_nearest(Ptr<Sector> sector, u32 categories, Ptr<ShortVector> point) {
    Nearest<WorldObject> nearest;
    for (const Ptr<WorldObject> object : objects_in(sector, categories))
        if (const u32 distance = ground_distance(*point, object->position); distance < nearest.distance)
            nearest = {object, distance};
    return nearest;
}

static bool is_target(Ptr<Scenery> object, u32 kind_flags) {
    // The type is checked for null before its flags are read. Every asked flag is needed: asking
    // for 6 refuses a type that has only 4. Asking for 0 accepts any type.
    return !(object->flags & kSceneryCannotBeTarget) && object->type &&
           (object->type->flags & kind_flags) == kind_flags;
}

// Improves on the record passed in and never resets it, so a caller can hand the same one from
// sector to sector and end with the nearest of all.
void eng_sector_nearest_flagged(Ptr<Sector> sector, u32 kind_flags, Ptr<ShortVector> point, Nearest<Scenery>& nearest) {
    for (const Ptr<WorldObject> object : objects_in(sector, 1 << kCategoryScenery)) {
        if (!is_target(object.as<Scenery>(), kind_flags)) continue;
        const u32 distance = ground_distance(*point, object->position);
        if (distance < nearest.distance) nearest = {object.as<Scenery>(), distance};
    }
}

static u32 eng_sector_count_scenery(Ptr<Sector> sector) {
    return u32(std::ranges::count_if(objects_in(sector, 1 << kCategoryScenery), [](Ptr<WorldObject> object) {
        // Scenery with id -1 is not counted, whatever its type's flags.
        return object->id != -1 && is_target(object.as<Scenery>(), kSceneryKindCountsForTasks);
    }));
}

u32 eng_count_scenery_around(CpuState& cpu, Ptr<Sector> middle) {
    cpu_enter(cpu);
    u32 count = 0;
    for (const Ptr<Sector> sector : eng_sectors_around(middle)) count += eng_sector_count_scenery(sector);
    return count;
}

// --- Along a line --------------------------------------------------------------------------------------

namespace {

// The chunk stores an index into the table that outlines points to, not an address.
Ptr<Outline> outline_of(Ptr<OutlineChunk> chunk) { return *outlines + chunk->outline; }
// The copy counts in words of four bytes, so the size of CrossingResult has to stay a multiple of
// 4.
void copy_crossing(Ptr<CrossingResult> to, Ptr<CrossingResult> from) {
    sys_copy32({to.address}, {from.address}, sizeof(CrossingResult) / 4);
}

// The sector's outline on a line, if it is nearer than what was found; or, not as a search, where the line leaves the
// outline that the last search met.
Ptr<WorldObject> eng_sector_outline_on_line(CpuState& cpu, Ptr<Sector> sector, Ptr<WorldObject> found,
                                            Ptr<ShortVector> from, Ptr<ShortVector> to, Ptr<Ram<u32>> distance, s32,
                                            bool is_search) {
    // This value from eng_outline_crossing is treated as no crossing. As the greatest s32 it also
    // lets the first real fraction win.
    constexpr s32 kNowhere = 0x7FFFFFFF;
    cpu_enter(cpu);
    StackLocal<CrossingResult> crossing(cpu);
    StackLocal<Point> way(cpu), place(cpu);
    way->set(s16(to->x - from->x), s16(to->y - from->y), s16(to->z - from->z));
    if (is_search) {
        crossing->near_fraction = 0xFFFF;
    } else {
        // Going on from the last crossing is what links one sector to the next while following:
        // each call reads what an earlier one stored in segment_hit.
        copy_crossing(crossing, FIELD(segment_hit, crossing));
        *distance = u32(crossing->near_fraction);
    }

    Ptr<OutlineChunk> nearest{};
    s32 nearest_fraction = kNowhere;
    u32 place_distance = 0;
    for (Ptr<SectorItem> item = sector->outlines.first.as<SectorItem>(); item; item = item->next.as<SectorItem>()) {
        cpu_turn(cpu);
        const Ptr<OutlineChunk> chunk = item->chunk;
        // While following, chunks of other outlines are passed over. If the search met no outline,
        // eng_find_on_line has left a null here, and no chunk fits.
        if (!is_search && outline_of(chunk) != crossing->outline) continue;
        const s32 fraction = eng_outline_crossing(chunk, from, way, place, crossing, !is_search);
        // A search keeps the smallest fraction, and the first of equals: of 900, 400 and 400 the
        // second chunk stays. Following takes the first crossing and stops.
        if (fraction == kNowhere || (is_search && fraction >= nearest_fraction)) continue;
        nearest = chunk;
        nearest_fraction = fraction;
        place_distance = ground_distance(*place, *from);
        // Stored only once a chunk is accepted, because the local record is handed to the next
        // chunk's test as well.
        copy_crossing(FIELD(segment_hit, crossing), crossing);
        if (!is_search) break;
    }
    // Giving back the caller's earlier find means that no nearer outline was met, and the caller
    // recognises it by comparing. Otherwise the result is really an OutlineChunk, cast to the
    // common pointer type.
    if (!nearest || place_distance >= *distance) return found;
    *distance = place_distance;
    return nearest.as<WorldObject>();
}

// The whole shape stands around its parts.
bool meets_object(CpuState& cpu, Ptr<WorldObject> object, Ptr<ShortVector> from, Ptr<ShortVector> to) {
    const auto meets = [&](Ptr<CollisionShape> shape) { return eng_shape_hit_segment(cpu, shape, from, to, {}); };
    const Ptr<CollisionShape> whole = FIELD(object, shape);
    // The whole shape is tested first, which spares the parts of most objects off the line. If
    // there are parts, one of them has to be hit too, as the line may pass between them.
    return meets(whole) && (!whole->next || std::ranges::any_of(parts_of(whole), meets));
}

// The sector's object or outline on a line, nearest to its start.
Ptr<WorldObject> eng_sector_object_on_line(CpuState& cpu, Ptr<Sector> sector, u32 wanted, Ptr<ShortVector> from,
                                           Ptr<ShortVector> to, Ptr<Ram<u32>> distance, Ptr<WorldObject> except,
                                           s32 height, s32 only_category) {
    cpu_enter(cpu);
    // Copies, because their heights can be rewritten for each object while the caller's points
    // have to stay as they are.
    StackLocal<Point> start(cpu), end(cpu);
    start->set(from->x, from->y, from->z);
    end->set(to->x, to->y, to->z);
    Ptr<WorldObject> found{};
    for (u32 category = 0; category < std::size(sector->first); ++category) {
        if (!(wanted >> category & 1)) continue;
        if (1u << category == kSearchesOutlines) {
            const Ptr<WorldObject> outline =
                eng_sector_outline_on_line(cpu, sector, found, from, to, distance, height, true);
            if (outline == found) continue;
            found = outline;
            segment_hit->is_outline = 1;
            segment_hit->outline = outline_of(outline.as<OutlineChunk>());
        }
        for (const Ptr<WorldObject> object : objects_in(sector, 1 << category)) {
            cpu_turn(cpu);
            if (object == except) continue;
            // -1 lets every category through; both callers here pass that.
            if (only_category != -1 && s32(object_category(cpu, object)) != only_category) continue;
            // Without the flag the line is laid level at the object's own height: for an object at
            // 300 and a height of -50, both ends go to 250. With it, the line keeps the heights it
            // was given.
            if (!(wanted & kSearchesAtHeight)) start->y = end->y = s16(object->position.y + height);
            const Point& centre = object->shape.centre;
            // Measured to the centre of the shape, not to where the line enters it, and with the
            // height of the original start.
            const u32 object_distance = ground_distance(centre, *from) + squared(centre.y - from->y);
            // The cheap comparison goes first, so shapes are tested only for objects that could
            // replace the present find. The bound is shared with the outline search and carried
            // from sector to sector by the callers.
            if (object_distance >= *distance || !meets_object(cpu, object, start, end)) continue;
            *distance = object_distance;
            found = object;
        }
    }
    return found;
}

// Visits sectors from the start of a line to its end, until one says that it was the last.
template <class Visit>
void follow_line(Ptr<ShortVector> from, Ptr<ShortVector> to, Visit is_last) {
    const Ptr<Sector> end = eng_sector_at(to);
    const GroundPoint way{s16(to->x - from->x), s16(to->z - from->z)};
    GroundPoint walker{from->x, from->z};
    Ptr<Sector> sector = eng_sector_at(from), previous{};
    // Ends on leaving the grid, on a step that stays in the same sector, or when the visitor says
    // so. The second check keeps a line without length from looping for ever.
    while (sector && sector != previous && !is_last(sector)) {
        previous = sector;
        sector = eng_sector_step(walker, way);
        // Compared after the visit, so the end's sector is still searched. If the end lies outside
        // the grid, the walk goes on until it leaves the grid itself.
        if (previous == end) return;
    }
}

}  // namespace

Ptr<WorldObject> eng_find_on_short_line(CpuState& cpu, u32 wanted, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                        Ptr<WorldObject> except) {
    cpu_enter(cpu);
    const Ptr<Sector> start = eng_sector_at(from);
    if (!start) return {};
    StackLocal<Ram<u32>> distance(cpu);
    *distance = ~0u;
    Ptr<WorldObject> found{};
    // Covers only the sectors around the start, and stops at the first with a hit. The find is the
    // nearest within that sector, not necessarily among all of them.
    for (const Ptr<Sector> sector : eng_sectors_around(start)) {
        found = eng_sector_object_on_line(cpu, sector, wanted | kSearchesAtHeight, from, to, distance, except, 0, -1);
        if (found) break;
    }
    return found;
}

Ptr<WorldObject> eng_find_on_line(CpuState& cpu, u32 wanted, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                  Ptr<WorldObject> except, s32 height) {
    cpu_enter(cpu);
    // Cleared before the early return below, so that a caller never reads the outline of an
    // earlier search from this record.
    segment_hit->is_outline = 0;
    segment_hit->outline = {};
    CrossingResult& crossing = segment_hit->crossing;
    crossing.outline = {};
    crossing.near_edge = crossing.far_edge = {};
    crossing.near_fraction = 0x7FFF;
    crossing.far_fraction = 0x8000;
    crossing.point = crossing.exit_point = crossing.unused = 0;
    crossing.direction = 0;
    if (!eng_sector_at(from)) return {};

    StackLocal<Ram<u32>> distance(cpu);
    *distance = ~0u;
    Ptr<WorldObject> found{};
    // One bit for each sector number, which therefore has to stay below 64. The surroundings of
    // successive sectors overlap, and without this the same objects would be tested again at each
    // step.
    u64 searched = 0;
    follow_line(from, to, [&](Ptr<Sector> middle) {
        for (const Ptr<Sector> sector : eng_sectors_around(middle) | std::views::reverse) {
            if (searched >> sector->number & 1) continue;
            searched |= u64{1} << sector->number;
            found = eng_sector_object_on_line(cpu, sector, wanted, from, to, distance, except, height, -1);
            if (found) return true;
        }
        return false;
    });
    return found;
}

void eng_follow_met_outline(CpuState& cpu, Ptr<ShortVector> from, Ptr<ShortVector> to) {
    cpu_enter(cpu);
    StackLocal<Ram<u32>> distance(cpu);
    // The visitor never ends the walk, so each sector up to the end can update the crossing. The
    // outcome is in segment_hit; the returned object and the distance are not used.
    follow_line(from, to, [&](Ptr<Sector> sector) {
        eng_sector_outline_on_line(cpu, sector, {}, from, to, distance, 0, false);
        return false;
    });
}

// --- In a view -------------------------------------------------------------------------------------------

static bool can_be_picked(Ptr<WorldObject> object, u32 category) {
    // A unit has to be drawn as well as not hidden, while a map object only must not be hidden. A
    // block in a holder's hands cannot be picked.
    switch (category) {
        case kCategoryUnit:
            return !(object.as<HoldingObject>()->holder_flags & kHolderIsHidden) &&
                   object->object_flags & kObjectIsDrawn;
        case kCategoryBlock: return !object.as<Block>()->holder;
        case kCategoryMapObject: return !(object.as<HoldingObject>()->holder_flags & kHolderIsHidden);
        case kCategoryScenery: return !(object.as<Scenery>()->flags & kSceneryCannotBeTarget);
        default: return true;
    }
}

// Squared, and height counts twice.
static u32 distance_from_middle(const ShortVector& point) {
    // Projects with the transform that the GTE holds, so the camera's has to be loaded before.
    gte_load_vertex(0, point);
    gte_execute(kGteProject);
    const u32 place = gte_read_data(kGteScreen2);
    // The screen position comes packed, x in the low half and y in the high one. In a view of 320
    // by 240, a point at 170, 130 gives 100 + 2 * 100 = 300.
    return squared(s16(place) - drawn_view->width / 2) + 2 * squared(s16(place >> 16) - drawn_view->height / 2);
}

Ptr<WorldObject> eng_view_pick_object(CpuState& cpu, Ptr<MatchPlayer> player, u32 categories, Ptr<ShortVector> centre) {
    constexpr s32 kReach = 1024;
    // Compared with the weighted square, 9216, so the limit is an ellipse: 95 pixels to the side
    // (9025) or 67 up or down (8978) still count, 96 or 68 do not.
    constexpr u32 kFarthest = 96 * 96;
    cpu_enter(cpu);
    if (!player) return {};
    eng_camera_find_matrices(cpu, player->camera);
    gte_load_transform(FIELD(drawn_view, camera));

    Nearest<WorldObject> nearest{{}, 0x7FFFFFFF};
    for (const Ptr<Sector> sector : eng_sector_range(centre, kReach, 4) | std::views::reverse)
        for (u32 category = 0; category < std::size(sector->first); ++category)
            for (const Ptr<WorldObject> object : objects_in(sector, categories & 1 << category)) {
                if (!can_be_picked(object, category)) continue;
                const u32 distance = distance_from_middle(object->shape.centre);
                if (distance < nearest.distance) nearest = {object, distance};
            }
    // An object that is too far from the middle still ends the search with null. The ground is
    // considered only if no object could be picked at all.
    if (nearest.object) return nearest.distance < kFarthest ? nearest.object : Ptr<WorldObject>{};

    const Ptr<Area> area = game_area_nearest(centre, kAreaIsHeld, -1, -1);
    if (!area) return {};
    StackLocal<Point> ground(cpu);
    ground->set(area->x, ground_height_at(area->x, area->z), area->z);
    if (distance_from_middle(*ground) >= kFarthest) return {};
    // A picked ground point is reported here while the result stays null, so a caller has to look
    // at both. The other ways out leave picked_ground untouched.
    picked_ground->set(ground->x, ground->y, ground->z);
    picked_ground->rest = kGroundWasPicked;
    return {};
}

// --- As the game's own code calls them -------------------------------------------------------------------

namespace {

// Callers have room for 32.
template <class Record>
u32 write(const std::vector<Ptr<Record>>& found, Ptr<Ram<Ptr<Record>>> out) {
    // Of 40 finds, the first 32 are written and 32 is returned. Places behind the count keep their
    // old contents.
    const u32 count = std::min<u32>(u32(found.size()), 32);
    for (u32 i = 0; i < count; ++i) out[i] = found[i];
    return count;
}
using ObjectArray = Ptr<Ram<Ptr<WorldObject>>>;
using ShapeArray = Ptr<Ram<Ptr<CollisionShape>>>;

u32 write_shape_hits(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape, ObjectArray out) {
    return write(eng_find_touched_objects(cpu, categories, shape), out);
}
u32 write_object_hits(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape, ShapeArray out, bool by_parts) {
    return write(eng_find_touched_shapes(cpu, categories, shape, by_parts), out);
}
u32 write_pairs(CpuState& cpu, u32 categories, Ptr<CollisionShape> shape, ShapeArray own, ShapeArray other, s32 mode) {
    constexpr s32 kByParts = 3;  // the others find nothing
    if (mode != kByParts) return 0;
    // The two lists run in step: entry i of one touches entry i of the other. Being equally long,
    // they are also cut at the same place.
    ShapeList own_shapes, others;
    for (const TouchingShapes& pair : eng_find_touching_pairs(cpu, categories, shape)) {
        own_shapes.push_back(pair.own);
        others.push_back(pair.other);
    }
    write(own_shapes, own);
    return write(others, other);
}
u32 write_objects_at(CpuState& cpu, u32 categories, Ptr<ShortVector> point, ObjectArray out, Ptr<WorldObject> except) {
    return write(eng_find_objects_at(cpu, categories, point, except), out);
}
// The distance is written even if the sector has nothing to offer, so the caller's old value does
// not survive.
Ptr<WorldObject> write_nearest(Ptr<Sector> sector, u32 categories, Ptr<ShortVector> point, Ptr<Ram<u32>> distance) {
    const Nearest<WorldObject> nearest = eng_sector_nearest(sector, categories, point);
    *distance = nearest.distance;
    return nearest.object;
}
Ptr<Scenery> write_nearest_flagged(Ptr<Sector> sector, u32 kind_flags, Ptr<ShortVector> point, Ptr<Ram<u32>> distance,
                                   Ptr<Ram<Ptr<Scenery>>> object) {
    // Starts from the caller's own values, so both have to be set before the first call. If
    // nothing is nearer, the same values are written back.
    Nearest<Scenery> nearest{*object, *distance};
    eng_sector_nearest_flagged(sector, kind_flags, point, nearest);
    *distance = nearest.distance;
    return *object = nearest.object;
}

}  // namespace

// Searches that give a list or a nearest record are entered by their wrappers, because callers at
// these addresses expect counts and plain values. A new search with such a result needs a wrapper
// too.
static const TranslatedFunctions functions(kEng, {
    {0x80069F9C, translated<eng_find_block_at>},
    {0x8006A1DC, translated<eng_find_crate_near>},
    {0x8006A52C, translated<write_shape_hits>},
    {0x8006A808, translated<write_object_hits>},
    {0x8006ACF0, translated<write_pairs>},
    {0x8006B580, translated<write_objects_at>},
    {0x8006B690, translated<eng_view_pick_object>},
    {0x8006BBF4, translated<eng_find_on_short_line>},
    {0x8006BD0C, translated<eng_find_on_line>},
    {0x8006BF98, translated<eng_follow_met_outline>},
    {0x8006C210, translated<eng_count_scenery_around>},
    {0x8006C5B8, translated<eng_sector_block_at>},
    {0x8006C654, translated<eng_sector_crate_near>},
    {0x8006C900, translated<eng_sector_object_on_line>},
    {0x8006CBF8, translated<eng_sector_outline_on_line>},
    {0x8006CE60, translated<write_nearest>},
    {0x8006CF28, translated<write_nearest_flagged>},
    {0x8006D03C, translated<eng_sector_count_scenery>},
});
