#include "battle/level/map.h"
#include "battle/level/routes.h"
#include "battle/level/transit_zones.h"
#include "battle/objects/sectors.h"
#include "sdk/random.h"
#include "tests/recompiled/battle_fixture.h"

#include <cmath>

namespace {

struct LevelTables : BattleFixture {
    const Ptr<Ram<u32>> block = make<Ram<u32>>(4096);
    u32 used = sizeof(LevelBlock);

    LevelTables() { *level_block = block.as<LevelBlock>(); }
    // Half-words of a section; its place in the block is told by its offset in LevelBlock.
    void section(std::size_t offset, std::initializer_list<s32> values) {
        block[u32(offset / 4)] = used;
        write(block.address + used, values);
        used += u32(values.size() * 2 + 3) & ~3u;
    }
    static void write(u32 address, std::initializer_list<s32> values) {
        for (const s32 value : values) {
            *Ptr<Ram<u16>>{address} = u16(value);
            address += 2;
        }
    }
};

TEST_F(LevelTables, PathsAndRoutesKeepTheirPointsWhereTheyAre) {
    section(offsetof(LevelBlock, paths),
            {2, 0,  //
             1, 0, 100, 200, 0, 0, 0, 0, 2, 0, 300, 400, 0, 0, 0, 0, 500, 600, 0, 0, 0, 0});
    section(offsetof(LevelBlock, routes), {12,   0,  //
                                           2,    0, 1, 0, 1000, 1000, 0, 0, 0, 0,     1,    0, 1, 0, -1000,
                                           1000, 0, 0, 0, 0,    0,    0, 1, 0, -1000, 1000, 0, 0, 0, 0});
    call_at(cpu, 0x8007FBEC);  // when the engine is loaded
    eng_level_ways_load(cpu, make<Ram<u32>>());
    EXPECT_EQ(*path_count, 2u);
    EXPECT_EQ((*paths)[1].count, 2);
    EXPECT_EQ((*paths)[1].points[1].x, 500);
    EXPECT_EQ((*paths)[1].vtable.get(), path_vtable);
    EXPECT_EQ(*route_count, 10u) << "there is no room for more";
    EXPECT_EQ(routes[0].mode, 2u);
    EXPECT_EQ(routes[0].vtable.get(), route_vtable);
    EXPECT_FALSE(*outlines);

    EXPECT_EQ(eng_route_by_number(2), routes + 1);
    EXPECT_FALSE(eng_route_by_number(0));
    const Ptr<Point> place = make<Point>();
    place->set(-900, 0, 900);
    EXPECT_EQ(eng_route_nearest(place), routes + 1) << "of two at one place the first";
}

// A square building of 2000 units around the middle of the map, in one chunk.
struct Walls : LevelTables {
    const Ptr<Ram<u32>> data = make<Ram<u32>>(64);
    const Ptr<OutlineChunk> chunk{data.address + 76};

