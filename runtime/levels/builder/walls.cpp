/*
 * Builds the walls that keep units on the ground they can reach, and the paths that run along
 * them. A flood from the bases marks the reached half-cells, their border is traced into outlines,
 * and corners alone are kept. Each outline is scaled to world units, cut into pieces, and shifted
 * once towards the rock for the wall and once into the open for the path. Walls and paths are
 * written in the same order, so that the same number means the same piece in both.
 */
#include "levels/builder/walls.h"

#include "levels/builder/arithmetic.h"
#include "levels/builder/fields.h"

#include <algorithm>
#include <map>

// Floods from the bases over half-cells without the no-go bit, in four directions only, so two
// that touch by a corner are not joined. Water is passed. A base on no-go ground starts nothing,
// while one off the map is an error.
ZoneMap builder_reach_map(const ZoneMap& zones, const std::vector<HalfCell>& bases) {
    ZoneMap reached;
    std::vector<HalfCell> open;
    const auto reach = [&](HalfCell place) {
        if (!zones.has(place.row, place.column) || zones.at(place.row, place.column) & kNoGo) return;
        // Marks the half-cell and asks whether it was new in one step, so each is pushed once at
        // most and the flood ends.
        if (std::exchange(reached.at(place.row, place.column), 1) == 0) open.push_back(place);
    };
    for (const HalfCell base : bases) {
        if (!zones.has(base.row, base.column)) throw Fail("a base is off the map");
        reach(base);
    }
    while (!open.empty()) {
        const auto [row, column] = open.back();
        open.pop_back();
        reach({row + 1, column}), reach({row - 1, column}), reach({row, column + 1}), reach({row, column - 1});
    }
    return reached;
}

// --- Outlines -----------------------------------------------------------------------------------------

namespace {

using Edges = std::map<GridPoint, std::vector<GridPoint>>;  // from each point to the next ones

GridPoint operator-(GridPoint a, GridPoint b) { return {a.x - b.x, a.z - b.z}; }
// Zero for steps along one line. With x to the east and z to the north, a step north and then one
// east give 1 * 1 - 0 = 1, a step north and then one west give -1.
s32 cross(GridPoint a, GridPoint b) { return a.z * b.x - a.x * b.z; }

// Around the half-cells that nobody reaches, wherever one beside them is reached.
Edges outline_edges(const ZoneMap& reached) {
    Edges edges;
    // Off the map counts as not reached, and only half-cells on the map get edges. Where reached
    // ground touches the rim there is no edge, and the outline stays open.
    const auto is_reached = [&](s32 z, s32 x) { return reached.has(z, x) && reached.at(z, x); };
    for (s32 z = 0; z < kHalfCells; ++z)
        for (s32 x = 0; x < kHalfCells; ++x) {
            if (reached.at(z, x)) continue;
            const GridPoint corner{x, z}, right{x + 1, z}, above{x, z + 1}, opposite{x + 1, z + 1};
            // Each edge runs so that the reached side lies to its right. builder_edge_normals
            // relies on this direction, so the two must change together.
            if (is_reached(z, x + 1)) edges[right].push_back(opposite);
            if (is_reached(z, x - 1)) edges[above].push_back(corner);
            if (is_reached(z + 1, x)) edges[opposite].push_back(above);
            if (is_reached(z - 1, x)) edges[corner].push_back(right);
        }
    return edges;
}

// Follows the edges and uses them up. Where several go on, the sharpest turn to the left comes first.
Outline trace_path(Edges& edges, GridPoint start) {
    Outline path{start};
    for (;;) {
        const GridPoint here = path.back();
        const auto found = edges.find(here);
        // No way on: an open outline has come to its end.
        if (found == edges.end()) return path;
        std::vector<GridPoint>& next = found->second;
        if (next.size() > 1 && path.size() > 1) {
            // Where two unreached blocks touch by a corner, two ways lead on. Coming north, the
            // way east scores -1 and the way west 1, and the lowest goes first, so the line passes
            // from one block to the other. The first point has no step before it and takes the
            // ways as stored.
            const GridPoint step = here - path[path.size() - 2];
            std::stable_sort(next.begin(), next.end(),
                             [&](GridPoint a, GridPoint b) { return cross(a - here, step) < cross(b - here, step); });
        }
        path.push_back(next.front());
        next.erase(next.begin());
        // Used-up points leave the map, since the caller goes on until none are left.
        if (next.empty()) edges.erase(found);
        // A closed outline holds its start twice, first and last; is_closed goes by that.
        if (path.back() == start) return path;
    }
}

bool is_closed(const Outline& outline) { return outline.front() == outline.back(); }

Outline without_straight_points(const Outline& path) {
    Outline outline{path.front()};
    // The traced steps are all one half-cell long, so two equal steps in a row mean no corner
    // between them.
    for (std::size_t i = 1; i + 1 < path.size(); ++i)
        if (path[i] - path[i - 1] != path[i + 1] - path[i]) outline.push_back(path[i]);
    outline.push_back(path.back());

    const std::size_t size = outline.size();
    if (is_closed(outline) && size >= 3 &&
        cross(outline[0] - outline[size - 2], outline[1] - outline[0]) == 0) {  // it began in the middle of a side
        // Both copies of the false corner go, and the next corner closes the ring. The points
        // (1,0) (2,0) (2,1) (0,1) (0,0) (1,0) become (2,0) (2,1) (0,1) (0,0) (2,0).
        outline.pop_back();
        outline.erase(outline.begin());
        outline.push_back(outline.front());
    }
    return outline;
}

}  // namespace

