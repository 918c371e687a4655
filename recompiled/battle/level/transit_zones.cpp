#include "battle/level/transit_zones.h"

#include "battle/ground/queries.h"
#include "battle/level/map.h"
#include "battle/level/tables.h"

#include <algorithm>

namespace {

constexpr s32 kCell = 256, kMapStart = -0x4000, kLastCell = 127;

s16 world(s32 cell) { return s16(cell * kCell + kMapStart); }
s16 middle(s32 first, s32 last) { return s16((first + last + 1) * kCell / 2 + kMapStart); }

Ptr<TransitZone> first_active(auto fits) {
    if (!*transit_zones) return {};
    for (u32 i = 0; i < *transit_zone_count; ++i) {
        const Ptr<TransitZone> zone = *transit_zones + i;
        if (zone->is_active && fits(*zone)) return zone;
    }
    return {};
}

}  // namespace

// Makes a zone of its 12 bytes: marks its cells, finds its exit.
// The door is on the side where the ground lies lowest; a larger height is lower.
static void eng_transit_zone_setup(CpuState& cpu, Ptr<TransitZone> zone, Ptr<Ram<u32>> data) {
    cpu_enter(cpu);
    sys_copy32({zone.address}, data, 3);
    zone->unread = zone->unread2 = 0;
    zone->unread3 = 1;
    for (s32 x = std::max<s32>(zone->first_column, 0); x <= std::min<s32>(zone->last_column, kLastCell); ++x)
        for (s32 z = std::max<s32>(zone->first_row, 0); z <= std::min<s32>(zone->last_row, kLastCell); ++z) {
            cpu_turn(cpu);
            eng_ground_protect_cell(world(x), world(z), true);
        }

    const s32 x = middle(zone->first_column, zone->last_column), z = middle(zone->first_row, zone->last_row);
    constexpr s32 kAside = kCell / 2;
    const s16 right = ground_height_at(x + kAside, z), left = ground_height_at(x - kAside, z);
    const s16 ahead = ground_height_at(x, z + kAside), behind = ground_height_at(x, z - kAside);
    if (std::max(ahead, behind) < std::max(right, left)) zone->door_heading = right < left ? 3072 : 1024;
    else zone->door_heading = ahead < behind ? 2048 : 0;
}

void eng_transit_zones_load(CpuState& cpu) {
    cpu_enter(cpu);
    const Ptr<Ram<u32>> section{eng_level_block_section(offsetof(LevelBlock, transit_zones))};
    constexpr u32 kMostZones = 256;  // the ways of tasks name them by a byte
    u32 count = section[0];
    if (count > kMostZones) {
        log_printf("level: %u transit zones are damaged data\n", count);
        count = 0;
    }
    *transit_zones = level_table<TransitZone>(count, "transit zones");
    *transit_zone_count = count;
    for (u32 i = 0; i < count; ++i) eng_transit_zone_setup(cpu, *transit_zones + i, section + (1 + 3 * i));
}

Ptr<TransitZone> eng_transit_zone_at(u16 column, u16 row) {
    return eng_transit_zone_in_cells(column, row, column, row);
}

Ptr<TransitZone> eng_transit_zone_in_cells(u16 column, u16 row, u16 other_column, u16 other_row) {
    const auto [first_column, last_column] = std::minmax(column, other_column);
    const auto [first_row, last_row] = std::minmax(row, other_row);
    return first_active([=](const TransitZone& zone) {
        return zone.first_column <= last_column && zone.last_column >= first_column && zone.first_row <= last_row &&
               zone.last_row >= first_row;
    });
}

void eng_transit_zone_centre(Ptr<TransitZone> zone, Ptr<ShortVector> out) {
    out->set(middle(zone->first_column, zone->last_column), 0, middle(zone->first_row, zone->last_row));
}

void eng_transit_zone_exit(Ptr<TransitZone> zone, Ptr<ShortVector> out) {
    eng_transit_zone_centre(zone, out);
    switch (zone->door_heading) {
        case 0: out->z = world(zone->last_row + 1); break;
        case 1024: out->x = world(zone->last_column + 1); break;
        case 3072: out->x = world(zone->first_column); break;
        default: out->z = world(zone->first_row);
    }
    out->y = eng_ground_height(out);
}

Ptr<TransitZone> eng_transit_zone_nearest(Ptr<ShortVector> position) {
    Ptr<TransitZone> nearest{};
    u32 least = ~0u;
    for (u32 i = 0; i < *transit_zone_count; ++i) {
        const Ptr<TransitZone> zone = *transit_zones + i;
        if (!zone->is_active) continue;
        const s32 x = s16(position->x - middle(zone->first_column, zone->last_column));
        const s32 z = s16(position->z - middle(zone->first_row, zone->last_row));
        const u32 distance = u32(x * x) + u32(z * z);
        if (distance >= least) continue;
        least = distance;
        nearest = zone;
    }
    return nearest;
}

static const TranslatedFunctions functions(kEng, {
    {0x80080520, translated<eng_transit_zones_load>},
    {0x800805F4, translated<eng_transit_zone_at>},
    {0x80080694, translated<eng_transit_zone_in_cells>},
    {0x80080774, translated<eng_transit_zone_setup>},
    {0x80080A24, translated<eng_transit_zone_exit>},
    {0x80080B30, translated<eng_transit_zone_centre>},
    {0x80080B6C, translated<eng_transit_zone_nearest>},
});
