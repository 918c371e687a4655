/*
 * Turns raw map data into the ground's corners and cells, which later steps refine in place. Order
 * matters: loading the heights clears the corners' flags, so the kinds, which mark corners, have
 * to come after it. Cell flags are copied from the map and then rewritten by the search for bent
 * cells, which also needs the heights. Light comes last: it colours each corner from the cells
 * around it, and flat cells then pick their diagonal from those colours.
 */
#include "battle/ground/building.h"

#include "battle/ground/normals.h"
#include "battle/ground/queries.h"
#include "battle/level/content.h"
#include "battle/models/matrices.h"
#include "host/log.h"
#include "sdk/drawing/gte.h"
#include "sdk/random.h"
#include "sys/heap.h"
#include "sys/textures.h"

#include <algorithm>

// --- Heights -----------------------------------------------------------------------------------------

void eng_ground_heights_load(CpuState& cpu, Ptr<GroundVertex> vertices, Ptr<Ram<s16>> heights, u32 columns, u32 rows) {
    cpu_enter(cpu);
    constexpr s32 kStep = -64;  // upward
    for (u32 i = 0; i < columns * rows; ++i) {
        cpu_turn(cpu);
        // Heights grow downward, so a source value of 10 becomes -640. Only -511 to 512 still fit
        // 16 bits after the multiplication.
        vertices[i].height = s16(kStep * heights[i]);
        vertices[i].flags = 0;
    }
}

void eng_ground_sector_heights(CpuState& cpu, Ptr<Ram<s16>> tops, Ptr<Ram<s16>> bottoms, Ptr<GroundVertex> vertices) {
    cpu_enter(cpu);
    constexpr u32 kSectors = 8, kCells = 8;  // in a row, and in a row of one
    s16 highest = 0x7FFF, lowest = -0x8000;
    for (u32 sector = 0; sector < kSectors * kSectors; ++sector) {
        cpu_turn(cpu);
        // Sector 9 is the second in the second row: (1 * 65 + 1) * 8 = 528, the corner at row 8,
        // column 8.
        const Ptr<GroundVertex> first = vertices + (sector / kSectors * kCornersAcross + sector % kSectors) * kCells;
        // The loops take both ends, 9 x 9 corners, so a peak on a border counts for the sectors on
        // both sides.
        s16 top = 0x7FFF, bottom = -0x8000;
        for (u32 row = 0; row <= kCells; ++row)
            for (u32 column = 0; column <= kCells; ++column) {
                const s16 height = first[row * kCornersAcross + column].height;
                top = std::min(top, height);
                bottom = std::max(bottom, height);
            }
        tops[sector] = top;
        bottoms[sector] = bottom;
        highest = std::min(highest, top);
        lowest = std::max(lowest, bottom);
    }
    map_bounds->highest_ground = highest;
    map_bounds->lowest_ground = lowest;
}

void eng_ground_find_bent_cells(CpuState& cpu) {
    cpu_enter(cpu);
    for (u32 row = 0; row < kCellsAcross; ++row)
        for (u32 column = 0; column < kCellsAcross; ++column) {
            cpu_turn(cpu);
            constexpr u16 kSplitsBc = kCellIsBent | kCellSplitsBc;
            const auto [a, b, c, d] = cell_heights(column, row);
            GroundCell& cell = *ground_cell(column, row);
            const bool splits_bc = (cell.flags & kSplitsBc) == kSplitsBc;
            // Equal sums across both diagonals mean one plane, as with a 0, b and c -64, d -128,
            // so an even slope counts as flat. A bent cell keeps its split along BC only if the
            // map set both bits. All other bits go, the normals' headings included, so those have
            // to be written later.
            cell.flags = a + d == b + c ? u16(0) : splits_bc ? kSplitsBc : u16(kCellIsBent);
        }
}

// --- Textures ----------------------------------------------------------------------------------------

namespace {

struct TileSheet {
    s32 x;     // in video memory
    u32 page;  // what depends on its row there
    s32 clut_row;
    u32 clut_column;

