/*
 * Draws the ground as 64 sectors of 8 x 8 cells and marks in drawn_view->open_tiles which of the
 * picture's 4 x 4 tiles look past the map. For each visible sector the GTE projects rows of nine
 * corners, and two neighbouring rows at a time become textured packets filed by depth. Sectors at
 * the map's edge add a wall if the eye is beyond that edge, or else mark tiles above it. All
 * projection relies on the transform that eng_ground_draw loads once before its loop. The last
 * part offers single steps to game code that keeps its values in registers or its own records.
 */
#include "battle/ground/drawing.h"

#include "battle/drawing/polygons.h"
#include "battle/models/matrices.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "sys/match_settings.h"

#include <algorithm>
#include <array>

namespace {

constexpr u32 kSectorCells = 8;  // in a row
constexpr s32 kSectorSize = s32(kSectorCells) * kCellWidth;

// --- Cells -------------------------------------------------------------------------------------------

struct Corner {
    u32 depth, vertex, colour;
    u32 sides;  // of the screen that it lies beyond
};
using Row = std::array<Corner, kSectorCells + 1>;  // along x

// The GTE takes three corners at a time, so the length of a Row, nine, has to stay a multiple of
// 3.
void project_row(Row& row, s32 x, s32 z, Ptr<GroundVertex> vertices) {
    for (u32 first = 0; first < row.size(); first += 3) {
        for (u32 i = 0; i < 3; ++i) gte_load_vertex(i, x + s32(first + i) * kCellWidth, vertices[first + i].height, z);
        gte_execute(kGteProjectThree);
        for (u32 i = 0; i < 3; ++i) {
            const u32 vertex = gte_read_data(kGteScreen0 + i);
            row[first + i] = {gte_read_data(kGteDepth1 + i), vertex, vertices[first + i].colour, sides_beyond(vertex)};
        }
    }
}

struct Texel {
    const Corner& corner;
    u32 uv;
};

void draw_triangle(const GroundCell& cell, const Texel& a, const Texel& b, const Texel& c) {
    const u32 depth = std::max({a.corner.depth, b.corner.depth, c.corner.depth});
    // The command is added into the top byte of the first colour, which must therefore be clear,
    // as eng_ground_light leaves it. Palette and page ride in the upper halves of the first two
    // texel words.
    scene_draw(depth, {a.corner.colour + (kDrawTriangle | kDrawShaded | kDrawTextured), a.corner.vertex,
                       a.uv | u32(cell.clut) << 16,                                    //
                       b.corner.colour, b.corner.vertex, b.uv | u32(cell.page) << 16,  //
                       c.corner.colour, c.corner.vertex, c.uv});
}

// The GPU splits it from b to c.
void draw_quad(const GroundCell& cell, const Texel& a, const Texel& b, const Texel& c, const Texel& d) {
    const u32 depth = std::max({a.corner.depth, b.corner.depth, c.corner.depth, d.corner.depth});
    scene_draw(depth, {a.corner.colour + (kDrawQuad | kDrawShaded | kDrawTextured), a.corner.vertex,
                       a.uv | u32(cell.clut) << 16,                                    //
                       b.corner.colour, b.corner.vertex, b.uv | u32(cell.page) << 16,  //
                       c.corner.colour, c.corner.vertex, c.uv,                         //
                       d.corner.colour, d.corner.vertex, d.uv});
}

void draw_cells(const Row& near_row, const Row& far_row, Ptr<GroundCell> cells) {
    for (u32 i = 0; i < kSectorCells; ++i) {
        const Corner &corner_a = near_row[i], &corner_b = near_row[i + 1];
        const Corner &corner_c = far_row[i], &corner_d = far_row[i + 1];
        // Skipped only if all four corners lie beyond the same side. With one off to the left and
        // another off to the right no bit is shared, and the cell may still cross the screen.
        if (corner_a.sides & corner_b.sides & corner_c.sides & corner_d.sides) continue;

        const GroundCell& cell = cells[i];
        const Texel a{corner_a, cell.uv_a}, b{corner_b, cell.uv_b}, c{corner_c, cell.uv_c}, d{corner_d, cell.uv_d};
        const bool splits_bc = cell.flags & kCellSplitsBc;
        // The order of the corners selects the diagonal, which runs between the second and third:
        // a, c, b, d splits along BC, and c, d, a, b along AD. It shows on flat cells too, because
        // colours blend within each triangle.
        if (!(cell.flags & kCellIsBent)) {
            if (splits_bc) draw_quad(cell, a, c, b, d);
            else draw_quad(cell, c, d, a, b);
        } else if (splits_bc) {
            draw_triangle(cell, c, b, d);
            draw_triangle(cell, c, b, a);
        } else {
            draw_triangle(cell, a, d, c);
            draw_triangle(cell, a, d, b);
        }
    }
}

void eng_ground_draw_sector(s16 x, s16 z, Ptr<GroundCell> cells, Ptr<GroundVertex> vertices) {
    // The two rows take turns: the far row of one step, rows[1] at i = 0, is the near row of the
    // next, so each is projected only once. Near means the smaller z, wherever the camera stands.
    Row rows[2];
    project_row(rows[0], x, z, vertices);
    for (u32 i = 0; i < kSectorCells; ++i) {
        const Row& near_row = rows[i & 1];
        Row& far_row = rows[~i & 1];
        project_row(far_row, x, z + s32(i + 1) * kCellWidth, vertices + (i + 1) * kCornersAcross);
        draw_cells(near_row, far_row, cells + i * kCellsAcross);
    }
}

// --- Walls at the map's edge -------------------------------------------------------------------------

// Eight cells of the map's edge
struct Edge {
    Ptr<GroundVertex> first;
    u32 vertex_step;
    s32 x, z, step_x, step_z;

