#include "battle/level/entries.h"

#include "battle/blocks/contents.h"
#include "battle/hud/messages.h"
#include "battle/level/map.h"
#include "battle/units/unit_type.h"
#include "sys/files.h"
#include "sys/match_settings.h"
#include "tests/recompiled/battle_fixture.h"
#include "tests/recompiled/game_disc.h"

namespace {

struct Entries : BattleFixture {
    struct Source {
        s32 category, value, sprite;
    };
    static void create(std::initializer_list<Source> sources) {
        const Ptr<LevelEntryList> list{make<Ram<u32>>(1 + 3 * u32(sources.size())).address};
        list->count = u32(sources.size());
        Ptr<LevelEntrySource> next = FIELD(list, entries);
        for (const auto& [category, value, sprite] : sources) {
            next->category = category;
            next->value = value;
            next->sprite = s16(sprite);
            next = next + 1;
        }
        eng_level_entries_create(list);
    }
};

TEST_F(Entries, AreFoundByWhatTheyAre) {
    create({{kEntryCrate, 2, 5}, {kEntryUnit, 2, 5}, {kEntryUnit, 2, 5}, {kEntryCrate, 9, -1}});
    EXPECT_EQ(eng_level_entry(0)->value, 0);
    EXPECT_EQ(eng_level_entry_find(kEntryUnit, 2), eng_level_entry(2)) << "the last one";
    EXPECT_FALSE(eng_level_entry_find(kEntryWeapon, 2));
}

TEST_F(Entries, HaveIcons) {
    create({{kEntryCrate, 0, 5}, {kEntryCrate, 1, -1}, {kEntryUnit, 3, 20}, {kEntryWeapon, 11, 30}});
    eng_level_entries_load_crate_icons();
    EXPECT_EQ(eng_level_entry(0)->icon, 14);
    EXPECT_EQ(eng_level_entry(1)->icon, 8);
    EXPECT_EQ(eng_level_entry(1)->sprite, 0);

    const Ptr<UnitType> kind = make<UnitType>();
    kind->icon_kind = 11;
    unit_types[3] = kind;
    eng_level_entry(2)->icon = 77;
    for (u32 slot = 0; slot < 18; ++slot) level_slots[slot] = {};
    level_slots[3] = eng_level_entry(2);
    eng_level_entries_share_icons();
    EXPECT_EQ(eng_level_entry(3)->icon, 0) << "this slot does not count";
    level_slots[5] = eng_level_entry(2);
    eng_level_entries_share_icons();
    EXPECT_EQ(eng_level_entry(3)->icon, 77);
    EXPECT_EQ(eng_level_entry(3)->sprite, 20);
}

TEST_F(Entries, HaveNamesInMissions) {
    GameDisc disc;
    const std::string_view names =
        "heading\r\nfirst\r\nnobody's\r\na name that is longer than the place it has\r\nlast";
    disc.members[10] = {names.begin(), names.end()};
    disc.insert();
    sys_file_init(cpu, {0x80038F90});

    const auto load = [&] {
        create({{kEntryCrate, 0, 0},
                {kEntryWeapon, 6, 0},
                {kEntryWeapon, 7, 0},
                {kEntryCrate, 0, 0},
                {kEntryCrate, 0, 0}});
        level_slots[0] = eng_level_entry(2);
        eng_level_entries_load_names(cpu);
    };
    load();
    EXPECT_FALSE(eng_level_entry(0)->name);
    match_settings->is_mission = 1;
    load();
    EXPECT_EQ(letters(eng_level_entry(0)->name), "first\n");
    EXPECT_FALSE(eng_level_entry(1)->name);
    EXPECT_EQ(letters(eng_level_entry(2)->name), "a name that is longer than the ");
    EXPECT_EQ(letters(eng_level_entry(3)->name), "last");
    EXPECT_FALSE(eng_level_entry(4)->name) << "the file has ended";
}

TEST_F(Entries, AreAnnouncedWhenTheyAreFirstMet) {
    create({{kEntryCrate, 0, 0}, {kEntryWeapon, 6, 0}});
    const Text name{0x80100000};
    for (u32 i = 0; i < 2; ++i) eng_level_entry(u16(i))->name = name;
    const auto is_shown = [&](u16 number) {
        *next_message = {};
        eng_level_entry_announce(eng_level_entry(number), false);
        return next_message->get() == name;
    };
    EXPECT_FALSE(is_shown(0)) << "no mission";
    match_settings->is_mission = 1;
    EXPECT_TRUE(is_shown(1));
    EXPECT_FALSE(is_shown(1));
    EXPECT_TRUE(is_shown(0));
    EXPECT_TRUE(is_shown(0)) << "crates every time";
    eng_level_entry(0)->number = kFirstRandomCrate;
    EXPECT_FALSE(is_shown(0));
}

}  // namespace
