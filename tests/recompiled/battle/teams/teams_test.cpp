#include "battle/blocks/bases.h"
#include "battle/teams/members.h"
#include "battle/teams/searches.h"
#include "console/six_player_mode.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

constexpr u32 kItem = 5;

struct Teams : UnitFixture {
    Teams() {
        *team_count = 8;
        *level_teams = 4;
    }
    Ptr<Unit> join(u32 team, s16 x = 0, s16 z = 0) {
        const Ptr<Unit> unit = make_unit(team);
        unit->position.set(x, 0, z);
        EXPECT_TRUE(eng_team_add_member(teams + team, unit));
        return unit;
    }
};

TEST_F(Teams, MembersFollowOneAnother) {
    EXPECT_FALSE(eng_team_first_member(teams));
    const Ptr<Actor> first = join(0), second = join(0), third = join(0), stranger = make_unit();
    EXPECT_EQ(eng_team_first_member(teams), third);
    EXPECT_EQ(eng_team_next_member(teams, third), second);
    EXPECT_EQ(eng_team_next_member(teams, first), third);
    EXPECT_EQ(eng_team_next_member(teams, stranger), stranger);
    for (int i = 0; i < 3; ++i) join(0);
    EXPECT_FALSE(eng_team_add_member(teams, stranger)) << "six are enough";
    EXPECT_FALSE(eng_team_add_enemy(teams, teams)) << "its own enemy";
    EXPECT_TRUE(eng_team_add_ally(teams, teams));
}

TEST_F(Teams, WithoutMembersHaveNoEnemiesUnlessNewUnitsCome) {
    for (const u32 type : {kMatchStory, kMatchDeathmatch, kMatchCapture, kMatchDomination, kMatchBombs}) {
        match_settings->type = MatchType(type);
        for (u32 team = 0; team < 8; ++team) eng_team_init(teams + team, team);
        const Ptr<Unit> unit = join(1), last = join(1);
        teams[1].leader = last;
        teams[1].builder = last;
        for (const u32 enemy : {0, 7}) eng_team_add_enemy(teams + enemy, teams + 1);
        EXPECT_TRUE(eng_team_remove_member(teams + 1, unit));
        EXPECT_FALSE(eng_team_remove_member(teams + 1, unit));
        EXPECT_EQ(teams[7].enemy_slots.used, 1u) << "one is left";
        EXPECT_TRUE(eng_team_remove_member(teams + 1, last));
        EXPECT_EQ(teams[7].enemy_slots.used, type >= kMatchCapture ? 1u : 0u) << type;
        EXPECT_FALSE(teams[1].leader || teams[1].builder);
    }
}

TEST_F(Teams, LeadWithTheMostPoints) {
    *team_count = 3;
    teams[1].score = teams[2].score = 5;
    EXPECT_EQ(eng_team_with_most_points(), teams + 1);
    eng_team_add_points(teams + 2, 1, false);
    EXPECT_EQ(eng_team_with_most_points(), teams + 1) << "points count in some matches only";
    eng_team_add_points(teams + 2, 1, true);
    EXPECT_EQ(eng_team_with_most_points(), teams + 2);
}

TEST_F(Teams, KnowTheirEnemiesCarriersAndBuildings) {
    const Ptr<Actor> unit = join(1);
    const Ptr<MapObject> carrier = make<MapObject>();
    const Ptr<Scenery> building = make<Scenery>();
    teams[1].base = bases;
    bases->building = building;
    building->flags = kSceneryIsBuilding;
    const auto answers = [&] {
        return std::vector<bool>{
            eng_team_is_enemys_unit(teams, unit),         eng_team_is_enemys_carrier(teams, carrier),
            eng_team_is_enemys_building(teams, building), eng_team_is_allys_unit(teams, unit),
            eng_team_is_allys_carrier(teams, carrier),    eng_team_is_allys_building(teams, building)};
    };
    EXPECT_EQ(answers(), (std::vector<bool>{0, 0, 0, 0, 0, 0}));
    eng_team_add_enemy(teams, teams + 1);
    EXPECT_EQ(answers(), (std::vector<bool>{1, 0, 1, 0, 0, 0})) << "nobody drives";
    carrier->driver = unit;
    EXPECT_EQ(answers(), (std::vector<bool>{1, 1, 1, 0, 0, 0}));
    eng_team_remove_enemy(teams, teams + 1);
    eng_team_add_ally(teams, teams + 1);
    EXPECT_EQ(answers(), (std::vector<bool>{0, 0, 0, 1, 1, 1}));
    EXPECT_TRUE(eng_team_is_own_carrier(teams + 1, carrier) && eng_team_is_own_building(teams + 1, building));
}