    bool starts_in_corner() const { return is_corner(x, z); }
    bool ends_in_corner() const { return is_corner(x + s32(kSectorCells) * step_x, z + s32(kSectorCells) * step_z); }

private:
    static bool is_corner(s32 x, s32 z) {
        return (x == map_bounds->min_x || x == map_bounds->max_x) && (z == map_bounds->min_z || z == map_bounds->max_z);
    }
};

struct WallPoint {
    u32 vertex, depth, texel_row;

    s32 x() const { return s16(vertex); }
    s32 y() const { return s16(vertex >> 16); }
};
using WallPoints = std::array<WallPoint, kSectorCells + 1>;

constexpr s32 kWallFoot = 512;
constexpr u32 texel_row(s32 height) {
    // One texel row covers 64 units of height: 0 gives row 51 and the foot at 512 gives 59. A top
    // at -3328 gives -1, whose bit 8 is set, so it falls back to row 0.
    const u32 row = u32((height >> 6) + 51);
    return row & 0x100 ? 0 : row;
}

template <class Height>
void project_wall_points(WallPoints& points, const Edge& edge, u32 first, Height height) {
    for (u32 i = 0; i < 3; ++i) {
        const s32 k = s32(first + i);
        gte_load_vertex(i, edge.x + k * edge.step_x, height(first + i), edge.z + k * edge.step_z);
    }
    gte_execute(kGteProjectThree);
    for (u32 i = 0; i < 3; ++i)
        points[first + i] = {gte_read_data(kGteScreen0 + i), gte_read_data(kGteDepth1 + i),
                             texel_row(height(first + i))};
}

// Each value is the leftmost tile of its row; open_tiles shifts it left by one bit for each
// further column.
enum TileRows : u16 { kFirstRow = 0x1, kSecondRow = 0x10, kThirdRow = 0x100, kFourthRow = 0x1000 };

// One sees past the map in these rows of the picture's tiles, from one point to the other.
void open_tiles(u32 rows, const WallPoint& a, const WallPoint& b) {
    const s32 left = std::min(a.x(), b.x()), right = std::max(a.x(), b.x());
    // The step is at least 1, as a view 4 pixels wide would give 3 / 4 = 0 and the loop would
    // never move on.
    const s32 width = drawn_view->width - 1, step = std::max(width / 4, 1);
    // Where the width is no multiple of 4, a fifth column runs over into the next row.
    for (s32 start = 0; start < width; start += step, rows = rows << 1 & 0xFFFE)
        if (right >= start && start + step >= left) drawn_view->open_tiles |= rows;
}

void open_tiles_above(const WallPoint& a, const WallPoint& b) {
    const s32 height = drawn_view->height, quarter = height >> 2, half = height >> 1;
    // The lower end of the line decides, so tiles that are only partly open count too. In a view
    // 240 high, an edge at 130 passes 60 and 120 but not 180, which opens the first three rows.
    const s32 edge = std::max(a.y(), b.y());
    if (edge <= 0) return;
    u32 rows = kFirstRow;
    if (edge >= quarter) rows |= kSecondRow;
    if (edge >= half) rows |= kThirdRow;
    if (edge >= half + quarter) rows |= kFourthRow;
    open_tiles(rows, a, b);
}

void open_tiles_below(s32 edge, const WallPoint& a, const WallPoint& b) {
    const s32 height = drawn_view->height, quarter = height >> 2, half = height >> 1;
    // The reverse of open_tiles_above: an edge at 100 in a view 240 high opens rows two to four,
    // and one at or past the bottom opens none.
    if (edge >= height) return;
    u32 rows = kFourthRow;
    if (edge < half + quarter) rows |= kThirdRow;
    if (edge < half) rows |= kSecondRow;
    if (edge < quarter) rows |= kFirstRow;
    open_tiles(rows, a, b);
}

void draw_wall(const WallPoints& top, const WallPoints& foot, u32 colour) {
    constexpr u32 kTexelsInCell = 16;
    const TextureRef& texture = *wall_texture;
    if (!texture.clut) return;
    for (u32 i = 0; i < kSectorCells; ++i) {
        const auto uv = [&](u32 column, const WallPoint& point) {
            const u32 first = texture.v << 8 | texture.u;
            // The texture repeats every four cells: cell 5 runs from texel 16 to 31, its right
            // side using column 15 to stay within its own strip. The mask keeps the sum out of the
            // upper half, which holds palette or page.
            return (first + i % 4 * kTexelsInCell + column + (point.texel_row << 8)) & 0xFFFF;
        };
        const WallPoint &a = top[i], &b = top[i + 1], &c = foot[i], &d = foot[i + 1];
        scene_draw(std::max({a.depth, b.depth, c.depth, d.depth}),
                   {(colour & 0xFFFFFF) | kDrawQuad | kDrawTextured, a.vertex, uv(0, a) | u32(texture.clut) << 16,
                    b.vertex, uv(kTexelsInCell - 1, b) | u32(texture.page) << 16, c.vertex, uv(0, c), d.vertex,
                    uv(kTexelsInCell - 1, d)});
    }
}

void draw_edge(const Edge& edge, u32 colour, bool is_seen_from_outside) {
    if (match_settings->is_tutorial) return;
    WallPoints top, foot;
    for (u32 first = 0; first < top.size(); first += 3) {
        project_wall_points(top, edge, first, [&](u32 i) { return s32(edge.first[i * edge.vertex_step].height); });
        project_wall_points(foot, edge, first, [](u32) { return kWallFoot; });
    }
    for (u32 i = 0; i < kSectorCells; ++i) {
        // From inside, one looks past the map above the line of the ground's edge; from outside,
        // the wall covers everything down to its foot and the view opens below that.
        if (!is_seen_from_outside) {
            open_tiles_above(top[i], top[i + 1]);
            continue;
        }
        s32 lowest = std::min(foot[i].y(), foot[i + 1].y());
        // At a corner of the map the view is also open beside the wall, so the marking starts at
        // the highest of the four points instead of at the foot.
        if ((i == 0 && edge.starts_in_corner()) || (i == kSectorCells - 1 && edge.ends_in_corner()))
            lowest = std::min({lowest, top[i].y(), top[i + 1].y()});
        open_tiles_below(lowest, foot[i], foot[i + 1]);
    }
    if (is_seen_from_outside) draw_wall(top, foot, colour);
}

void eng_ground_draw_edge(Ptr<GroundVertex> first, u32 vertex_step, s32 x, s32 z, s32 step_x, s32 step_z, u32 colour,
                          bool is_seen_from_outside) {
    draw_edge({first, vertex_step, x, z, step_x, step_z}, colour, is_seen_from_outside);
}

struct WallColours {
    u32 low_x, low_z, high_x, high_z;  // by the side that they face
};
WallColours light_walls() {
    gte_write_data(kGteColour, 0x808080);
    gte_load_matrix(kGteLight, {lights.address});
    gte_load_vertex(0, -4096, 0, 0);
    gte_load_vertex(1, 0, 0, -4096);
    gte_load_vertex(2, 4096, 0, 0);
    gte_execute(kGteLightThreeColouredNormals);
    // These have to be read before the fourth normal is lit, because each new result pushes the
    // GTE's three colours along and arrives in kGteColour2.
    WallColours colours{gte_read_data(kGteColour0), gte_read_data(kGteColour1), gte_read_data(kGteColour2), 0};
    gte_load_vertex(0, 0, 0, 4096);
    gte_execute(kGteLightColouredNormal);
    colours.high_z = gte_read_data(kGteColour2);
    return colours;
}

void draw_walls(s32 x, s32 z, Ptr<GroundVertex> vertices, const WallColours& colours, const ShortVector& eye) {
    const MapBounds& map = *map_bounds;
    const Edge along_z{vertices, kCornersAcross, x, z, 0, kCellWidth}, along_x{vertices, 1, x, z, kCellWidth, 0};
    if (x == map.min_x) draw_edge(along_z, colours.low_x, eye.x < x);
    // The far edge belongs to the last sector, which starts 4096 before the limit: x 0x3000 where
    // max_x is 0x4000. Its ninth column of corners forms the edge.
    if (x == map.max_x - kSectorSize) {
        Edge edge = along_z;
        edge.first = vertices + kSectorCells;
        edge.x = map.max_x;
        draw_edge(edge, colours.high_x, eye.x > map.max_x);
    }
    if (z == map.min_z) draw_edge(along_x, colours.low_z, eye.z < z);
    if (z == map.max_z - kSectorSize) {
        Edge edge = along_x;
        edge.first = vertices + kSectorCells * kCornersAcross;
        edge.z = map.max_z;
        draw_edge(edge, colours.high_z, eye.z > map.max_z);
    }
}

}  // namespace