std::vector<Outline> builder_trace_outlines(const ZoneMap& reached) {
    Edges edges = outline_edges(reached);
    // Open outlines must be traced from a point that no edge leads to. Begun anywhere else, they
    // would fall into two pieces.
    std::vector<GridPoint> ends, starts;
    for (const auto& [from, next] : edges) ends.insert(ends.end(), next.begin(), next.end());
    std::sort(ends.begin(), ends.end());
    for (const auto& [from, next] : edges)
        if (!std::binary_search(ends.begin(), ends.end(), from)) starts.push_back(from);

    std::vector<Outline> outlines;
    // Open outlines go first; what is left afterwards is taken as rings, which may begin at any of
    // their points.
    for (const GridPoint start : starts)
        while (edges.contains(start)) outlines.push_back(without_straight_points(trace_path(edges, start)));
    while (!edges.empty()) outlines.push_back(without_straight_points(trace_path(edges, edges.begin()->first)));
    return outlines;
}

// One normal for each edge, so one fewer than the points, pointing to the right of the way: an
// edge north, (0, 1024), gives (1, 0). For traced outlines that is the reached side.
std::vector<GridPoint> builder_edge_normals(const Outline& points) {
    std::vector<GridPoint> normals;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto [dx, dz] = points[i] - points[i - 1];
        if (dx == 0 && dz == 0) throw Fail("a zero-length wall edge");
        if (dx != 0 && dz != 0) throw Fail("a wall edge off the grid");
        // One of the two is zero here, so the sum's size is the edge's length.
        const s32 length = std::abs(dx + dz);
        normals.push_back({dz / length, -dx / length});
    }
    return normals;
}

// Moves every point along the normals of the two edges that meet there, so that edges stay
// parallel at the given distance. A negative distance goes the other way. The points of a closed
// outline may come with or without the repeated start.
Outline builder_offset_polyline(const Outline& points, const std::vector<GridPoint>& normals, bool closed,
                                s32 distance) {
    const s32 last = s32(normals.size()) - 1;
    Outline moved;
    for (s32 i = 0; i < s32(points.size()); ++i) {
        // At the ends of an open outline the only edge counts twice; a closed one takes the edge
        // from the other end.
        const GridPoint before = normals[i > 0 ? i - 1 : closed ? last : 0];
        const GridPoint after = normals[i <= last ? i : closed ? 0 : last];
        // One more than the normals' dot product: 2 on a straight line or at an end, 1 at a right
        // angle, 0 where the way turns back. At a distance of 384, a corner between (1, 0) and (0,
        // 1) gets the factor 768 and moves by 384 on both axes. For 0 the normals cancel out, and
        // the other factor only avoids the division.
        const s32 spread = before.x * after.x + before.z * after.z + 1;
        const s32 factor = spread > 0 ? 2 * distance / spread : distance;
        moved.push_back(
            {points[i].x + (before.x + after.x) * factor / 2, points[i].z + (before.z + after.z) * factor / 2});
    }
    return moved;
}

