#include "battle/minds/tasks/tasks.h"

#include "battle/minds/tasks/classes.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct Tasks : BattleFixture {
    Tasks() {
        game_task_pool_reset();
        game_task_pool_init();
    }
    void load(std::initializer_list<u32> file) {
        const u32 address = make<Ram<u32>>(u32(file.size())).address;
        words(address, file);
        game_task_table_load(cpu, {address});
    }
};

TEST_F(Tasks, AreMadeFromTheLevelsTable) {
    load({2, 2, 0x00010005, 1,        //
          10, 72, 2, 7, 0xBAD, 2000,  //
          11, 73, 0, 8, 0xBAD, 0});
    const Ptr<TaskEntry> entry = *task_entries;
    EXPECT_EQ(entry[0].children[0], 5u);
    EXPECT_EQ(entry[0].second_parameter, 2000u);
    EXPECT_FALSE(entry[1].children);

    const Ptr<Task> parent = game_task_construct_bound(game_task_alloc(0), 0, {});
    const Ptr<Task> leaf = game_task_construct_bound(game_task_alloc(0), 1, {});
    EXPECT_EQ(parent->status, kTaskIsUnplanned);
    EXPECT_EQ(leaf->status, kTaskIsUnplanned | kTaskIsLeaf);
    EXPECT_EQ(leaf->slot, 1u);
    game_task_destruct(cpu, parent, 1);
    EXPECT_EQ(game_task_alloc(0), parent) << "its element is free again";
}

TEST_F(Tasks, OfADamagedTableHaveNoMoreChildrenThanThereAre) {
    load({1, 1, 3, 0, 0, 0xFFFFFF, 0, 0, 0});
    EXPECT_EQ((*task_entries)->child_count, 1u);
    load({0x0CCCCCCD, 0});  // whose sizes wrap around
    EXPECT_EQ(*task_entry_count, 0u);
    load({1, 0x80000001, 3, 0, 0, 0xFFFFFF, 0, 0, 0});
    EXPECT_EQ(*task_entry_count, 0u);
}

// --- Classes ---------------------------------------------------------------------------------------

TEST_F(Tasks, HaveTheClassThatTheirNumberStandsFor) {
    load({4, 0, 0, 0, 0, 0, 0, 0, 0, 6, 0, 0, 0, 0, 0, 300, 0, 0, 0, 0, 0, 7, 0, 0, 0, 0});
    const Ptr<Unit> unit = make<Unit>();
    unit->way_around.point = 200;
    const Ptr<UnitMind> mind = FIELD(unit, mind);
    mind->unit = unit;
    const Ptr<Task> parent = game_task_construct_bound(game_task_alloc(0), 0, mind);

    const Ptr<Task> older = game_task_create(cpu, parent, 1), newer = game_task_create(cpu, parent, 2);
    EXPECT_EQ(older->vtable, choose_goal_task_vtable);
    EXPECT_EQ(newer->vtable, task_vtable);
    EXPECT_EQ(newer->mind, mind);
    EXPECT_EQ(parent->child, newer);
    EXPECT_EQ(newer->next, older);
    EXPECT_EQ(eng_tree_parent(older), parent);
    EXPECT_FALSE(older->parent);

    const Ptr<Point> place = make<Point>();
    EXPECT_FALSE(game_task_create_at(cpu, parent, 1, place, true)) << "its number leads nowhere";
    EXPECT_EQ(place->rest, 200);
    EXPECT_FALSE(game_task_create_about(cpu, parent, 1, unit));
    EXPECT_FALSE(game_task_create(cpu, parent, 4)) << "beyond the table";
    for (u32 i = task_pool->used; i < 960; ++i) EXPECT_TRUE(game_task_create(cpu, parent, 0));
    EXPECT_FALSE(game_task_create(cpu, parent, 0)) << "all are in use";
}

}  // namespace
