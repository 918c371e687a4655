#include "battle/level/routes.h"

#include "battle/level/map.h"
#include "battle/level/tables.h"
#include "battle/objects/sectors.h"
#include "levels/game_tables.h"
#include "sdk/constructors.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <optional>

namespace {

void eng_route_statics(CpuState&, bool constructs, u32 priority) {
    if (!constructs || priority != kStaticsPriority) return;
    for (u32 i = 0; i < kMostRoutes; ++i) routes[i].vtable = route_vtable;
}

// The points stay in the level's data. Gives the address behind them.
u32 take_points(Ptr<Path> path, u32 data) {
    const u16 count = *Ptr<Ram<u16>>{data};
    const Ptr<RoutePoint> points{data + 4};
    path->count = count;
    path->points = points;
    return (points + count).address;
}

}  // namespace

// --- Routes ----------------------------------------------------------------------------------------

// Loads the routes, 10 at most.
static void eng_routes_load() {
    const Ptr<Ram<u32>> section{eng_level_block_section(offsetof(LevelBlock, routes))};
    *route_count = level_fitting(section[0], kMostRoutes, "routes");
    Ptr<Ram<u32>> data = section + 1;
    for (u32 i = 0; i < *route_count; ++i) {
        routes[i].mode = data[0];
        data = {take_points(routes + i, (data + 1).address)};
    }
}

Ptr<Route> eng_route_by_number(u8 number) { return number ? routes + (number - 1) : Ptr<Route>{}; }

Ptr<Route> eng_route_nearest(Ptr<ShortVector> position) {
    Ptr<Route> nearest{};
    u32 least = ~0u;
    for (u32 i = 0; i < *route_count; ++i) {
        const RoutePoint& first = routes[i].points[0];
        const s32 x = s16(position->x - first.x), z = s16(position->z - first.z);
        const u32 distance = u32(x * x) + u32(z * z);
        if (distance >= least) continue;
        least = distance;
        nearest = routes + i;
    }
    return nearest;
}

// --- Outlines --------------------------------------------------------------------------------------

static bool is_sound(Ptr<OutlineChunk> chunk, Ptr<OutlineHeader> header) {
    constexpr u32 kSectors = 64;
    if (chunk->outline >= kSectors || header->path >= *path_count) return false;
    for (u32 i = 0; i < chunk->edge_count; ++i) {
        const Ptr<OutlineEdge> edge = FIELD(chunk, edges) + i;
        if (edge->first >= header->vertex_count || edge->second >= header->vertex_count) return false;
    }
    return true;
}

// Reads one outline, moves the cursor on and hands its chunks to their sectors.
static void eng_outline_setup(Ptr<Outline> outline, Ptr<Ram<u32>> cursor, Ptr<Path> path_table, u8 number) {
    const Ptr<OutlineHeader> header{*cursor};
    const u16 vertices = header->vertex_count;
    outline->vertex_count = vertices;
    outline->unread = 0;
    outline->chunk_count = header->chunk_count;
    outline->path = path_table + header->path;
    outline->vertices = {(header + 1).address};
    outline->normals = outline->vertices + vertices;
    u32 data = (outline->normals + vertices).address;
    for (u32 i = 0; i < header->chunk_count; ++i) {
        const Ptr<OutlineChunk> chunk{data + 4};
        data = (FIELD(chunk, edges) + chunk->edge_count).address;
        if (is_sound(chunk, header)) eng_sector_add_outline(sectors + chunk->outline, 9, chunk);
        else log_printf("level: part %u of outline %u is damaged\n", i, number);
        chunk->outline = number;
    }
    *cursor = data;
}

// Loads the outlines, whose data stay where they are and are changed there.
static void eng_outlines_load(CpuState& cpu, Ptr<Ram<u32>> outline_data) {
    cpu_enter(cpu);
    u32 count = outline_data[0];
    *outlines = level_table<Outline>(count, "outlines");
    *outline_count = count;
    const StackLocal<Ram<u32>> cursor(cpu);
    *cursor = (outline_data + 1).address;
    for (u32 i = 0; i < count; ++i) {
        cpu_turn(cpu);
        eng_outline_setup(*outlines + i, cursor, *paths, u8(i));
    }
}

