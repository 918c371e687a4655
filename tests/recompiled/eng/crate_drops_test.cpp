#include "eng/objects/crate_drops.h"

#include "eng/level/entries.h"
#include "eng/level/map.h"
#include "tests/recompiled/battle_fixture.h"

#include <vector>

namespace {

struct CrateDrops : BattleFixture {
    static constexpr u32 kKinds = 4, kPoints = 7;
    const Ptr<CrateZoneRow> rows = make<CrateZoneRow>(8);
    const Ptr<Ram<u32>> kinds = make<Ram<u32>>(64);

    CrateDrops() {
        eng_level_pool_init();
        const Ptr<LevelEntryList> entries{make<Ram<u32>>(1 + 3 * kKinds).address};
        entries->count = kKinds;
        eng_level_entries_create(entries);

        *level_block = make<LevelBlock>();
        const Ptr<Ram<u32>> points = make<Ram<u32>>(1 + kPoints);
        points[0] = kPoints;
        for (u32 i = 0; i < kPoints; ++i) points[1 + i] = i * 1000;
        (*level_block)->crate_drops = points.address - level_block->get().address;
        eng_crate_drops_init();
    }
    void row(u32 i, u32 period, u32 start, u32 end, u32 points, u32 kind_count, bool drops_once = false) {
        rows[i].drops_once = drops_once;
        rows[i].period = period;
        rows[i].start = start;
        rows[i].end = end;
        rows[i].point_count = points;
        rows[i].kind_count = kind_count;
    }
    // The frames in which a zone drops something.
    std::vector<u32> drops(u32 zone, u32 frames) {
        std::vector<u32> found;
        for (u32 i = 0; i < frames; ++i) {
            const u32 waited = (*crate_zones)[zone].since_last;
            eng_crate_drops_step(cpu);
            if ((*crate_zones)[zone].since_last < waited) found.push_back(*drop_clock);
        }
        return found;
    }
};

TEST_F(CrateDrops, FallByTheirTimetable) {
    row(0, 0, 2, 0, 1, 1);
    row(1, 0, 3, 0, 2, 2, true);
    row(2, u32(-15), 1, 4, 1, 1);
    eng_crate_zone_tables_create(3, rows, kinds);
    const auto run = [&](u32 zone) {
        *drop_clock = 0;
        return drops(zone, 1000);
    };
    EXPECT_EQ(run(0), (std::vector<u32>{60, 540}));
    *crate_zones_rest = 1;
    EXPECT_TRUE(drops(0, 1).empty());
    EXPECT_EQ(*drop_clock, 1000u);
    *crate_zones_rest = 0;
    eng_crate_zone_tables_create(3, rows, kinds);
    EXPECT_EQ(run(1), (std::vector<u32>{90}));
    eng_crate_zone_tables_create(3, rows, kinds);
    EXPECT_EQ(run(2), (std::vector<u32>{30, 60, 90, 120}));
}

TEST_F(CrateDrops, ZonesShareOutPointsAndKinds) {
    row(0, 0, 0, 0, 3, 1);
    row(1, 0, 0, 0, 2, 2);
    row(2, 0, 0, 0, 4, 20);
    kinds[1] = 3;
    kinds[2] = kKinds;  // there is no such entry
    eng_crate_zone_tables_create(3, rows, kinds);
    const Ptr<CrateZone> zones = *crate_zones;
    EXPECT_EQ(zones[1].points[1].get(), *drop_points + 4);
    EXPECT_EQ(zones[1].kinds[0].get(), eng_level_entry(3));
    EXPECT_EQ(zones[1].kind_count, 1u);
    EXPECT_EQ(zones[2].point_count, 2u) << "the last ones";
    EXPECT_EQ(zones[2].kind_count, 15u);
    eng_crate_zone_tables_create(8, rows, kinds);
    EXPECT_EQ(*crate_zone_count, 7u) << "no more than points";
}

}  // namespace