void eng_ground_draw(CpuState& cpu, Ptr<ScreenView>, Ptr<Camera> camera) {
    cpu_enter(cpu);
    const WallColours colours = light_walls();
    gte_load_transform(FIELD(drawn_view, camera));
    for (u32 sector = 0; sector < 64; ++sector) {
        // Sector 40 is bit 8 of the second word; it begins at row 40, column 0, which is x -16384
        // and z 4096.
        if (!(drawn_view->visible_sectors[sector / 32] >> sector % 32 & 1)) continue;
        cpu_turn(cpu);
        const u32 row = sector / 8 * kSectorCells, column = sector % 8 * kSectorCells;
        const s32 x = -kMapEdge + s32(column) * kCellWidth, z = -kMapEdge + s32(row) * kCellWidth;
        const Ptr<GroundVertex> vertices = *ground_vertices + row * kCornersAcross + column;
        eng_ground_draw_sector(s16(x), s16(z), *ground_cells + row * kCellsAcross + column, vertices);
        draw_walls(x, z, vertices, colours, camera->position);
    }
}

// --- By address --------------------------------------------------------------------------------------

namespace {

// A Corner as game code has it
struct ProjectedVertex {
    Ram<u32> depth, vertex, colour, sides;
};

Row read_row(Ptr<ProjectedVertex> from) {
    Row row;
    for (Corner& corner : row) {
        // draw_cells takes any bit that four corners share for a common side, so the other bits of
        // the record's word have to go.
        corner = {from->depth, from->vertex, from->colour, from->sides & 0xC000C000};
        from = from + 1;
    }
    return row;
}

void eng_ground_project_corners(Ptr<ProjectedVertex> to, s16 x, s16 z, Ptr<GroundVertex> vertices) {
    Row row;
    project_row(row, x, z, vertices);
    for (const Corner& corner : row) {
        to->depth = corner.depth;
        to->vertex = corner.vertex;
        to->colour = corner.colour;
        to->sides = corner.sides;
        to = to + 1;
    }
}

// The next two take the place for their packets from a3, and add to a count below the stack.
template <class Draw>
void draw_from_registers(CpuState& cpu, Draw draw) {
    FrameRecord& frame = current_frame();
    const u32 next_packet = frame.next_packet, packets = frame.packets;
    // The frame record is borrowed for the draw and gets its old values back at the end. Counting
    // from 0 makes frame.packets hold just what this draw adds.
    frame.next_packet = cpu.a(3);
    frame.packets = 0;
    draw();
    const Ptr<Ram<u32>> count{cpu.sp() - 4};
    // v0 receives the new total and a3 the next free place, so one call can carry on where the
    // last ended. Both have to be taken before the record is restored.
    cpu.v0() = *count += frame.packets;
    cpu.a(3) = frame.next_packet;
    frame.next_packet = next_packet;
    frame.packets = packets;
}

void eng_ground_draw_cells(CpuState& cpu) {
    draw_from_registers(cpu, [&] { draw_cells(read_row({cpu.a(1)}), read_row({cpu.a(0)}), {cpu.a(2)}); });
    // Corner records and cells are 16 bytes each, so all three registers move on by eight of them,
    // to the start of the next eight cells.
    for (u32 i = 0; i < 3; ++i) cpu.a(i) += kSectorCells * 16;
}

void eng_ground_draw_polygon(CpuState& cpu) {
    enum Register { kSlot = 3, kColour0 = 14, kColour1, kUv = 16, kVertex = 20, kColour2 = 24, kColour3 };
    const auto& r = cpu.r;
    draw_from_registers(cpu, [&] {
        // The sign bit of the fourth colour marks a triangle, which has no fourth corner. Command,
        // palette and page have to be in the registers already, as nothing is added here.
        const bool is_triangle = s32(r[kColour3]) < 0;
        if (is_triangle)
            ordering_draw(r[kSlot], {r[kColour0], r[kVertex], r[kUv], r[kColour1], r[kVertex + 1], r[kUv + 1],
                                     r[kColour2], r[kVertex + 2], r[kUv + 2]});
        else
            ordering_draw(r[kSlot], {r[kColour0], r[kVertex], r[kUv], r[kColour1], r[kVertex + 1], r[kUv + 1],
                                     r[kColour2], r[kVertex + 2], r[kUv + 2], r[kColour3], r[kVertex + 3], r[kUv + 3]});
    });
}

}  // namespace

// The two entries without translated read their arguments from the registers themselves, since
// they also hand results back in them.
static const TranslatedFunctions functions(kEng, {
    {0x800A80DC, translated<eng_ground_draw_edge>},
    {0x800A89A0, translated<eng_ground_draw>},
    {0x800AF660, translated<eng_ground_project_corners>},
    {0x800AF764, eng_ground_draw_cells},
    {0x800AFA10, eng_ground_draw_polygon},
    {0x800AFA90, translated<eng_ground_draw_sector>},
});
