#include "battle/models/motions.h"

#include "battle/weapons/weapon.h"
#include "sdk/random.h"
#include "tests/recompiled/battle_fixture.h"

#include <vector>

namespace {

constexpr u32 kCategoryFlags[] = {0x2, 0x4, 0x8, 0x10, 0x20, 0x40, 0x80, 0x100, 0x400, 0x1000, 0x2000, 0x4000};

struct Motions : BattleFixture {
    const Ptr<UnitType> profiles = make<UnitType>(10);
    const Ptr<MotionTable> table{make<Ram<u32>>(1000).address};
    const Ptr<MotionSetRow> sets{(table + 1).address};
    const Ptr<WeaponMotionRow> chains{(sets + 10).address};
    const Ptr<MotionEntryRow> entries{(chains + 10).address};

    Motions() {
        eng_motions_init();
        eng_motions_create();
        *kind_count = 10;
        table->sets = 10;
        table->chain_entries = 10;
        for (u32 kind = 0; kind < 10; ++kind) {
            unit_types[kind] = profiles + kind;
            profiles[kind].number = kind;
            profiles[kind].is_in_use = 1;
            profiles[kind].icon_kind = profiles[kind].model_number = -1;
            sets[kind].data = u16(kind);
        }
    }
    void add_entry(u32 kind, u32 row, u32 category, u32 flags = 0) {
        sets[kind].entries += 1;
        entries[row].flags = u16(kCategoryFlags[category] | flags);
        entries[row].first_frame = u16(row * 10);
        entries[row].last_frame = u16(row * 10 + 9);
    }
};

TEST_F(Motions, AreFoundByCategoryAndNumber) {
    std::vector<u32> expected[10][12];  // first frames
    for (u32 row = 0; row < 100; ++row) {
        const u32 kind = row / 10, category = row % 10 == 0 ? 3 : sdk_rand() % 12;
        if (row % 10 == 0) sets[kind].first_entry = u16(row);
        add_entry(kind, row, category);
        expected[kind][category].push_back(row * 10);
    }
    eng_motion_sets_build(cpu, table);
    for (u32 kind = 0; kind < 10; ++kind)
        for (u32 category = 0; category < 12; ++category) {
            const Ptr<MotionSet> set = profiles[kind].motions;
            const std::vector<u32>& list = expected[kind][category];
            ASSERT_EQ(set->counts[category], list.size());
            for (u16 i = 0; i < list.size(); ++i)
                ASSERT_EQ(eng_motion_of_category(set, i, u16(category))->first_frame, list[i]);
            const Ptr<MotionEntry> beyond = eng_motion_of_category(set, 50, u16(category));
            if (category == 9) ASSERT_FALSE(beyond);
            else ASSERT_EQ(beyond->first_frame, list.empty() ? expected[kind][3][0] : list[0]);
        }
}

TEST_F(Motions, ChainsGoWithWeapons) {
    const u16 flags[] = {0, 0x10, 0x11, 0x210};
    sets[4].chain_entries = 4;
    for (u32 i = 0; i < 4; ++i) {
        chains[i].flags = flags[i];
        chains[i].frames[0] = u16(i);
    }
    eng_motion_sets_build(cpu, table);
    const Ptr<MotionSet> set = profiles[4].motions;
    EXPECT_EQ(eng_motion_with_weapon(set, 1, 0)->first_frame, 2);
    EXPECT_FALSE(eng_motion_with_weapon(set, 2, 0));
    EXPECT_EQ(eng_motion_with_weapon(set, 0, 1)->data, 4);
    EXPECT_EQ(eng_motion_with_weapon(set, 1, 1)->data, 1) << "that of kind 1";
}

TEST_F(Motions, DataNumbersCountFromTheFirstOfTheLevel) {
    for (const u32 kind : {1u, 5u}) {
        sets[kind].first_entry = u16(kind * 2);
        add_entry(kind, kind * 2, 2);
        add_entry(kind, kind * 2 + 1, 2);
    }
    sets[3].body = kMotionSetIsShared;
    profiles[7].model_number = 5;
    profiles[8].is_in_use = 0;
    const Ptr<WeaponType> weapon = make<WeaponType>(2);
    weapon_types[86] = weapon;
    weapon_types[37] = weapon + 1;
    *first_unit_motion = 20;
    eng_motion_sets_build(cpu, table);
    EXPECT_EQ(profiles[3].motions, profiles[1].motions);
    EXPECT_EQ(profiles[7].motions, profiles[5].motions);
    EXPECT_FALSE(profiles[8].motions);

    eng_motion_sets_finish();
    EXPECT_EQ(profiles[1].motions->data, 21);
    EXPECT_EQ(profiles[5].motions->data, 25) << "once, though two kinds have them";
    EXPECT_EQ(eng_motion_of_category(profiles[5].motions, 1, 2)->data, 25);
    EXPECT_EQ(weapon->motion, 1);
    EXPECT_EQ(weapon->first_motion->data, 21);
    EXPECT_EQ(weapon[1].first_motion->data, 25);
    EXPECT_EQ(weapon[1].first_motion->first_frame, 110);
}

TEST_F(Motions, StopWhereThereIsNoRoomForMore) {
    sets[2].entries = 400;
    for (u32 i = 0; i < 400; ++i) entries[i].flags = 0x10;
    eng_motion_sets_build(cpu, table);
    EXPECT_EQ(profiles[2].motions->counts[3], 250);
}

}  // namespace
