#include "battle/blocks/drops.h"

#include "battle/blocks/blocks.h"
#include "battle/level/map.h"
#include "battle/match/match.h"
#include "battle/models/models.h"
#include "battle/models/poses.h"
#include "battle/objects/references.h"
#include "battle/shapes/shapes.h"
#include "battle/shapes/vectors.h"
#include "game_hooks.h"
#include "sdk/memory.h"
#include "sdk/random.h"
#include "sys/heap.h"

#include <algorithm>
#include <limits>

namespace {

constexpr Text drop_marker_name{0x800C3E2C};
constexpr Ptr<Ram<u32>> chest_sizes{0x80116694};  // [2] a chest gives the toy of such a block, one by chance
constexpr u32 kPlain = 0, kMega = 1, kSizes = 2;

// A cell of 256 units: 128 x row + column
struct CellCentre {
    s16 x, z;

    explicit CellCentre(u16 cell) : x(middle(cell & 0x7F)), z(middle(cell >> 7)) {}
    static s16 middle(s32 number) { return s16((number - 64) * kBlockEdge + kBlockEdge / 2); }
};

void fall_from_sky(Ptr<Block> block, u16 cell) {
    constexpr s16 kSky = -4000, kSpeed = 1920;
    constexpr u16 kRadius = 192;
    const CellCentre place(cell);
    block->position.set(place.x, kSky, place.z);
    block->drop_point.x = place.x;
    block->drop_point.z = place.z;
    block->velocity.y = kSpeed;
    eng_shape_set_centre(FIELD(block, shape), FIELD(block, position));
    block_make_round(block, kShapeSphere, kRadius);
}

}  // namespace

// --- Chests ----------------------------------------------------------------------------------------

static void drop_chest() {
    const u32 number = sdk_rand() % *chest_cell_count;
    const Ptr<Block> chest = new_block(kMostBlocksAndChests);
    if (!chest) return;
    game_block_make_chest(chest);
    fall_from_sky(chest, (*chest_cells)[number]);
    chest->flags |= kBlockDrops;
    *last_chest = chest;
    *chest_is_due = 0;
}

u32 game_chest_make_next_due() {
    if (*chest_cell_count) *chest_is_due = 1;
    *chest_countdown = 150;
    *last_chest = {};
    return chest_sizes[sdk_rand() & 1];
}

// --- Drop zones --------------------------------------------------------------------------------------

namespace {

u32 game_drop_zone_category(Ptr<DropZone>) { return 0; }

void game_drop_zone_destruct(CpuState& cpu, Ptr<DropZone> zone, u32 flags) {
    zone->vtable = drop_zone_vtable;
    eng_object_ref_destruct(cpu, zone, flags);
}

void game_drop_zone_forget(Ptr<DropZone> zone, Ptr<Block> block) {
    Ram<u16>& live = zone->live[block->flags & kBlockIsMega ? kMega : kPlain];
    if (live) live -= 1;  // a plain block may have become a mega block meanwhile
}

}  // namespace

void drop_zone_forget(Ptr<Block> block) {
    const Ptr<DropZone> zone = block->drop_zone;
    if (!zone) return;
    eng_object_refer_less(zone, block);
    game_drop_zone_forget(zone, block);
    block->drop_zone = {};
}

// Gives a drop zone its cells; finds its centre and extent.
static void game_drop_zone_setup(Ptr<DropZone> zone, Ptr<Ram<u16>> cells, u16 count) {
    for (u32 size = 0; size < kSizes; ++size) {
        zone->limit[size] = 5;
        zone->live[size] = 0;
    }
    zone->cells = cells;
    zone->cell_count = count;
    s32 min_x = std::numeric_limits<s32>::max(), max_x = std::numeric_limits<s32>::min(), min_z = min_x, max_z = max_x;
    for (u32 i = 0; i < count; ++i) {
        const CellCentre place(cells[i]);
        min_x = std::min<s32>(min_x, place.x);
        max_x = std::max<s32>(max_x, place.x);
        min_z = std::min<s32>(min_z, place.z);
        max_z = std::max<s32>(max_z, place.z);
    }
    const auto half = [](s32 from, s32 to) { return s32(u32(to) - u32(from)) / 2; };
    const s32 half_x = half(min_x, max_x), half_z = half(min_z, max_z);
    zone->centre.set(s16(u32(min_x) + u32(half_x)), 0, s16(u32(min_z) + u32(half_z)));
    zone->extent = u16(std::max(half_x, half_z));
}

bool game_drop_zone_is_open(Ptr<DropZone> zone) {
    const s32 frame = s32(match_clock->frames);
    const auto is_open = [&](u32 size) {
        return zone->limit[size] && zone->start[size] < frame && (zone->end[size] < 0 || frame < zone->end[size]);
    };
    return !zone->is_off && (is_open(kPlain) || is_open(kMega));
}

Ptr<DropZone> game_drop_zone_nearest(Ptr<Point> out, Ptr<ShortVector> point) {
    Ptr<DropZone> nearest{};
    u32 least = ~0u;
    for (u32 i = 0; i < *drop_zone_count; ++i) {
        const Ptr<DropZone> zone = *drop_zones + i;
        if (!game_drop_zone_is_open(zone) || zone->live[kPlain] + zone->live[kMega] == 0) continue;
        const u32 distance = ground_distance_squared(zone->centre, *point);
        if (distance >= least) continue;
        nearest = zone;
        least = distance;
    }
    if (nearest) {
        out->set(nearest->centre.x, nearest->centre.y, nearest->centre.z);
        out->rest = s16(nearest->extent);
    }
    return nearest;
}