    Walls() {
        eng_sectors_clear();
        section(offsetof(LevelBlock, paths), {1, 0, 0, 0});
        section(offsetof(LevelBlock, routes), {0, 0});
        lay(0, 36, 3);
    }
    void lay(s32 path, s32 sector, s32 last_vertex) {
        write(data.address, {1, 0, 4, 1 | path << 8});
        write(data.address + 8,
              {-1000, 0, -1000, 0, 1000, 0, -1000, 0, 1000, 0, 1000, 0, -1000, 0, 1000, 0});       // corners
        write(data.address + 40, {0, 0, -4096, 0, 4096, 0, 0, 0, 0, 0, 4096, 0, -4096, 0, 0, 0});  // normals
        write(data.address + 72, {0, 0, sector, 4, 0x0100, 0, 0x0201, 0, last_vertex << 8 | 2, 0, 0x0003, 0});  // walls
    }
    Ptr<CrossingResult> fresh_result() {
        const Ptr<CrossingResult> result = make<CrossingResult>();
        result->near_fraction = 0xFFFF;
        return result;
    }
};

TEST_F(Walls, AreHandedToTheirSectors) {
    eng_level_ways_load(cpu, data);
    const Ptr<SectorItem> item = sectors[36].outlines.first.as<SectorItem>();
    EXPECT_EQ(item->chunk.get(), chunk);
    EXPECT_FALSE(item->next);
    EXPECT_EQ(chunk->outline, 0) << "the number of the outline now";
    EXPECT_EQ((*outlines)->path.get(), *paths);
}

TEST_F(Walls, ThatAreDamagedAreLeftOut) {
    lay(0, 64, 3);
    eng_level_ways_load(cpu, data);
    lay(0, 36, 4);
    eng_level_ways_load(cpu, data);
    lay(1, 36, 3);
    eng_level_ways_load(cpu, data);
    for (u32 i = 0; i < 64; ++i) EXPECT_FALSE(sectors[i].outlines.first);
    data[0] = 0x20000000;
    eng_level_ways_load(cpu, data);
    EXPECT_EQ(*outline_count, 0u);
}

TEST_F(Walls, StopWhoeverComesFromOutside) {
    eng_level_ways_load(cpu, data);
    const Ptr<Point> start = make<Point>(), movement = make<Point>(), out = make<Point>();
    u32 stopped = 0;
    for (u32 i = 0; i < 5000; ++i) {
        s32 numbers[4];
        for (s32& number : numbers) number = s32(sdk_rand() % 4000) - 2000;
        const auto [x, z, dx, dz] = numbers;
        start->set(s16(x), 0, s16(z));
        movement->set(s16(dx), 0, s16(dz));
        // Where it enters the square and where it leaves it
        const auto part = [](f64 from, f64 way) {
            if (way == 0) return std::abs(from) < 1000 ? std::pair(-1e9, 1e9) : std::pair(1e9, -1e9);
            const f64 a = (-1000 - from) / way, b = (1000 - from) / way;
            return std::pair(std::min(a, b), std::max(a, b));
        };
        const auto [x_from, x_to] = part(x, dx);
        const auto [z_from, z_to] = part(z, dz);
        const f64 from = std::max(x_from, z_from), to = std::min(x_to, z_to);
        const bool is_near_corner = std::abs(from - to) < 0.02,
                   is_near_end = std::abs(from) < 0.01 || std::abs(from - 1) < 0.01;
        if (is_near_corner || is_near_end) continue;
        const bool enters = from < to && from > 0 && from < 1;

        sys_heap_mark(kHeapBottom);
        const Ptr<CrossingResult> result = fresh_result();
        const s32 crossing = eng_outline_crossing(chunk, start, movement, out, result, false);
        EXPECT_EQ(crossing != 0x7FFFFFFF, enters) << x << ' ' << z << ' ' << dx << ' ' << dz;
        if (enters) {
            ++stopped;
            EXPECT_NEAR(crossing, from * 512, 3);
            EXPECT_NEAR(out->x, x + from * dx, 16);
            EXPECT_NEAR(out->z, z + from * dz, 16);
        }
        sys_heap_release(kHeapBottom);
    }
    EXPECT_GT(stopped, 200u);
}

TEST_F(Walls, AreLeftOnTheFarSide) {
    eng_level_ways_load(cpu, data);
    const Ptr<CrossingResult> result = fresh_result();
    const Ptr<Point> start = make<Point>(), movement = make<Point>();
    start->set(-2000, 0, 500);
    movement->set(4000, 0, 0);
    eng_outline_crossing(chunk, start, movement, make<Point>(), result, true);
    EXPECT_EQ(result->near_edge.get(), FIELD(chunk, edges) + 3);
    EXPECT_EQ(result->near_fraction, 128);
    EXPECT_EQ(result->near_place, 128);
}

// --- Transit zones ---------------------------------------------------------------------------------

struct Zones : LevelTables {
    Zones() {
        section(offsetof(LevelBlock, transit_zones), {3, 0,                            //
                                                      0, 0x100, 5,   9,   5,   9,      //
                                                      0, 0x000, 20,  20,  25,  25,     // asleep
                                                      0, 0x100, 120, 120, 300, 300});  // beyond the map's edge
    }
};

TEST_F(Zones, AreFoundByCells) {
    eng_transit_zones_load(cpu);
    const Ptr<TransitZone> zone = *transit_zones;
    EXPECT_EQ(eng_transit_zone_at(5, 9), zone);
    EXPECT_FALSE(eng_transit_zone_at(5, 10));
    EXPECT_FALSE(eng_transit_zone_at(22, 22));
    EXPECT_FALSE(eng_transit_zone_at(u16(-1), 9));
    EXPECT_EQ(eng_transit_zone_in_cells(7, 11, 2, 3), zone);
    EXPECT_FALSE(eng_transit_zone_in_cells(7, 8, 2, 3));
    const Ptr<Point> place = make<Point>();
    EXPECT_EQ(eng_transit_zone_nearest(place), zone) << "the nearer one is asleep";

    *Ptr<Ram<u32>>{eng_level_block_section(offsetof(LevelBlock, transit_zones))} = 0x30000;
    eng_transit_zones_load(cpu);
    EXPECT_EQ(*transit_zone_count, 0u) << "damaged";
}

TEST_F(Zones, HaveTheirDoorWhereTheGroundIsLowest) {
    const Ptr<Point> place = make<Point>();
    eng_transit_zones_load(cpu);
    const Ptr<TransitZone> zone = *transit_zones;
    EXPECT_EQ(zone->door_heading, 0u) << "flat";
    eng_transit_zone_centre(zone, place);
    EXPECT_EQ(place->x, -14976);
    EXPECT_EQ(place->z, -13952);

    struct Slope {
        s32 x, z;
        u32 heading;
        s32 door_x, door_z;
    };
    for (const auto& [x, z, heading, door_x, door_z] :
         {Slope{10, 0, 1024, -14848, -13952}, Slope{-10, 0, 3072, -15104, -13952}, Slope{0, 10, 0, -14976, -13824},
          Slope{0, -10, 2048, -14976, -14080}}) {
        for (u32 i = 0; i < kCornersAcross * kCornersAcross; ++i)
            (*ground_vertices)[i].height = s16(s32(i % kCornersAcross) * x + s32(i / kCornersAcross) * z);
        eng_transit_zones_load(cpu);
        const Ptr<TransitZone> sloping = *transit_zones;
        EXPECT_EQ(sloping->door_heading, heading);
        eng_transit_zone_exit(sloping, place);
        EXPECT_EQ(place->x, door_x);
        EXPECT_EQ(place->z, door_z);
    }
}

}  // namespace
