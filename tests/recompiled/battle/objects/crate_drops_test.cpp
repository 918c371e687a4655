#include "battle/objects/crate_drops.h"

#include "battle/blocks/contents.h"
#include "battle/level/content.h"
#include "battle/level/entries.h"
#include "battle/level/map.h"
#include "battle/objects/crates.h"
#include "battle/objects/scenery.h"
#include "battle/units/units.h"
#include "sys/match_settings.h"
#include "tests/recompiled/world_fixture.h"

#include <vector>

namespace {

struct CrateDrops : BattleFixture {
    static constexpr u32 kKinds = 4, kPoints = 7;
    const Ptr<CrateZoneRow> rows = make<CrateZoneRow>(8);
    const Ptr<Ram<u32>> kinds = make<Ram<u32>>(64);

    CrateDrops() {
        eng_crates_init();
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
    eng_crate_zones_create(3, rows, kinds);
    const auto run = [&](u32 zone) {
        *drop_clock = 0;
        return drops(zone, 1000);
    };
    EXPECT_EQ(run(0), (std::vector<u32>{60, 540}));
    *crate_zones_rest = 1;
    EXPECT_TRUE(drops(0, 1).empty());
    EXPECT_EQ(*drop_clock, 1000u);
    *crate_zones_rest = 0;
    eng_crate_zones_create(3, rows, kinds);
    EXPECT_EQ(run(1), (std::vector<u32>{90}));
    eng_crate_zones_create(3, rows, kinds);
    EXPECT_EQ(run(2), (std::vector<u32>{30, 60, 90, 120}));
    row(0, 0, 0, 0, 1, 1, true);
    eng_crate_zones_create(3, rows, kinds);
    EXPECT_EQ(run(0), (std::vector<u32>{1})) << "once, also at the very start";
}

TEST_F(CrateDrops, ZonesShareOutPointsAndKinds) {
    row(0, 0, 0, 0, 3, 1);
    row(1, 0, 0, 0, 2, 2);
    row(2, 0, 0, 0, 4, 20);
    kinds[1] = 3;
    kinds[2] = kKinds;  // there is no such entry
    eng_crate_zones_create(3, rows, kinds);
    const Ptr<CrateZone> zones = *crate_zones;
    EXPECT_EQ(zones[1].points[1].get(), *drop_points + 4);
    EXPECT_EQ(zones[1].kinds[0].get(), eng_level_entry(3));
    EXPECT_EQ(zones[1].kind_count, 1u);
    EXPECT_EQ(zones[2].point_count, 2u) << "the last ones";
    EXPECT_EQ(zones[2].kind_count, 15u);
    eng_crate_zones_create(8, rows, kinds);
    EXPECT_EQ(*crate_zone_count, 7u) << "no more than points";
}

// --- Crates that lie there or are thrown -----------------------------------------------------------

struct LevelCrates : WorldFixture {
    LevelCrates() {
        game_unit_pools_reset();
        eng_crates_init();
        const Ptr<LevelEntryList> entries{make<Ram<u32>>(1 + 3 * 85).address};
        entries->count = 85;
        eng_level_entries_create(entries);
        random_crate_entries[0] = eng_level_entry(kFirstRandomCrate);
        random_crate_entries[1] = eng_level_entry(kSecondRandomCrate);
        *crate_amounts = make<CrateAmount>();
        *scenery_count = 0;
    }
    static Ptr<PointList> spots(u32 count) {
        const Ptr<PointList> list{make<Ram<u32>>(1 + 2 * count).address};
        list->count = count;
        for (u32 i = 0; i < count; ++i) (FIELD(list, points) + i)->set(s16(100 * i), 0, 0);
        return list;
    }
    static std::vector<u32> used_spots() {
        std::vector<u32> found;
        for (const Ptr<Crate> crate : in_use(crate_pool, crates)) found.insert(found.begin(), crate->position.x / 100);
        return found;
    }
};

TEST_F(LevelCrates, LieAtTenOfSixtyOneSpots) {
    eng_crates_place_initial(cpu, spots(61));
    EXPECT_TRUE(used_spots().empty()) << "no mission";
    match_settings->is_mission = 1;
    match_settings->level = 1;
    eng_crates_place_initial(cpu, spots(61));
    const std::vector<u32> used = used_spots();
    ASSERT_EQ(used.size(), 10u);
    for (u32 i = 1; i < 5; ++i) {
        EXPECT_EQ(used[i], used[0] + 6 * i);
        EXPECT_EQ(used[5 + i], used[5] + 6 * i);
    }
    EXPECT_LT(used[0], 4u);
    EXPECT_LT(used[5] - 32, 4u);
    EXPECT_EQ(match_settings->has_crates, 1u);
    EXPECT_EQ(*starting_crates, 10);
}

TEST_F(LevelCrates, HideInWhatStandsThere) {
    match_settings->is_mission = 1;
    match_settings->level = 1;
    *scenery = make<Scenery>(2);
    *scenery_count = 2;
    for (u32 i = 0; i < 2; ++i) {
        CollisionShape& shape = (*scenery)[i].shape;
        shape.kind = kShapeCylinder;
        shape.round.radius_squared = 50 * 50;
        shape.centre.set(100, 0, 0);
    }
    eng_crates_place_initial(cpu, spots(3));
    EXPECT_EQ(used_spots(), (std::vector<u32>{0, 2}));
    EXPECT_EQ(*starting_crates, 3);
    EXPECT_TRUE((*scenery)[0].object_flags & kObjectOwesCrate);
    EXPECT_FALSE((*scenery)[1].object_flags & kObjectOwesCrate);
}

TEST_F(LevelCrates, AreThrownAroundABrokenBlock) {
    const Ptr<HoldingObject> breaker = make_object(kCategoryUnit);
    const Ptr<Point> place = make<Point>();
    breaker->strength = 100;
    eng_crates_scatter(cpu, breaker, place, 0);
    eng_crates_scatter(cpu, breaker, place, 3);
    std::vector<Ptr<Crate>> made;
    for (const Ptr<Crate> crate : in_use(crate_pool, crates)) made.push_back(crate);
    ASSERT_EQ(made.size(), 3u);
    EXPECT_EQ(made[0]->position.x, 0) << "the last one";
    EXPECT_NE(made[1]->position.x, 0);
    EXPECT_NEAR(made[1]->position.x, -made[2]->position.x, 1);
    EXPECT_NEAR(made[1]->position.z, -made[2]->position.z, 1);

    // Who is badly hurt gets the first kind more often.
    breaker->damage = 99;
    u32 first = 0;
    for (u32 i = 0; i < 200; ++i) {
        eng_crates_scatter(cpu, breaker, place, 1);
        first += crates[3].entry == eng_level_entry(kFirstRandomCrate);
        eng_pool_free(crate_pool, 3);
    }
    EXPECT_GT(first, 170u);
}

TEST_F(LevelCrates, OfTheLevelLieOnTheGround) {
    const Ptr<Ram<u32>> block = make<Ram<u32>>(64);
    *level_block = block.as<LevelBlock>();
    (*level_block)->placed_crates = 100;
    const Ptr<PresetCrateList> list{block.address + 100};
    list->count = 3;
    const Ptr<PresetCrate> presets = FIELD(list, crates);
    for (u32 i = 0; i < 3; ++i) presets[i].preset = s16(i * 6);  // there is no 12
    for (u32 slot = 0; slot < 18; ++slot) level_slots[slot] = eng_level_entry(u16(slot));
    eng_level_entry(6)->category = kEntryUnit;
    for (u32 i = 0; i < kCornersAcross * kCornersAcross; ++i) (*ground_vertices)[i].height = -300;
    const auto placed = [&](MatchType type) {
        eng_crates_init();
        match_settings->type = type;
        eng_preset_crates_place(cpu);
        return u32(crate_pool->used);
    };
    EXPECT_EQ(placed(kMatchDeathmatch), 0u);
    EXPECT_EQ(placed(kMatchStory), 1u);
    list->count = ~0u;
    EXPECT_EQ(placed(kMatchStory), 0u) << "damaged";
}

}  // namespace