// Between the heights of its cell's corners, in thousandths of a unit.
s32 builder_wall_height(const Heights& heights, GridPoint place) {
    // Tested first, so that adding the ground's edge below cannot overflow.
    if (std::abs(place.x) > 1'000'000 || std::abs(place.z) > 1'000'000) throw Fail("a wall point is off the map");
    // kMost stays 512 thousandths short of the far edge, so the last column and row are 63 and
    // their neighbours at 64 still exist.
    constexpr s64 kCell = 1000 * kCellSize, kMost = 2 * 1000 * kGroundEdge - 512;
    const auto from_edge = [&](s32 position) { return std::clamp<s64>(1000 * s64(position + kGroundEdge), 0, kMost); };
    const s64 x = from_edge(place.x), z = from_edge(place.z);
    const s64 column = x / kCell, east = x % kCell, row = z / kCell, north = z % kCell;
    const auto side = [&](s64 i) { return east * heights.at(i, column + 1) + (kCell - east) * heights.at(i, column); };
    // Weighted along x on the cell's southern and northern sides, then between those along z. The
    // weights add up to kCell * kCell, which the last division takes out together with the height
    // step. Midway between 640 in the west and 1280 in the east lies 960, and the result is 15.
    const s64 sum = north * side(row + 1) + (kCell - north) * side(row);
    return s32(builder_div_round(sum, kHeightStep * kCell * kCell));
}

// --- Walls --------------------------------------------------------------------------------------------

namespace {

constexpr s32 kWallOffset = -64, kPathOffset = 384;  // from the outline, into the ground that is reached
// Eight tiles of 4096 units span the whole ground, 32768.
constexpr s32 kTiles = 8, kTileSize = 4096, kTileMargin = 256;
constexpr s64 kPathEnd = 46340;  // longer than any wall

// Written as it lies in memory. The points are bytes, which is why wall_pieces limits their
// number; path_points holds the first in its low byte and the second in its high one.
struct CloseEdge {  // of a wall, to a tile of the map
    u8 from, to;
    u16 path_points;  // the same two on its path
};
struct WallPoint {
    s16 x, y, z;
    u16 unused = 0;
};
struct PathPoint {
    s16 x, z, a, b;  // a and b: where the path turns to; on an open one, the half-cell
    u16 length;      // to the next point
    u16 unused = 0;
};

// Long outlines become several walls, since their points are counted in bytes. Neighbours share a point.
std::vector<Outline> wall_pieces(const Outline& outline) {
    constexpr std::size_t kMostPoints = 200;
    std::vector<Outline> pieces;
    // Steps by one less than a piece holds, so the last point is repeated as the next one's first.
    // An outline of 450 points gives pieces from 0, 199 and 398, with 200, 200 and 52 points.
    for (std::size_t at = 0; at + 1 < outline.size(); at += kMostPoints - 1)
        pieces.emplace_back(outline.begin() + at, outline.begin() + std::min(at + kMostPoints, outline.size()));
    return pieces;
}

Outline to_world(Outline outline) {
    // Grid points count half-cells from the south-west corner, while the world has its origin in
    // the middle.
    for (GridPoint& point : outline)
        point = {(point.x - kHalfCells / 2) * kHalfCellSize, (point.z - kHalfCells / 2) * kHalfCellSize};
    return outline;
}

void put_path(std::vector<u8>& out, const Outline& path, const std::vector<GridPoint>& normals, bool closed) {
    const std::size_t size = path.size();
    builder_put(out, builder_field<u16>(size));
    builder_put(out, u16(0));
    for (std::size_t i = 0; i < size; ++i) {
        const GridPoint here = path[i], way = path[(i + 1) % size] - here;
        // The last point of an open path leads nowhere and gets kPathEnd; on a closed one it leads
        // back to the first.
        const s64 length = !closed && i + 1 == size ? kPathEnd : builder_hypot(way.x, way.z);
        // Rounded down, not towards zero, so places west or south of the origin get the right
        // half-cell: -300 gives -2.
        GridPoint extra{s32(builder_floor_div(here.x, kHalfCellSize)), s32(builder_floor_div(here.z, kHalfCellSize))};
        if (closed) {
            // Half of each neighbouring normal, with 4096 as one: a corner between (1, 0) and (0,
            // 1) gives (2048, 2048). Needs as many normals as points, which holds for a closed
            // path without its repeated start.
            const GridPoint before = normals[(i ? i : normals.size()) - 1], after = normals[i];
            extra = {(before.x + after.x) * 2048, (before.z + after.z) * 2048};
        }
        builder_put(out, PathPoint{builder_field<s16>(here.x), builder_field<s16>(here.z), builder_field<s16>(extra.x),
                                   builder_field<s16>(extra.z), builder_field<u16>(length)});
    }
}

// The edges of a wall close to each tile of the map, by the tile's number.
std::map<u8, std::vector<CloseEdge>> tile_edges(const Outline& wall, std::size_t path_size) {
    std::map<u8, std::vector<CloseEdge>> tiles;
    const auto is_close = [](s32 a, s32 b, s32 tile) {
        // The margin widens the tile on both sides, so an edge near a border is listed for both
        // tiles. Tile 0 takes edges from -16640 up to -12032.
        const s32 begin = tile * kTileSize - kGroundEdge;
        return std::max(a, b) >= begin - kTileMargin && std::min(a, b) < begin + kTileSize + kTileMargin;
    };
    // A closed wall repeats its first point but its path does not, so path points wrap: with 5
    // wall points and 4 path points, the edge from 3 to 4 goes with path points 3 and 0.
    for (std::size_t i = 0; i + 1 < wall.size(); ++i)
        for (s32 row = 0; row < kTiles; ++row)
            for (s32 column = 0; column < kTiles; ++column)
                if (is_close(wall[i].x, wall[i + 1].x, column) && is_close(wall[i].z, wall[i + 1].z, row))
                    tiles[u8(kTiles * row + column)].push_back({builder_field<u8>(i), builder_field<u8>(i + 1),
                                                                u16(i % path_size | (i + 1) % path_size << 8)});
    return tiles;
}

void put_wall(std::vector<u8>& out, u8 number, const Outline& wall, const std::vector<GridPoint>& normals,
              std::size_t path_size, const Heights& heights) {
    // Made before anything is written, because the number of tiles stands ahead of the points.
    const auto tiles = tile_edges(wall, path_size);
    builder_put(out, builder_field<u16>(wall.size()));
    builder_put(out, builder_field<u8>(tiles.size()));
    builder_put(out, number);
    for (const GridPoint point : wall)
        builder_put(out, WallPoint{builder_field<s16>(point.x), builder_field<s16>(builder_wall_height(heights, point)),
                                   builder_field<s16>(point.z)});
    // Normals use the points' record, with 4096 for one and no height; there is one fewer than
    // there are points.
    for (const GridPoint normal : normals) builder_put(out, WallPoint{s16(normal.x * 4096), 0, s16(normal.z * 4096)});
    builder_put(out, u64(0));
    // The map is sorted, so tiles follow by rising number, and those without a close edge are left
    // out.
    for (const auto& [tile, edges] : tiles) {
        builder_put(out, u32(0));
        builder_put(out, tile);
        builder_put(out, number);
        builder_put(out, builder_field<u16>(edges.size()));
        builder_put_all(out, edges);
    }
}

}  // namespace

