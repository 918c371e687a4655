#include "battle/ground/queries.h"

#include "battle/drawing/sprites.h"
#include "battle/ground/ground.h"
#include "battle/ground/normals.h"

#include <algorithm>

// --- The ground under a point ------------------------------------------------------------------------

// A bent cell is two triangles: the first has the corners A and C, or A, B and C where the cell is split from B to C.
static bool is_on_second_triangle(const PlaceInCell& place) {
    const u32 flags = ground_cell(place.column, place.row)->flags;
    if (!(flags & kCellIsBent)) return false;
    return flags & kCellSplitsBc ? place.x + place.z >= kCellWidth : place.z < place.x;
}

s16 ground_height_at(s32 x, s32 z) {
    const PlaceInCell place(x, z);
    const u32 flags = ground_cell(place.column, place.row)->flags;
    const auto [a, b, c, d] = cell_heights(place.column, place.row);
    const auto plane = [&](s32 start, s32 rise_x, s32 rise_z) {
        return s16(start + (rise_x * place.x + rise_z * place.z) / kCellWidth);
    };
    const bool is_second = is_on_second_triangle(place);
    if (!(flags & kCellIsBent)) return plane(a, b - a, c - a);
    if (flags & kCellSplitsBc) return is_second ? plane(b + c - d, d - c, d - b) : plane(a, b - a, c - a);
    return is_second ? plane(a, b - a, d - b) : plane(a, d - c, c - a);
}

s16 eng_ground_height(Ptr<ShortVector> position) { return ground_height_at(position->x, position->z); }

Vector ground_normal_at(s32 x, s32 z) {
    const PlaceInCell place(x, z);
    return ground_triangle_normal(ground_cell(place.column, place.row), is_on_second_triangle(place));
}

void eng_ground_normal(s32 x, s32 z, Ptr<ShortVector> out) {
    const Vector normal = ground_normal_at(x, z);
    out->set(s16(normal.x), s16(normal.y), s16(normal.z));
}

bool eng_ground_too_steep(s32 x, s32 z) {
    constexpr s32 kSteepest = 880;
    const PlaceInCell place(x, z);
    const u32 flags = ground_cell(place.column, place.row)->flags;
    auto [a, b, c, d] = cell_heights(place.column, place.row);
    if (flags & kCellIsBent) {  // the corner that the triangle does not have takes no part
        const bool is_second = is_on_second_triangle(place);
        if (flags & kCellSplitsBc) (is_second ? a : d) = is_second ? d : a;
        else (is_second ? c : b) = is_second ? b : c;
    }
    const auto [highest, lowest] = std::minmax({a, b, c, d});
    return lowest - highest > kSteepest;
}

u8 eng_ground_kind_at(Ptr<ShortVector> position) {
    constexpr s32 kHalfCells = 128, kWidth = 256;
    const s32 column = (position->x + kMapEdge) / kWidth, row = (position->z + kMapEdge) / kWidth;
    if (column < 0 || column >= kHalfCells || row < 0 || row >= kHalfCells) return 0;
    return (*ground_kind_map)[u32(row * kHalfCells + column)];
}

// --- The map -----------------------------------------------------------------------------------------

bool eng_pos_in_map(Ptr<ShortVector> position) {
    const auto is_inside = [](s32 at) { return -kMapEdge < at && at < kMapEdge; };
    return is_inside(position->x) && is_inside(position->z);
}

void eng_pos_clamp_map(Ptr<ShortVector> position) {
    constexpr s16 kFarthest = kMapEdge - 256;
    position->x = std::clamp<s16>(position->x, -kFarthest, kFarthest);
    position->z = std::clamp<s16>(position->z, -kFarthest, kFarthest);
}

void eng_ground_protect_cell(s16 x, s16 z, bool is_fixed) {
    constexpr u32 kMarks = kVertexKeepsColour | kVertexKeepsHeight;
    const PlaceInCell place(x, z);
    for (u32 corner = 0; corner < 4; ++corner) {
        GroundVertex& vertex = *ground_vertex(place.column + (corner & 1), place.row + corner / 2);
        vertex.flags = u16(is_fixed ? vertex.flags | kMarks : vertex.flags & ~kMarks);
    }
}

