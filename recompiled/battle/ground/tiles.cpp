#include "battle/ground/tiles.h"

#include "battle/effects/effects.h"
#include "battle/effects/particles.h"
#include "battle/ground/queries.h"
#include "battle/objects/pools.h"
#include "sdk/constructors.h"
#include "sdk/random.h"
#include "sys/heap.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

u32 column_of(u32 cell) { return cell % kCellsAcross; }
u32 row_of(u32 cell) { return cell / kCellsAcross; }

// Without a table there are none, whatever the count says.
u32 animation_count() { return *tile_animations ? u32(std::max(s32(*tile_animation_count), 0)) : 0; }

}  // namespace

// --- Animated tiles --------------------------------------------------------------------------------

void eng_tiles_set_side(Ptr<TeamBase> base, u32 side) {
    constexpr u32 kNextRow = 64;  // in a clut's id
    if (!*tile_frames) return;
    const PlaceInCell place(base->grid_x, base->grid_z);
    const u16 clut = u16(*tile_clut + side * kNextRow);
    for (u32 i = 0; i < animation_count(); ++i) {
        const TileAnimation& tile = (*tile_animations)[i];
        if (column_of(tile.cell) - place.column > 1 || row_of(tile.cell) - place.row > 1) continue;
        for (u32 frame = 0; frame < tile.frames; ++frame) (*tile_frames)[tile.first_frame + frame].clut = clut;
    }
}

namespace {

constexpr u32 kOneFrame = 0x100;  // in the state of an animation

u32 pause_after(const TileAnimation& tile) {
    return tile.flags & kTilePausesByChance ? (sdk_rand() & 0xFFF) * tile.pause >> 12 : u32(tile.pause);
}

// The state in which an animation begins again, or ends for good.
u32 next_turn(const TileAnimation& tile, GroundCell& cell) {
    u32 state = tile.state;
    if (tile.flags & kTileSwings) state = (state ^ kTileRunsBack) - kOneFrame;  // its end is not shown twice
    state += (tile.frames - 1) * kOneFrame;
    if (state & kTileRunsBack) return state;
    state += pause_after(tile);
    if (tile.flags & kTileRepeats) return state;
    cell.flags &= ~kCellIsAnimated;
    return 0;
}

void show_frame(const TileAnimation& tile, GroundCell& cell) {
    const u32 left = (tile.state & kTileFramesLeft) / kOneFrame;
    const u32 number = tile.state & kTileRunsBack ? left : tile.frames - 1 - left;
    const TileFrame& frame = (*tile_frames)[tile.first_frame + number];
    cell.uv_c = frame.uv_c;
    cell.clut = frame.clut;
    cell.uv_d = frame.uv_d;
    cell.page = frame.page;
    cell.uv_a = frame.uv_a;
    cell.uv_b = frame.uv_b;
}

}  // namespace

void eng_tiles_update() {
    for (u32 i = 0; i < animation_count(); ++i) {
        TileAnimation& tile = (*tile_animations)[i];
        GroundCell& cell = (*ground_cells)[tile.cell];
        if (!(cell.flags & kCellIsAnimated)) continue;
        if (tile.state & kTileTimeLeft) {
            tile.state -= 1;
            continue;
        }
        const u32 state = tile.state & kTileFramesLeft ? tile.state - kOneFrame : next_turn(tile, cell);
        tile.state = u16(state + tile.frame_time);
        show_frame(tile, cell);
    }
}

// --- Hot ground ------------------------------------------------------------------------------------

namespace {

// The sectors in view are counted in turns from the map's one half and its other.
u32 visible_sector(u32 number) {
    for (u32 i = 0; i < 32; ++i)
        for (u32 half = 0; half < 2; ++half)
            if (drawn_view->visible_sectors[half] >> i & 1 && number-- == 0) return 32 * half + i;
    return 0;
}

}  // namespace

void eng_ground_throw_sparks(CpuState& cpu) {
    constexpr u8 kSpark = 3;
    constexpr u32 kParticleKind = 6;
    cpu_enter(cpu);
    const auto& visible = drawn_view->visible_sectors;
    const u32 count = u32(std::popcount(u32(visible[0])) + std::popcount(u32(visible[1])));
    if (count == 0) return;
    const u32 sector = visible_sector((sdk_rand() >> 4 & 0xFF) % count);

    const StackLocal<Point> position(cpu);
    position->x = s16(sector % 8 * 4096 - 0x4000 + (sdk_rand() & 0xFFF));
    position->z = s16(sector / 8 * 4096 - 0x4000 + (sdk_rand() & 0xFFF));
    if (eng_ground_kind_at(position) != kGroundEmbers) return;
    position->y = eng_ground_height(position);
    for (u32 i = 0; i < 4; ++i) {
        const u32 colour = (sdk_rand() & 127) << 8 | 192;
        const Ptr<Effect> effect = eng_effect_alloc();
        const s16 size = s16(120 + (sdk_rand() & 127));
        if (effect)
            eng_particle_construct(effect, position, {}, kParticleKind, size, kSpark, colour, colour >> 2 & 0x3F3F3F);
    }
}

