#include "battle/weapons/types.h"

#include "battle/blocks/contents.h"
#include "battle/level/entries.h"
#include "battle/level/map.h"
#include "battle/map_objects/map_object_type.h"
#include "battle/models/motions.h"
#include "battle/teams/start.h"
#include "sys/match_settings.h"
#include "tests/recompiled/battle_fixture.h"

#include <vector>

namespace {

struct WeaponTypes : BattleFixture {
    const Ptr<WeaponTypeFile> weapons = make<Ram<u8>>(4 + 89 * sizeof(WeaponTypeData)).as<WeaponTypeFile>();
    const Ptr<ShotTypeFile> shots = make<Ram<u8>>(4 + 83 * (sizeof(ShotTypeData) + 4)).as<ShotTypeFile>();

    WeaponTypes() {
        weapons->count = 89;
        shots->count = 83;
        for (u32 kind = 0; kind < 83; ++kind) shots->kinds[kind].next_kind = -1;
        const Ptr<LevelBlock> block = make<LevelBlock>(10);
        block->more_kinds = sizeof(LevelBlock);
        *level_block = block;
    }

    static void name_unit(u32 kind, s16 weapon) {
        const Ptr<PlacedUnitList> units = level_section<PlacedUnitList>(&LevelBlock::more_kinds);
        (units + 1).as<PlacedUnitEntry>()[units->count].kind = u16(kind);
        ++units->count;
        unit_types[kind] = make<UnitType>();
        unit_types[kind]->weapon = weapon;
    }
    static void name_map_object(u16 id, s16 other, s16 first, s16 second) {
        *map_object_spawns = make<MapObjectSpawn>(id + 1);
        *map_object_spawn_count = id + 1;
        for (u16 i = 0; i <= id; ++i) (*map_object_spawns)[i].id = i;
        map_object_types[id] = make<MapObjectType>();
        map_object_types[id]->other_weapon = other;
        map_object_types[id]->weapons[0] = first;
        map_object_types[id]->weapons[1] = second;
    }
    static void name_toy(u32 slot, s32 category, s32 value) {
        level_slots[slot] = make<LevelEntry>();
        level_slots[slot]->category = category;
        level_slots[slot]->value = value;
    }
    std::vector<u32> built() const {
        game_weapon_types_build(weapons);
        std::vector<u32> numbers;
        for (u32 i = 0; i < *weapon_type_count; ++i) {
            numbers.push_back((*weapon_type_records)[i].number);
            EXPECT_EQ(weapon_types[numbers.back()], *weapon_type_records + i);
        }
        return numbers;
    }
};

TEST_F(WeaponTypes, AreThoseThatTheMatchNames) {
    match_settings->type = kMatchDeathmatch;
    match_settings->level = 30;
    name_toy(17, kEntryWeapon, 20);
    name_toy(3, kEntryUnit, 5);
    name_unit(5, 21);
    name_unit(6, -1);
    name_unit(7, 20);
    name_unit(8, 23);
    name_map_object(2, 12, -1, 12);
    EXPECT_EQ(built(), (std::vector<u32>{40, 73, 82, 0, 20, 21, 12, 23}));
    EXPECT_FALSE(weapon_types[1]);
}

TEST_F(WeaponTypes, StopWhereALevelNamesTooMany) {
    name_unit(1, 89);
    for (s16 i = 0; i < 50; ++i) name_unit(2 + u32(i), i);
    EXPECT_EQ(built().size(), 40u);
}

TEST_F(WeaponTypes, TakeTheirNumbersFromTheDisc) {
    WeaponTypeData& data = weapons->types[60];
    data.spread = 0x10000;
    data.recoil = 1024;
    data.range = 5;
    data.shot_speed = 77;
    name_unit(1, 60);
    built();
    const WeaponType& type = *weapon_types[60];
    EXPECT_EQ(type.flags, kWeaponTypeSpreads | kWeaponTypeAimsAtBody | kWeaponTypeShotsGlow);
    EXPECT_EQ(type.spread, 0) << "the low half alone";
    EXPECT_EQ(type.recoil, 0) << "wraps";
    EXPECT_EQ(type.shot_speed, 77);
}

TEST_F(WeaponTypes, BringTheirHoldersMotions) {
    eng_motions_init();
    eng_motions_create();
    *first_weapon_motion = 30;
    for (const s16 weapon : {56, 58, 59, 37}) name_unit(u32(weapon) - 30, weapon);
    built();
    for (const u32 weapon : {56, 58, 59, 37}) weapon_types[weapon]->has_data = 1;
    weapon_types[59]->motion = 9;
    game_weapon_types_take_motions();
    EXPECT_EQ(weapon_types[56]->first_motion->last_frame, 5);
    EXPECT_EQ(weapon_types[58]->first_motion->last_frame, 4);
    EXPECT_EQ(weapon_types[58]->carrying_motion->walk_start, 20);
    EXPECT_EQ(weapon_types[58]->first_motion->next->data, 30);
    EXPECT_EQ(weapon_types[59]->trigger_frame, 7);
    EXPECT_FALSE(weapon_types[59]->carrying_motion || weapon_types[59]->first_motion->next);
    EXPECT_FALSE(weapon_types[37]->first_motion);
    EXPECT_EQ(weapon_motion_pool->used, 2u) << "what the last one did not need came back";
}

TEST_F(WeaponTypes, ShootWithWhatTheyAndTheirShotsNeed) {
    weapons->types[10].shot_kind = 50;
    weapons->types[11].shot_kind = 51;
    shots->kinds[50].next_kind = 51;
    shots->kinds[50].fuse = -1;
    shots->kinds[51].radius = 321;
    const Ptr<Ram<u32>> guidance = (FIELD(shots, kinds) + 83).as<Ram<u32>>();
    guidance[50] = 3;
    guidance[51] = 4;
    name_unit(1, 10);
    name_unit(2, 11);
    built();
    match_settings->level = 22;
    game_shot_types_build(shots);
    std::vector<u32> kinds;
    for (u32 i = 0; i < *shot_type_count; ++i) kinds.push_back((*shot_type_records)[i].number);
    EXPECT_EQ(kinds, (std::vector<u32>{72, 5, 22, 51, 50}));
    EXPECT_EQ(weapon_types[10]->shot, shot_types[50]);
    EXPECT_EQ(shot_types[50]->flags, 0u);
    EXPECT_FALSE(shot_types[50]->has_fuse);
    EXPECT_EQ(shot_types[51]->flags, kShotKindBurstsOnHit);
    EXPECT_EQ(shot_types[51]->sound_class, 5) << "it has a fuse";
}

}  // namespace