void eng_level_ways_load(CpuState& cpu, Ptr<Ram<u32>> outline_data) {
    cpu_enter(cpu);
    const Ptr<Ram<u32>> section{eng_level_block_section(offsetof(LevelBlock, paths))};
    u32 count = section[0];
    const Ptr<Path> table = level_table<Path>(count, "paths");
    *paths = table;
    *path_count = count;
    u32 data = (section + 1).address;
    for (u32 i = 0; i < count; ++i) {
        cpu_turn(cpu);
        table[i].vtable = path_vtable;
        data = take_points(table + i, data);
    }
    eng_routes_load();
    eng_outlines_load(cpu, outline_data);
}

namespace {

constexpr s32 kWhole = 512;

struct GroundVector {
    s32 x, z;
};
s32 across(const GroundVector& a, const GroundVector& b) { return s32(u32(a.x) * u32(b.z) - u32(a.z) * u32(b.x)); }

// Where a movement crosses an edge: 512ths of the movement, and of the edge. `start` counts from the edge's beginning.
struct Crossing {
    s32 of_movement, of_edge;
};
std::optional<Crossing> crossing_of(const GroundVector& start, const GroundVector& movement, const GroundVector& edge) {
    s32 whole = across(movement, edge), part = across(edge, start);
    if (whole < 0) whole = s32(0 - u32(whole)), part = s32(0 - u32(part));
    if (part <= 0 || part > whole) return {};
    const s32 of_movement = std::min(whole > 4096 ? part / (whole >> 9) : (part << 9) / whole, kWhole);
    const s32 of_edge = std::abs(edge.z) < std::abs(edge.x) ? (movement.x * of_movement + start.x * kWhole) / edge.x
                                                            : (movement.z * of_movement + start.z * kWhole) / edge.z;
    if (of_edge < 0 || of_edge > kWhole) return {};
    return Crossing{of_movement, of_edge};
}

}  // namespace

// The nearest crossing is one from outside, against the normal; the farthest may be any.
s32 eng_outline_crossing(Ptr<OutlineChunk> chunk, Ptr<ShortVector> start, Ptr<ShortVector> movement,
                         Ptr<ShortVector> out, Ptr<CrossingResult> result, bool finds_farthest) {
    s32 found = std::numeric_limits<s32>::max();
    const Ptr<Outline> outline = *outlines + chunk->outline;
    result->outline = outline;
    const GroundVector way{movement->x, movement->z};
    for (u32 i = 0; i < chunk->edge_count; ++i) {
        const Ptr<OutlineEdge> edge = FIELD(chunk, edges) + i;
        const Point &from = outline->vertices[edge->first], &to = outline->vertices[edge->second];
        const GroundVector along{s16(to.x - from.x), s16(to.z - from.z)};
        const auto crossing = crossing_of({s16(start->x - from.x), s16(start->z - from.z)}, way, along);
        if (!crossing) continue;
        const auto [of_movement, of_edge] = *crossing;
        if (of_movement < result->near_fraction) {
            const Point& normal = outline->normals[edge->first];
            if (s32(u32(way.x * normal.x) + u32(way.z * normal.z)) >= 0) continue;
            out->x = s16(from.x + (along.x * of_edge >> 9));
            out->z = s16(from.z + (along.z * of_edge >> 9));
            result->near_fraction = u16(of_movement);
            result->near_place = u16(of_edge);
            result->near_edge = edge;
            found = of_movement;
        } else if (finds_farthest && result->far_fraction < of_movement) {
            result->far_fraction = u16(of_movement);
            result->far_place = u16(of_edge);
            result->far_edge = edge;
            found = 0;
        }
    }
    return found;
}

static const TranslatedFunctions functions(kEng, {
    {0x8007F848, translated<eng_level_ways_load>},
    {0x8007F93C, translated<eng_routes_load>},
    {0x8007F9CC, translated<eng_outlines_load>},
    {0x8007FAC0, translated<eng_route_by_number>},
    {0x8007FAF4, translated<eng_route_nearest>},
    {0x8007FBAC, translated<eng_route_statics>},
    {0x8007FBEC, construct_statics<eng_route_statics>},
    {0x8007FC10, translated<eng_outline_setup>},
    {0x80080138, translated<eng_outline_crossing>},
});
