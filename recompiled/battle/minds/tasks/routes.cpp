/*
 * Picks the next point for a unit that goes around an obstacle or along a route. A path is a
 * closed ring: one search finds where to join and leave it, and the shorter way round decides the
 * direction. That direction is left in the shared path and copied into the crossing result, which
 * lets later calls go on from there. Routes are separate and advance by their mode.
 */
#include "battle/minds/tasks/routes.h"

#include "battle/objects/searches.h"
#include "battle/shapes/overlaps.h"
#include "battle/shapes/vectors.h"
#include "sdk/random.h"

namespace {

constexpr u32 kNoPoint = 0xFFFF;

// A path leads closer around its obstacle or farther, as the scale asks for.
Vector point_at(const RoutePoint& point, u32 scale) {
    // Cut to 16 bits like the stored coordinates: 32760 + 16 becomes -32760.
    const auto moved = [&](s32 place, s32 offset) { return s32(s16(place + scaled(offset, s32(scale)))); };
    return {moved(point.x, point.offset_x), 0, moved(point.z, point.offset_z)};
}
u32 ground_distance(const Vector& point, const ShortVector& other) {
    // Differences wrap as well, so 32760 and -32760 are 16 apart. The result is squared, and so
    // must be any limit compared with it.
    return square(s16(point.x - other.x)) + square(s16(point.z - other.z));
}

struct NearestPoint {
    u32 number = kNoPoint, distance = ~0u;

    void consider(u32 other, u32 its_distance) {
        // Strictly less, so the lower number wins a tie.
        if (its_distance < distance) *this = {other, its_distance};
    }
};

}  // namespace

// --- Around obstacles ------------------------------------------------------------------------------

Ptr<RoutePoint> game_path_around_object(CpuState& cpu, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                        Ptr<WorldObject> obstacle, u32 limit, u32 scale) {
    cpu_enter(cpu);
    const Ptr<CollisionShape> shape = FIELD(obstacle, shape);
    // From inside, a line to a point could meet the shape itself, so every point then counts as
    // free, for both ends.
    const bool starts_inside = eng_shape_contains_point(shape, from, true) != 0;
    const StackLocal<Point> point(cpu), entry(cpu);
    NearestPoint first, last;
    for (u32 i = 0; i < path->count; ++i) {
        cpu_turn(cpu);
        const Vector place = point_at(path->points[i], scale);
        point->set(s16(place.x), 0, s16(place.z));
        const auto is_free = [&](Ptr<ShortVector> end) {
            return starts_inside || !eng_shape_hit_segment(cpu, shape, end, point, entry);
        };
        if (is_free(from)) first.consider(i, ground_distance(place, *from));
        if (is_free(to)) last.consider(i, ground_distance(place, *to));
    }
    // No point can be reached in a straight line; callers must expect an empty pointer.
    if (first.number == kNoPoint) return {};
    if (first.distance < limit) {
        // Already at the joining point but with no exit in view, the walk just heads for the
        // following number; after the last point that is 0.
        if (last.number == kNoPoint) last.number = first.number + 1 < path->count ? first.number + 1 : 0;
        first.number = path_next_toward(cpu, path, u16(first.number), u16(last.number));
    }
    path->first_pick = u8(first.number);
    // Without an exit, 0xFFFF is stored as 255.
    path->second_pick = u8(last.number);
    return path->points + first.number;
}

// As game_path_around_object, for an outline that a line search has met.
static Ptr<RoutePoint> game_path_around_outline(CpuState& cpu, Ptr<Path> path, Ptr<ShortVector> from, Ptr<ShortVector>,
                                                Ptr<CrossingResult> way, u32 limit, u32 scale) {
    cpu_enter(cpu);
    constexpr u16 kHalfEdge = 256;
    // Place 255 picks the edge's first point, 256 its second.
    const auto nearer_end = [](const OutlineEdge& edge, u16 place) -> u8 {
        return place < kHalfEdge ? edge.first_point : edge.second_point;
    };
    u8 point = nearer_end(*way->near_edge, way->near_place);
    const u8 exit = nearer_end(*way->far_edge, way->far_place);
    // 0 means undecided; game_path_follow works the direction out on its first step.
    s8 direction = 0;
    if (ground_distance(point_at(path->points[point], scale), *from) < limit) {
        point = u8(path_next_toward(cpu, path, point, exit));
        // The path holds 0xFFFF for backward, which becomes -1 here.
        direction = s8(path->direction);
    }
    way->direction = direction;
    way->point = path->first_pick = point;
    way->exit_point = path->second_pick = exit;
    return path->points + point;
}

bool game_path_point(Ptr<Path> path, u16 number, Ptr<ShortVector> out) {
    // kNoPoint asks for the last point but one: 3 on a path of five. An empty path fails below and
    // leaves out untouched.
    const u32 count = path->count, wanted = number != kNoPoint ? number : count >= 2 ? count - 2 : 0;
    if (wanted >= count) return false;
    const RoutePoint& point = path->points[wanted];
    out->set(point.x, 0, point.z);
    return true;
}

bool stands_inside(CpuState& cpu, Ptr<Actor> unit, Ptr<WorldObject> obstacle) {
    constexpr u32 kOpen = 9;  // a kind that units stand in
    return object_detail(cpu, obstacle) != kOpen &&
           (eng_shape_contains_point(FIELD(obstacle, shape), FIELD(unit, position), true) & kInsideOnGround) ==
               kInsideOnGround;
}