void game_drop_zone_drop(Ptr<DropZone> zone, u16 tries, u32 size) {
    constexpr s32 kFewBlocks = 3, kLastDrops = 5;
    do {
        if (zone->live[size] >= zone->limit[size] || !zone->cell_count) continue;
        zone->drops[size] += 1;
        const u16 cell = zone->cells[u16(sdk_rand() % zone->cell_count)];
        const Ptr<Block> block = new_block(kMostBlocks);
        if (!block) continue;
        if (zone->live[kPlain] + zone->live[kMega] < kFewBlocks) block->object_flags |= kObjectFalls;
        else block->flags |= kBlockDrops;
        fall_from_sky(block, cell);
        block->drop_zone = zone;
        if (size == kMega) game_block_make_mega(block);
        eng_object_refer_to(zone, block);
        zone->live[size] += 1;
        const s32 budget = zone->budget[size];
        if (budget >= 1 && budget - zone->drops[size] < kLastDrops)
            zone->interval[size] = u16(zone->interval[size] * 4915 >> 12);  // a fifth longer
    } while (--tries);
}

// A frame of a drop zone, for plain and for mega blocks.
static void game_drop_zone_update(Ptr<DropZone> zone, u16 tries) {
    const u32 frame = match_clock->frames;
    for (u32 size = 0; size < kSizes; ++size) {
        const s32 start = zone->start[size], end = zone->end[size], budget = zone->budget[size];
        const bool has_begun = zone->is_running[size] || start <= 0 || frame >= u32(start);
        const bool has_ended = end >= 0 && frame >= u32(end);
        if (has_ended || zone->is_off || (budget >= 0 && zone->drops[size] >= budget)) {
            zone->is_running[size] = 0;
        } else if (has_begun) {
            zone->is_running[size] = 1;
            if (zone->countdown[size]) {
                zone->countdown[size] -= 1;
            } else {
                game_drop_zone_drop(zone, tries, size);
                zone->countdown[size] = zone->interval[size];
            }
        }
    }
}

// --- A level's drops -------------------------------------------------------------------------------

namespace {

// All in one heap block behind their number.
Ptr<DropZone> make_zones(u32 count) {
    constexpr u32 kHead = 8;
    const u32 bytes = kHead + count * u32(sizeof(DropZone));
    const Ptr<Ram<u32>> head{count ? sys_heap_alloc(bytes, kHeapBottom, {}) : 0};
    if (!head) return {};
    sdk_bzero({head.address}, s32(bytes));
    *head = count;
    const Ptr<DropZone> zones{head.address + kHead};
    for (u32 i = 0; i < count; ++i) {
        const Ptr<DropZone> zone = zones + i;
        eng_object_ref_construct(zone);
        zone->vtable = drop_zone_vtable;
        eng_object_reregister(zone);
        for (u32 size = 0; size < kSizes; ++size) {
            zone->budget[size] = 40;
            zone->interval[size] = 60;
            zone->is_running[size] = 1;
            zone->start[size] = zone->end[size] = -1;
        }
    }
    return zones;
}

void set_drop_marker() {
    constexpr u32 kCategory = 1, kModels = 7;
    eng_model_index_create(kCategory, kModels);
    eng_model_index_set(kCategory, 0, drop_marker_name);
    const Ptr<ModelHandle> marker = eng_model_handle_alloc();
    *drop_marker = marker;
    if (!marker) return;
    marker->set = {};
    marker->pose = {};
    eng_model_lookup(marker, kCategory, 0);
}

}  // namespace

void game_drop_zones_create() {
    const Ptr<DropZoneList> list = six_drop_zones(level_section<DropZoneList>(&LevelBlock::drop_zones));
    const Ptr<DropZone> zones = make_zones(list->count);
    *drop_zones = zones;
    *drop_zone_count = zones ? u16(list->count) : u16(0);
    Ptr<DropZoneArea> area{list.address + 4};
    for (u32 i = 0; i < *drop_zone_count; ++i) {
        const u32 cells = area->cell_count;
        game_drop_zone_setup(zones + i, FIELD(area, cells), u16(cells));
        area = {FIELD(area, cells).address + 2 * (cells + (cells & 1))};
    }
    set_drop_marker();

    const Ptr<SkyDropList> chests = level_section<SkyDropList>(&LevelBlock::sky_drops);
    *chest_cells = FIELD(chests, cells);
    *chest_countdown = 300;
    *mega_block_count = 0;
    *chest_cell_count = chests->count;
    *chest_is_due = chests->count != 0;
}

void game_drops_update() {
    if (block_pool->used >= kMostBlocksAndChests) return;
    if (*chest_countdown) *chest_countdown -= 1;
    else if (*chest_is_due && *chest_cell_count) drop_chest();
    for (u32 i = 0; i < *drop_zone_count; ++i) game_drop_zone_update(*drop_zones + i, 1);
}

static const TranslatedFunctions functions(kGame, {
    {0x800E2000, translated<game_drop_zones_create>},
    {0x800E2524, translated<game_drops_update>},
    {0x800E2904, translated<game_drop_zone_nearest>},
    {0x800E2AE4, translated<game_chest_make_next_due>},
    {0x800E785C, translated<game_drop_zone_category>},
    {0x800E7864, translated<game_drop_zone_destruct>},
    {0x800E788C, translated<game_drop_zone_setup>},
    {0x800E798C, translated<game_drop_zone_drop>},
    {0x800E7BFC, translated<game_drop_zone_forget>},
    {0x800E7C24, translated<game_drop_zone_update>},
    {0x800E7D88, translated<game_drop_zone_is_open>},
});