    explicit TileSheet(u16 number) {
        const Ptr<NamedTexture> texture = textures + number;
        const Ptr<TexturePalette> clut = sys_tex_clut(texture);
        const u32 y = u32(texture->place.y);
        x = texture->place.x;
        // Bits 8 and 9 of the row move to bits 4 and 11, where the GPU's page word has them: row
        // 256 gives 0x10.
        page = (y & 0x100) >> 4 | (y & 0x200) << 2;
        clut_row = clut->place.y;
        clut_column = u32(clut->place.x) >> 4 & 0x3F;
    }
};

// A cell, or a frame of an animated one
void texture_tile(auto& tile, const TileTexture& from, const TileSheet& sheet) {
    constexpr u16 kNone = 0xFFFF;
    // The tile then keeps whatever texels, page and palette it held before.
    if (from.u == kNone) return;
    const auto& [first, second] = from.edges.edge;
    // C is the origin, one edge leads to D, the other to A, and both together to B. Each byte
    // wraps by itself, so u never carries into v.
    const auto texel = [&](s32 along_u, s32 along_v) { return u16(u8(from.v + along_v) << 8 | u8(from.u + along_u)); };
    tile.uv_c = texel(0, 0);
    tile.uv_d = texel(first.u, first.v);
    tile.uv_a = texel(second.u, second.v);
    tile.uv_b = texel(first.u + second.u, first.v + second.v);
    // Texels have 4 bits, four to a 16-bit pixel, and a page is 64 pixels wide. With u 300 and the
    // sheet at x 320, 75 + 320 = 395 falls in page 6, where the low byte of u, 44, is the column.
    tile.page = u16((u32((from.u >> 2) + sheet.x) >> 6 & 0xF) | sheet.page);
    tile.clut = u16(u32(from.clut_row + sheet.clut_row) << 6 | sheet.clut_column);
}

}  // namespace

void eng_ground_cells_build(CpuState& cpu, Ptr<CellSource> cells, u16 texture) {
    cpu_enter(cpu);
    eng_light_load_gte();
    const TileSheet sheet(texture);
    for (u32 i = 0; i < kCellsAcross * kCellsAcross; ++i) {
        cpu_turn(cpu);
        GroundCell& cell = (*ground_cells)[i];
        cell.flags = cells[i].flags;
        texture_tile(cell, cells[i].texture, sheet);
    }
}

void eng_tile_frames_build(Ptr<FrameSource> frames, u16 texture, Ptr<TileFrame> out, u16 count) {
    const TileSheet sheet(texture);
    for (u32 i = 0; i < count; ++i) texture_tile(out[i], frames[i].texture, sheet);
}

// --- Kinds -------------------------------------------------------------------------------------------

constexpr u32 kHalfCellsAcross = 2 * kCellsAcross;

// Protects the corners of ground of the kinds 3 and 4.
static void eng_ground_protect_corners(CpuState& cpu) {
    cpu_enter(cpu);
    for (u32 row = 0; row < kHalfCellsAcross; ++row)
        for (u32 column = 0; column < kHalfCellsAcross; ++column) {
            cpu_turn(cpu);
            const u8 kind = (*ground_kind_map)[row * kHalfCellsAcross + column];
            // An even half-cell touches one line of corners, an odd one two: column 2 gives corner
            // 1 twice, column 3 gives 1 and 2. Column 127 reaches 64, the last corner.
            if (kind != kGroundIce && kind != kGroundEmbers) continue;
            for (const u32 c : {column / 2, (column + 1) / 2})
                for (const u32 r : {row / 2, (row + 1) / 2})
                    ground_vertex(c, r)->flags |= kVertexKeepsColour | kVertexKeepsHeight;
        }
}