LevelWalls builder_make_walls(const ZoneMap& zones, const std::vector<HalfCell>& bases, const Heights& heights) {
    LevelWalls result;
    result.reached = builder_reach_map(zones, bases);
    std::vector<u8> walls, paths;
    u32 count = 0;
    for (const Outline& outline : builder_trace_outlines(result.reached)) {
        const std::vector<Outline> pieces = wall_pieces(to_world(outline));
        // A ring cut into several pieces is no ring any more, and its pieces are written as open
        // walls.
        const bool closed = is_closed(outline) && pieces.size() == 1;
        for (const Outline& piece : pieces) {
            const std::vector<GridPoint> normals = builder_edge_normals(piece);
            const Outline wall = builder_offset_polyline(piece, normals, closed, kWallOffset);
            // Drops the repeated start of a closed path, as closed counts as 1 here; the wall
            // keeps it.
            Outline path(piece.begin(), piece.end() - closed);
            path = builder_offset_polyline(path, normals, closed, kPathOffset);
            // Gets the path's size as well, to wrap the path points of its edges.
            put_wall(walls, builder_field<u8>(count++), wall, normals, path.size(), heights);
            put_path(paths, path, normals, closed);
        }
    }
    // The count comes first in both blocks but is known only now, hence the separate buffers.
    builder_put(result.cl2, count);
    builder_put_all(result.cl2, walls);
    builder_put(result.paths, count);
    builder_put_all(result.paths, paths);
    return result;
}