u16 eng_area_on_the_way(u8 area, u8 goal) {
    constexpr u16 kNoWay = 0xFFFF;
    constexpr u32 kAreas = 8;
    const Ptr<AreaLinkList> list = area < kAreas ? area_links[area].get() : Ptr<AreaLinkList>{};
    if (!list) return kNoWay;
    Ptr<AreaLink> link = FIELD(list, links);
    for (u32 i = 0; i < list->count; ++i, link = link + 1)
        if (link->goal == goal) return link->next;
    return kNoWay;
}

// --- What the ground hides ---------------------------------------------------------------------------

namespace {

// The lines of the ground's grid: along both sides of the cells, and along both of their diagonals
enum GridLines : u32 { kLinesAcrossX, kLinesAcrossZ, kLinesAlongBc, kLinesAlongAd, kGridLines };

s32 place_across(u32 lines, const ShortVector& point) {
    if (lines == kLinesAcrossX) return point.x;
    if (lines == kLinesAcrossZ) return point.z;
    return lines == kLinesAlongBc ? point.x + point.z : point.x - point.z;
}

// Where the way from a to b crosses the lines: the way to the first, and how many there are
struct Crossings {
    s32 first, count;

    Crossings(s32 a, s32 b) {
        const s32 beyond = a & 511, line = a - beyond;
        first = a < b ? kCellWidth - beyond : beyond;
        count = a == b ? 0 : 1 + ((a < b ? b - (line + kCellWidth) : line - b) >> 9);
    }
};

}  // namespace

// Whether a point on a grid line lies below the ground; marks it then.
static bool eng_ground_covers_point(Ptr<ShortVector> point, u32 lines) {
    const PlaceInCell place(point->x, point->z);
    const u32 flags = ground_cell(place.column, place.row)->flags & (kCellIsBent | kCellSplitsBc);
    if (lines == kLinesAlongBc && flags != (kCellIsBent | kCellSplitsBc)) return false;
    if (lines == kLinesAlongAd && flags != kCellIsBent) return false;

    const auto [a, b, c, d] = cell_heights(place.column, place.row);
    const auto between = [](s32 from, s32 to, s32 at) { return from + (to - from) * at / kCellWidth; };
    const s32 ground = lines == kLinesAcrossX   ? between(a, c, place.z)
                       : lines == kLinesAcrossZ ? between(a, b, place.x)
                       : lines == kLinesAlongBc ? between(c, b, place.x)
                                                : between(a, d, place.x);
    if (point->y < ground) return false;

    constexpr u32 kSize = 128, kTexture = 5, kRed = 0x0000FF, kWhite = 0xFFFFFF;
    point->y = s16(ground);
    eng_draw_billboard(point, kSize, kTexture, kOpaque, kRed);
    point->y = eng_ground_height(point);
    eng_draw_billboard(point, kSize, kTexture, kOpaque, kWhite);
    return true;
}

bool eng_ground_hides_point(CpuState& cpu, Ptr<Camera> camera, Ptr<ShortVector> target) {
    cpu_enter(cpu);
    constexpr s32 kAbove = 256;  // both ends
    const ShortVector& eye = camera->position;
    const s32 dx = s16(target->x - eye.x), dy = s16(target->y - eye.y), dz = s16(target->z - eye.z);
    const StackLocal<Point> point(cpu);
    for (u32 lines = 0; lines < kGridLines; ++lines) {
        const s32 from = place_across(lines, eye), to = place_across(lines, *target), span = std::abs(to - from);
        const Crossings crossings(from, to);
        const auto go = [&](s32 way) {
            point->set(s16(point->x + dx * way / span), s16(point->y + dy * way / span),
                       s16(point->z + dz * way / span));
        };
        point->set(eye.x, s16(eye.y - kAbove), eye.z);
        for (s32 i = 0; i < crossings.count; ++i) {
            go(i == 0 ? crossings.first : kCellWidth);
            if (eng_ground_covers_point(point, lines)) return true;
        }
    }
    return false;
}

static const TranslatedFunctions functions(kEng, {
    {0x800A5500, translated<eng_ground_protect_cell>},
    {0x800A6678, translated<eng_area_on_the_way>},
    {0x800A72A0, translated<eng_ground_normal>},
    {0x800A7364, translated<eng_ground_too_steep>},
    {0x800A91BC, translated<eng_ground_height>},
    {0x800A97C8, translated<eng_pos_in_map>},
    {0x800A9954, translated<eng_pos_clamp_map>},
    {0x800AA1D0, translated<eng_ground_kind_at>},
    {0x800AA2C4, translated<eng_ground_hides_point>},
    {0x800AA5C8, translated<eng_ground_covers_point>},
});