TEST_F(Teams, FindTheNearestUnitThatIsInPlay) {
    const Ptr<Unit> seeker = join(0), far = join(1, 300, 0), tie = join(1, 0, 300), near = join(1, 100, 0);
    const auto nearest = [&](s32 detail) {
        return eng_nearest_member_of_teams(cpu, seeker, FIELD(teams, enemies), FIELD(teams, enemy_slots), detail);
    };
    eng_team_add_enemy(teams, teams + 1);
    EXPECT_EQ(nearest(-1), near);
    EXPECT_EQ(nearest(9), Ptr<Actor>{}) << "of no such kind";
    near->inflation = 1;
    EXPECT_EQ(nearest(-1), tie) << "of two the one that joined last";
    EXPECT_EQ(eng_nearest_unit_of_kind(cpu, seeker, object_detail(cpu, near), -1), near);
    near->state = tie->state = kActorIsDead;
    EXPECT_EQ(eng_nearest_unit_of_kind(cpu, seeker, object_detail(cpu, near), -1), far);
    const Ptr<Unit> beyond = join(5, -25536, 0);
    EXPECT_EQ(eng_nearest_prize(teams, FIELD(seeker, position)), beyond) << "the first of team 5 for team 1";
    *team_count = 5;
    EXPECT_FALSE(eng_nearest_prize(teams, FIELD(seeker, position)));
}

TEST_F(Teams, OfSixPlayersHaveTheirPrizesBehindThem) {
    six_player_mode = true;
    join(4);
    const Ptr<Actor> first = join(6), second = join(7);
    EXPECT_EQ(eng_team_prize(teams), first);
    EXPECT_EQ(eng_team_prize(teams + 1), second);
    EXPECT_FALSE(eng_team_prize(teams + 2));
    six_player_mode = false;
}

// Wherever the builder comes from and whatever stands there: it stands outside the building, beside a free cell of it.
TEST_F(Teams, BuildersStandBesideTheBuilding) {
    const Ptr<TeamBase> base = bases;
    base->grid_x = base->grid_z = 1024;
    teams->base = base;
    teams->building_item = kItem;
    const Ptr<Unit> builder = join(0);
    const Ptr<UnitMind> mind = make<UnitMind>();
    u32 planned = 0;
    for (u32 i = 0; i < 4000; ++i) {
        const s32 columns = 1 + (i & 1), rows = 1 + (i >> 1 & 1), layer = 1 + (i >> 2 & 1);
        footprints[kItem] = u32(columns | layer << 2 | rows << 4);
        const u32 taken = sdk_rand();
        for (u32 cell = 0; cell < 27; ++cell) base->cells[cell] = {cell < 9 ? taken >> cell & 1 : 0};
        builder->position.x = s16(sdk_rand() % 4096 - 512);
        builder->position.z = s16(sdk_rand() % 4096 - 512);
        eng_team_build_plan(cpu, teams, builder, mind);
        if (mind->build_cell == -1) continue;
        ++planned;
        const s32 column = mind->build_cell % 3, row = mind->build_cell % 9 / 3;
        ASSERT_EQ(mind->build_cell / 9 + 1, layer);
        ASSERT_TRUE(column < columns && row < rows);
        ASSERT_TRUE(layer == 2 || !base->cells[u32(+mind->build_cell)]);
        const s32 stands_x = (mind->goal_point.x - 1024 - 128) / 256,
                  stands_z = (mind->goal_point.z - 1024 - 128) / 256;
        ASSERT_TRUE(stands_x < 0 || stands_x >= columns || stands_z < 0 || stands_z >= rows);
        ASSERT_EQ(std::abs(stands_x - column) + std::abs(stands_z - row), 1);
    }
    EXPECT_GT(planned, 1000u);
}