void eng_ground_kinds_load(CpuState& cpu, u32 data, u32 size) {
    cpu_enter(cpu);
    const u32 block = sys_heap_alloc(size, kHeapBottom, {});
    *ground_kind_map = {block};
    if (!block) level_give_up(cpu, "memory for the kinds of its ground");
    sys_copy32({block}, {data}, size / 4);
    Ptr<AreaLinkList> list{block + kHalfCellsAcross * kHalfCellsAcross};
    for (u32 area = 0; area < 8; ++area) {
        const u32 count = list->count;
        area_links[area] = count ? list : Ptr<AreaLinkList>{};
        // The lists are packed, so even an empty one has to be stepped over: 4 bytes of header and
        // 4 for each link, 16 bytes for 3 links.
        list = {(FIELD(list, links) + count).address};
    }
    eng_ground_protect_corners(cpu);
}

// --- Light -------------------------------------------------------------------------------------------

// The normals of the triangles around a corner, added up
static Vector normals_around(u32 column, u32 row) {
    // The clamped ranges stay on the grid: an inner corner adds eight triangles, one on the rim
    // four, one in the map's corner two. Both halves of a cell count, even one that does not touch
    // the corner.
    Vector sum{};
    for (u32 c = column ? column - 1 : 0; c <= std::min(column, kCellsAcross - 1); ++c)
        for (u32 r = row ? row - 1 : 0; r <= std::min(row, kCellsAcross - 1); ++r)
            for (const bool is_second : {false, true}) {
                const Vector normal = ground_triangle_normal(ground_cell(c, r), is_second);
                sum = {sum.x + normal.x, sum.y + normal.y, sum.z + normal.z};
            }
    return sum;
}

// Chooses along which diagonal each flat cell is drawn. Draws a random number for each.
static void eng_ground_choose_diagonals(CpuState& cpu) {
    cpu_enter(cpu);
    for (u32 row = 0; row < kCellsAcross; ++row)
        for (u32 column = 0; column < kCellsAcross; ++column) {
            cpu_turn(cpu);
            GroundCell& cell = *ground_cell(column, row);
            if (cell.flags & kCellIsBent) continue;
            const s32 chance = sdk_rand() & 1;
            const auto red = [&](u32 c, u32 r) { return s32(ground_vertex(column + c, row + r)->colour & 0xFF); };
            const s32 along_ad = std::abs(red(0, 0) - red(1, 1)), along_bc = std::abs(red(1, 0) - red(0, 1));
            // The diagonal with less contrast wins, and the random bit only settles ties: with 10
            // along both, 1 gives BC and 0 gives AD. A 9 along BC against 10 gives BC either way.
            if (along_bc < along_ad + chance) cell.flags |= kCellSplitsBc;
        }
}

void eng_ground_light(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kGrey = 0x808080;
    for (u32 column = 0; column < kCornersAcross; ++column)
        for (u32 row = 0; row < kCornersAcross; ++row) {
            cpu_turn(cpu);
            Vector normal = normals_around(column, row);
            normal.y /= 2;  // slopes stand out
            sdk_vector_normal_core(normal);
            gte_load_vertex(0, normal.x, normal.y, normal.z);
            gte_write_data(kGteColour, kGrey);
            gte_execute(kGteLightColouredNormal);
            // The top byte is cleared because drawing adds the GPU command there.
            ground_vertex(column, row)->colour = gte_read_data(kGteColour2) & 0xFFFFFF;
        }
    eng_ground_choose_diagonals(cpu);
}

static const TranslatedFunctions functions(kEng, {
    {0x800A64D0, translated<eng_ground_protect_corners>},
    {0x800A65BC, translated<eng_ground_kinds_load>},
    {0x800A66EC, translated<eng_ground_light>},
    {0x800A69B4, translated<eng_ground_cells_build>},
    {0x800A6F18, translated<eng_tile_frames_build>},
    {0x800A7068, translated<eng_ground_choose_diagonals>},
    {0x800A71AC, translated<eng_ground_find_bent_cells>},
    {0x800A7250, translated<eng_ground_heights_load>},
    {0x800A7FBC, translated<eng_ground_sector_heights>},
});
