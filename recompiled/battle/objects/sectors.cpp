#include "battle/objects/sectors.h"

#include "console/image_tables.h"
#include "host/log.h"
#include "sdk/constructors.h"

#include <algorithm>

namespace {

constexpr s32 kMapEdge = 0x4000, kSectorSize = 4096;
constexpr u32 kSectors = 64, kItems = 300;
constexpr u32 kOutlines = 9;  // a category without objects: searches mean the sector's outlines by it

constexpr auto sector_item_vtable = method_table<kEng, 0x80050CF0, 3>;
constexpr Ptr<ListHead> free_items{0x800B200C};
constexpr Ptr<SectorItem> items{0x800B2014};  // [300]

bool has_list(u32 category) { return category < std::size(sectors->first) && category != kOutlines; }

void eng_sector_reset(Ptr<Sector> sector, u32 number) {
    sector->number = number;
    for (Ram<Ptr<WorldObject>>& first : sector->first) first = {};
    for (Ram<u32>& count : sector->counts) count = 0;
    eng_list_head_construct(FIELD(sector, outlines));
}

void eng_sector_outline_destruct(CpuState& cpu, Ptr<SectorItem> item, u32 flags) {
    eng_list_node_destruct(cpu, item, flags);
}

void eng_sector_statics(CpuState& cpu, bool constructs, u32 priority) {
    if (priority != kStaticsPriority) return;
    if (constructs) {
        for (u32 i = 0; i < kSectors; ++i) eng_list_head_construct(FIELD(sectors + i, outlines));
        eng_list_head_construct(free_items);
        for (u32 i = 0; i < kItems; ++i) {
            SectorItem& item = items[i];
            item.next = item.previous = {};
            item.vtable = sector_item_vtable;
            item.chunk = {};
        }
    } else {
        for (u32 i = kItems; i--;) list_node_destroy(cpu, items + i, 0);
        eng_list_head_destruct(cpu, free_items, 2);
        for (u32 i = kSectors; i--;) eng_list_head_destruct(cpu, FIELD(sectors + i, outlines), 2);
    }
}

// --- As the game's own code calls them ---------------------------------------------------------------

using SectorArray = Ptr<Ram<Ptr<Sector>>>;

u32 write(const std::vector<Ptr<Sector>>& found, SectorArray out) {
    for (u32 i = 0; i < found.size(); ++i) out[i] = found[i];
    return u32(found.size());
}
u32 write_sectors_around(Ptr<Sector> sector, SectorArray out) { return write(eng_sectors_around(sector), out); }
u32 write_sector_range(Ptr<ShortVector> centre, s32 radius, SectorArray out, s16 capacity) {
    return write(eng_sector_range(centre, radius, capacity), out);
}
void write_sector_step(SectorArray next, Ptr<ShortVector> point, Ptr<ShortVector> direction) {
    GroundPoint moved{point->x, point->z};
    *next = eng_sector_step(moved, {direction->x, direction->z});
    point->x = moved.x;
    point->z = moved.z;
}

}  // namespace

void eng_sectors_clear() {
    for (u32 i = 0; i < kSectors; ++i) eng_sector_reset(sectors + i, i);
    eng_list_head_construct(free_items);
    for (u32 i = 0; i < kItems; ++i) eng_dlist_push(free_items, items + i);
}

// --- From points to sectors ----------------------------------------------------------------------------

// Only their sum is tested: beyond the map's right edge lies the left one of a further row.
Ptr<Sector> eng_sector_at(Ptr<ShortVector> point) {
    const u32 number = u16(8 * sector_cell(point->z)) + u16(sector_cell(point->x));
    return number < kSectors ? sectors + number : Ptr<Sector>{};
}

Ptr<Sector> eng_sector_at_clamped(Ptr<ShortVector> point) {
    const auto clamped = [](s32 coordinate) { return u32(std::clamp(sector_cell(coordinate), 0, 7)); };
    return sectors + 8 * clamped(point->z) + clamped(point->x);
}

static std::vector<Ptr<Sector>> block_of(u32 first_column, u32 last_column, u32 first_row, u32 last_row) {
    std::vector<Ptr<Sector>> found;
    for (u32 row = first_row; row <= last_row; ++row)
        for (u32 column = first_column; column <= last_column; ++column) found.push_back(sectors + 8 * row + column);
    return found;
}

std::vector<Ptr<Sector>> eng_sectors_around(Ptr<Sector> sector) {
    if (!sector) return {};
    const auto before = [](u32 cell) { return cell ? cell - 1 : 0; };
    const auto behind = [](u32 cell) { return std::min(cell + 1, 7u); };
    const u32 column = sector->number % 8, row = sector->number / 8 % 8;
    return block_of(before(column), behind(column), before(row), behind(row));
}