// --- Regions that triggers switch ------------------------------------------------------------------

Ptr<CellRegion> eng_cell_region_reset(Ptr<CellRegion> region) {
    region->next_turn = 0;
    region->count = 0;
    return region;
}

namespace {

// Column after column. The script counts rows from the other edge.
void take_cells(CellRegion& region, const CellRegionRow& row) {
    const u32 first_row = kCellsAcross - row.height - row.row;
    for (u32 i = 0; i < std::size(region.cells) && row.height && i / row.height < row.width; ++i) {
        region.cells[i].cell = (first_row + i % row.height) * kCellsAcross | (row.column + i / row.height);
        region.count = i + 1;
    }
}

Ptr<TileAnimation> nearest_animation(u32 cell) {
    Ptr<TileAnimation> nearest{};
    u32 least = ~0u;
    for (u32 i = 0; i < animation_count(); ++i) {
        const Ptr<TileAnimation> tile = *tile_animations + i;
        const u32 columns = column_of(tile->cell) - column_of(cell), rows = row_of(tile->cell) - row_of(cell);
        const u32 distance = columns * columns + rows * rows;
        if (distance >= least) continue;
        least = distance;
        nearest = tile;
    }
    return nearest;
}

}  // namespace

void eng_cell_region_setup(Ptr<CellRegion> region, Ptr<CellRegionRow> row) {
    take_cells(*region, *row);
    for (u32 i = 0; i < 2; ++i) {
        region->turns[i].from = s16(row->turns[2 * i]);
        region->turns[i].to = s16(row->turns[2 * i + 1]);
    }
    for (u32 i = 0; i < region->count; ++i) {
        RegionCell& cell = region->cells[i];
        const Ptr<TileAnimation> tile = nearest_animation(cell.cell);
        cell.animation = tile;
        cell.first_frame = tile ? u32(tile->first_frame) : 0;
    }
    eng_cell_region_toggle(region);
}

void eng_cell_region_toggle(Ptr<CellRegion> region) {
    const TileTurn& turn = region->turns[region->next_turn ? 1 : 0];
    const s32 from = turn.from, to = turn.to;
    const u32 start = u32(from) * kOneFrame | (from >= to ? kTileRunsBack : 0);
    for (u32 i = 0; i < region->count; ++i) {
        const RegionCell& cell = region->cells[i];
        if (!cell.animation) continue;
        TileAnimation& tile = *cell.animation;
        tile.state = u16((tile.state & ~(kTileFramesLeft | kTileRunsBack)) | start);
        tile.frames = u16(std::abs(from - to) + 1);
        tile.first_frame = cell.first_frame + u32(from);
    }
    region->next_turn ^= 1;
}

Ptr<CellRegion> eng_cell_region_alloc() {
    const u32 slot = eng_pool_alloc(cell_region_pool);
    if (slot == IndexPool::kNone || !*cell_regions) return {};
    const Ptr<CellRegion> region = *cell_regions + slot;
    region->slot = u16(slot);
    return region;
}

void eng_cell_regions_create(u16 count) {
    struct Block {
        Ram<u32> count, unused;
    };
    const Ptr<Block> block{count ? sys_heap_alloc(sizeof(Block) + count * sizeof(CellRegion), kHeapBottom, {}) : 0};
    *cell_regions = {};
    if (!block) return;
    block->count = count;
    const Ptr<CellRegion> regions{(block + 1).address};
    for (u32 i = 0; i < count; ++i) eng_cell_region_reset(regions + i);
    *cell_regions = regions;
}

void eng_cell_regions_init(u16 count) { eng_pool_init(cell_region_pool, count); }

static void eng_cell_region_statics(CpuState& cpu, bool constructs, u32 priority) {
    if (priority != kStaticsPriority) return;
    if (constructs) eng_pool_construct(cell_region_pool);
    else eng_pool_destruct(cpu, cell_region_pool, 2);
}

static const TranslatedFunctions functions(kEng, {
    {0x80094200, translated<eng_cell_region_reset>},
    {0x80094238, translated<eng_cell_region_setup>},
    {0x8009444C, translated<eng_cell_region_toggle>},
    {0x8009452C, translated<eng_cell_region_alloc>},
    {0x8009464C, translated<eng_cell_regions_create>},
    {0x800946F8, translated<eng_cell_regions_init>},
    {0x80094720, translated<eng_cell_region_statics>},
    {0x80094764, construct_statics<eng_cell_region_statics>},
    {0x80094788, destroy_statics<eng_cell_region_statics>},
    {0x800A55BC, translated<eng_tiles_set_side>},
    {0x800A6B40, translated<eng_ground_throw_sparks>},
    {0x800A6D28, translated<eng_tiles_update>},
});