// The same choice as a table of masks says it: bit d stands for direction d.
struct Plan {
    s32 cell, next, x, z;
    bool operator==(const Plan&) const = default;
};
Plan plan_by_masks(const TeamBase& base, s32 columns, s32 layer, s32 rows, s32 dx, s32 dz) {
    const auto c = [&](u32 cell) { return base.cells[cell].get().address != 0; };
    u32 mask = 0xFF;
    if (layer == 1) {
        if (c(0)) mask = 0xEE;
        if (c(1)) mask &= 0xBD;
        if (c(3)) mask &= 0xDB;
        if (c(4)) mask &= 0x77;
    } else if (columns == 2 && rows == 2) {
        if (c(9) && c(10)) mask = 0xAF;
        if (c(12) && c(13)) mask &= 0x5F;
        if (c(9) && c(12)) mask &= 0xFA;
        if (c(10) && c(13)) mask &= 0xF5;
    } else if (columns == 2) {
        if (c(9)) mask = 0xFA;
        if (c(10)) mask &= 0xF5;
    }
    if (columns == 1) {
        const u32 old = mask;
        mask = (old & 0x50) == 0x50 ? old & 0xF5 : old & 0xA5;
        if ((old & 0xA0) != 0xA0) mask &= 0x5F;
    }
    if (rows == 1) {
        const u32 old = mask;
        mask = (old & 0x05) == 0x05 ? old & 0x5F : old & 0x5A;
        if ((old & 0x0A) != 0x0A) mask &= 0xF5;
    }
    if (layer >= 2 && (rows < 2 || columns < 2)) {
        if (rows == 1 && c(3)) mask &= 0xDB;
        if (columns == 1 && c(1)) mask &= 0xBD;
        if (c(4)) mask &= 0x77;
    }
    constexpr u32 kOrders[2][2][2] = {{{0x45012367, 0x54230176}, {0x67103245, 0x76321054}},
                                      {{0x01456723, 0x23547601}, {0x10674532, 0x32765410}}};
    for (u32 order = kOrders[std::abs(dx) < std::abs(dz)][dx < 0][dz < 0]; order != 0; order >>= 4) {
        const u32 d = order & 15;
        if (!(mask >> d & 1)) continue;
        s32 x = 128, z = 128, column = 0, row = 0;
        if (d & 4) {
            x += d & 2 ? 256 * columns : -256;
            if (d & 2) column = columns - 1;
            if (d & 1) z += 256, row = 1;
        } else {
            z += d & 2 ? 256 * rows : -256;
            if (d & 2) row = rows - 1;
            if (d & 1) x += 256, column = 1;
        }
        const s32 cell = 9 * (layer - 1) + 3 * row + column;
        if (layer != 2 || !c(u32(cell))) return {cell, cell, x, z};
        return {18 + 3 * row + column, d & 4 ? 9 + 3 * row + 1 - column : 9 + 3 * (1 - row) + column, x, z};
    }
    return {-1, 0, 0, 0};
}

TEST_F(Teams, BuildersChooseTheirPlaceAsTheMasksSay) {
    const Ptr<TeamBase> base = bases;
    teams->base = base;
    teams->building_item = kItem;
    const Ptr<Unit> builder = join(0);
    const Ptr<UnitMind> mind = make<UnitMind>();
    for (u32 i = 0; i < 20000; ++i) {
        const s32 columns = 1 + (i & 1), rows = 1 + (i >> 1 & 1), layer = 1 + s32(i % 3);
        footprints[kItem] = u32(columns | layer << 2 | rows << 4);
        const u32 taken = sdk_rand() & sdk_rand();
        for (u32 cell = 0; cell < 27; ++cell) base->cells[cell] = {taken >> cell % 15 & 1};
        const s32 dx = s32(sdk_rand() % 9) - 4, dz = s32(sdk_rand() % 9) - 4;
        builder->position.set(s16(256 + dx), 0, s16(256 + dz));
        eng_team_build_plan(cpu, teams, builder, mind);
        Plan plan{mind->build_cell, mind->next_build_cell, mind->goal_point.x, mind->goal_point.z};
        if (plan.cell == -1) plan = {-1, 0, 0, 0};
        ASSERT_EQ(plan, plan_by_masks(*base, columns, layer, rows, dx, dz)) << i;
    }
}

TEST_F(Teams, ChooseAnotherFreeCellToBuildIn) {
    const Ptr<TeamBase> base = bases;
    EXPECT_EQ(eng_team_next_build_cell(cpu, teams), -1);
    teams->base = base;
    teams->building_item = kItem;
    footprints[kItem] = 2 | 2 << 2 | 1 << 4;  // cells 9 and 10
    EXPECT_EQ(eng_team_next_build_cell(cpu, teams), 9);
    EXPECT_EQ(eng_team_next_build_cell(cpu, teams), 10);
    base->cells[9] = {4};
    EXPECT_EQ(eng_team_next_build_cell(cpu, teams), 10) << "the only one";
    base->cells[10] = {4};
    EXPECT_EQ(eng_team_next_build_cell(cpu, teams), -1);
    EXPECT_EQ(teams->build_cell, -1);
}

TEST_F(Teams, StartWhatThePlayerChooses) {
    const Ptr<Unit> builder = join(0);
    teams->base = bases;
    teams->building_item = 4;
    eng_team_start_item(cpu, teams, builder);
    EXPECT_EQ(teams->building_item, 5);
    EXPECT_EQ(teams->announcer, builder);
    EXPECT_EQ(builder->builder_delay, 60);
    teams->building_item = 11;
    eng_team_start_item(cpu, teams, builder);
    EXPECT_EQ(teams->building_item, 0);
    EXPECT_FALSE(teams->builder);
}

}  // namespace