std::vector<Ptr<Sector>> eng_sector_range(Ptr<ShortVector> centre, s32 radius, s16 capacity) {
    const auto cell = [](s32 coordinate, u32 off_map) {
        const u32 found = u16((coordinate + kMapEdge) >> 12);
        return found < 8 ? found : off_map;
    };
    std::vector<Ptr<Sector>> found = block_of(cell(centre->x - radius, 0), cell(centre->x + radius, 7),
                                              cell(centre->z - radius, 0), cell(centre->z + radius, 7));
    if (const u32 room = u32(std::max<s32>(capacity, 0)); found.size() > room) found.resize(room);
    return found;
}

Ptr<Sector> eng_sector_step(GroundPoint& point, GroundPoint direction) {
    const auto& [x, z] = point;
    const s32 dx = direction.x, dz = direction.z;
    if (dx == 0 && dz == 0) return {};
    struct Border {
        s32 place, distance;
    };
    const auto border_ahead = [](s32 coordinate, s32 way) -> Border {
        const s32 start = sector_cell(coordinate) * kSectorSize - kMapEdge, inside = coordinate - start;
        if (way > 0) return {start + kSectorSize, kSectorSize - inside};
        return {start - 1, inside};
    };
    const Border border_x = border_ahead(x, dx), border_z = border_ahead(z, dz);
    const bool is_x_first = dx != 0 && (dz == 0 || std::abs(dz) * border_x.distance < std::abs(dx) * border_z.distance);
    const s32 new_x = is_x_first ? border_x.place : x + (border_z.place - z) * dx / dz;
    const s32 new_z = is_x_first ? z + (border_x.place - x) * dz / dx : border_z.place;

    const s32 column = sector_cell(new_x), row = sector_cell(new_z);
    if (!is_sector_cell(column) || !is_sector_cell(row)) return {};
    point = {s16(new_x), s16(new_z)};
    return sectors + u32(8 * row + column);
}

// --- What stands in a sector ---------------------------------------------------------------------------

void eng_sector_add_outline(Ptr<Sector> sector, u32, Ptr<OutlineChunk> chunk) {
    const Ptr<SectorItem> item = free_items->first.as<SectorItem>();
    if (!item) {
        log_once("sector items", "sectors: more than %u pieces of outlines\n", kItems);
        return;
    }
    eng_dlist_remove(free_items, item);
    item->chunk = chunk;
    eng_dlist_push(FIELD(sector, outlines), item);
}

void eng_sector_link(Ptr<Sector> sector, u32 category, Ptr<WorldObject> object) {
    if (!has_list(category)) return;
    const Ptr<WorldObject> old_first = sector->first[category];
    if (old_first) old_first->previous = object;
    object->next = old_first;
    object->previous = {};
    sector->first[category] = object;
    ++sector->counts[category];
}

void eng_sector_unlink(CpuState& cpu, Ptr<Sector> sector, Ptr<WorldObject> object) {
    const u32 category = object_category(cpu, object);
    if (!has_list(category)) return;
    const Ptr<WorldObject> previous = object->previous, next = object->next;
    if (previous) previous->next = next;
    else sector->first[category] = next;
    if (next) next->previous = previous;
    --sector->counts[category];
}

u32 eng_sector_count(Ptr<Sector> sector, u32 category) {
    return category < std::size(sector->counts) ? sector->counts[category] : 0u;
}

static const TranslatedFunctions functions(kEng, {
    {0x80069E00, translated<eng_sectors_clear>},
    {0x80069E8C, translated<eng_sector_at>},
    {0x80069F08, translated<eng_sector_at_clamped>},
    {0x8006A41C, translated<write_sectors_around>},
    {0x8006BA1C, translated<write_sector_step>},
    {0x8006C0BC, translated<write_sector_range>},
    {0x8006C278, translated<eng_sector_statics>},
    {0x8006C3A8, translated<eng_sector_outline_destruct>},
    {0x8006C3D0, construct_statics<eng_sector_statics>},
    {0x8006C3F4, destroy_statics<eng_sector_statics>},
    {0x8006C418, translated<eng_sector_reset>},
    {0x8006C448, translated<eng_sector_add_outline>},
    {0x8006C4A8, translated<eng_sector_link>},
    {0x8006C500, translated<eng_sector_unlink>},
    {0x8006C72C, translated<eng_sector_count>},
});