Ptr<Point> choose_side(Ptr<ShortVector> from, Ptr<Point> first, bool first_is_free, Ptr<Point> second,
                       bool second_is_free) {
    const auto product = [&](const ShortVector& point) {
        // Added unsigned because three products can exceed 31 bits; the sum then wraps instead of
        // being undefined.
        return s32(u32(from->x * point.x) + u32(from->y * point.y) + u32(from->z * point.z));
    };
    if (!first_is_free) return second_is_free ? second : Ptr<Point>{};
    // With both sides free, the larger product with from wins and a tie goes to the first: from
    // (10, 0, 0), points at x 5 and 8 give 50 and 80, so the second.
    return second_is_free && product(*first) < product(*second) ? second : first;
}

Ptr<RoutePoint> next_around_outline(CpuState& cpu, Ptr<Actor> unit, Ptr<ShortVector> from, Ptr<ShortVector> to,
                                    u32 limit, u32 scale) {
    const Ptr<CrossingResult> way_around = FIELD(unit, way_around);
    // segment_hit holds the result of the last line search, so call this before another search
    // replaces it.
    const Ptr<Path> path = segment_hit->outline->path;
    if (!path) return {};
    // The same outline as before continues the walk; a new one overwrites the unit's way and
    // starts afresh.
    if (way_around->outline == segment_hit->crossing.outline) return path_follow(cpu, path, way_around);
    *way_around = segment_hit->crossing;
    return game_path_around_outline(cpu, path, from, to, way_around, limit, scale);
}

// --- From point to point ---------------------------------------------------------------------------

namespace {

Ptr<RoutePoint> game_path_advance(Ptr<Path> path, Ptr<Ram<u16>> number, Ptr<Ram<u16>> step) {
    const u16 next = u16(*number + *step);
    *number = next < path->count ? next : u16(0);
    return path->points + *number;
}

u16 game_path_next_toward(Ptr<Path> path, u16 from, u16 to) {
    const u32 count = path->count;
    if (from >= count) return 0;
    const u16 next = from + 1u < count ? u16(from + 1) : u16(0), previous = u16((from ? from : count) - 1);
    // An unknown goal means simply forward, and path->direction is not written.
    if (to >= count) return next;
    const auto length = [&](u32 begin, u32 end) {
        u32 sum = 0;
        // Each point holds the length to its follower. From 1 to 3 of four points adds lengths 1
        // and 2; the way back adds 3 and 0.
        for (u32 i = begin; i != end; i = i + 1 < count ? i + 1 : 0) sum += path->points[i].length;
        return sum;
    };
    // Equal lengths go backward.
    const bool is_forward = length(from, to) < length(to, from);
    path->direction = is_forward ? u16(1) : u16(0xFFFF);
    return is_forward ? next : previous;
}

Ptr<RoutePoint> game_path_follow(CpuState& cpu, Ptr<Path> path, Ptr<CrossingResult> way) {
    cpu_enter(cpu);
    const u32 count = path->count;
    const s8 direction = way->direction;
    if (direction == 0) {
        way->point = u8(path_next_toward(cpu, path, way->point, way->exit_point));
        way->direction = s8(path->direction);
    } else if (direction == 1) {
        way->point += 1;
        if (way->point >= count) way->point = 0;
    } else if (direction == -1) {
        way->point -= 1;
        // Stepping back from 0 wraps to 255, which the check turns into the last point.
        if (way->point >= count) way->point = u8(count - 1);
    }
    return path->points + way->point;
}

s32 random_point(s32 current, s32 step, s32 count) {
    // Drawn before the count is tested, so even an empty route uses up a random number.
    const s32 drawn = s32(sdk_rand());
    if (count == 0) return 0;
    if (drawn % count != current) return drawn % count;
    // A draw of the current point moves on by the step instead: of four points, at 3 with step 1,
    // a draw of 7 gives 0.
    const s32 next = s16(current + step);
    return next >= count ? 0 : next < 0 ? count - 1 : next;
}

Ptr<RoutePoint> game_route_advance_by_mode(Ptr<Route> route, Ptr<Ram<s16>> number, Ptr<Ram<s16>> step) {
    enum : u32 { kGoesRound, kTurnsBack, kIsRandom };
    const s32 count = route->count, current = *number, next = s16(current + *step);
    const bool is_on_route = next >= 0 && next < count;
    s32 chosen = next;
    // Of five points, 4 with step 1 leads to 0, and 0 with step -1 to 4.
    if (route->mode == kGoesRound && !is_on_route) chosen = next < 0 ? next + count : next - count;
    if (route->mode == kTurnsBack && !is_on_route) {
        // At point 4 of five with step 1, this chooses 3 and makes the step -1, so the end is not
        // visited twice.
        chosen = current - *step;
        *step = s16(-*step);
    }
    if (route->mode == kIsRandom) chosen = random_point(current, *step, count);
    *number = chosen >= 0 && chosen < count ? s16(chosen) : s16(0);
    return route->points + u32(s32(*number));
}

}  // namespace

static const TranslatedFunctions functions(kGame, {
    {0x800CBCD4, translated<game_path_around_object>},
    {0x800CBF78, translated<game_path_around_outline>},
    {0x800CC174, translated<game_path_advance>},
    {0x800CC1B4, translated<game_path_follow>},
    {0x800CC2C8, translated<game_path_next_toward>},
    {0x800CC438, translated<game_path_point>},
    {0x800CC4D8, translated<game_route_advance_by_mode>},
});
