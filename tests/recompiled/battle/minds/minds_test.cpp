#include "battle/minds/minds.h"

#include "battle/match/match.h"
#include "battle/minds/memory.h"
#include "battle/minds/scoring/trees.h"
#include "battle/minds/tasks/classes.h"
#include "battle/minds/tasks/tasks.h"
#include "tests/recompiled/unit_fixture.h"

#include <string>

namespace {

std::vector<s32> scores;  // of the nodes
s32 leaf(Ptr<ScoringNode> node) {
    return scores.at((node.address - scoring_nodes->get().address) / sizeof(ScoringNode));
}

std::string done;  // by tasks, with the numbers of their entries
u32 last_act;
bool note(char what, Ptr<Task> task) {
    done += what;
    done += char('0' + task->entry_number);
    return true;
}
bool plan(Ptr<Task> task) {
    task->status &= ~kTaskIsUnplanned;
    return note('p', task);
}
bool act(Ptr<Task> task) {
    last_act = task->entry_number;
    return note('a', task);
}
bool is_done(Ptr<Task> task) { return last_act == task->entry_number; }

const TranslatedFunctions functions(kMain, {
    {0x80018B08, translated<leaf>},
    {0x80018B10, translated<plan>},
    {0x80018B18, translated<act>},
    {0x80018B20, translated<is_done>},
});

struct Minds : UnitFixture {
    const Ptr<Unit> unit = make_unit();
    const Ptr<UnitMind> mind = FIELD(unit, mind);

    Minds() {
        game_task_pool_reset();
        game_task_pool_init();
        // 1 has the sub-tasks 2, 3 and 4; 5 has none.
        const std::initializer_list<u32> tasks{6, 3, 2, 3, 4, 0, 0, 0, 0, 0, 0, 1, 0, 3, 0, 0, 0, 2, 0, 0, 0,
                                               0, 0, 3, 0, 0, 0, 0, 0, 4, 0, 0, 0, 0, 0, 5, 0, 0, 0, 0, 0};
        const Ptr<Ram<u32>> file = make<Ram<u32>>(u32(tasks.size()));
        words(file.address, tasks);
        game_task_table_load(cpu, {file.address});
        task_vtable[task_plan.slot].method = address_of<plan>();
        task_vtable[task_act.slot].method = address_of<act>();
        task_vtable[task_is_done.slot].method = address_of<is_done>();
        done.clear();
        last_act = 0;

        *scoring_nodes = make<ScoringNode>(2);
        *scoring_node_count = 2;
        for (u32 i = 0; i < 2; ++i) {
            (*scoring_nodes)[i].handler.method = address_of<leaf>();
            (*scoring_nodes)[i].greatest = 100;
        }
        game_decision_banks_clear();
        // Record 0 rates entry 1 by node 0 and entry 5 by node 1, which leads to record 1; that has no choices.
        const Ptr<Ram<u32>> bank = make<Ram<u32>>(12);
        words(bank.address, {2, 2, 0, 1, 0, 1, 5, 1, 0, 2, 0, 0});
        game_decision_bank_build({bank.address}, 1);

        unit->controller = kControllerComputer;
        game_mind_construct(mind);
        game_mind_init(mind, unit);
    }
};

TEST_F(Minds, DoTheTaskThatScoresBest) {
    scores = {50, 75};
    game_mind_update(cpu, mind);
    EXPECT_EQ(mind->task_number, 5u);
    EXPECT_EQ(mind->decision_number, 1u);
    for (u32 i = 0; i < 200; ++i) game_mind_update(cpu, mind);
    EXPECT_EQ(done, "p5a5");
    EXPECT_EQ(mind->threshold, 25);
    EXPECT_EQ(task_pool->used, 1u) << "the root";
}

TEST_F(Minds, ChooseNothingBelowTheThreshold) {
    scores = {74, 74};
    mind->threshold = 75;
    EXPECT_EQ(game_mind_choose(cpu, mind), 25);
    mind->threshold = 74;
    EXPECT_EQ(game_mind_choose(cpu, mind), 74);
    EXPECT_EQ(mind->task_number, 1u) << "the first of equal scores";
}

TEST_F(Minds, KeepTheirTaskUntilItIsFinished) {
    scores = {0, 90};
    const auto started = [&] {
        game_mind_set_decisions(mind, 0, 75);
        const Ptr<Task> before = mind->task;
        before->time_left = 99;
        game_mind_choose(cpu, mind);
        return mind->task->time_left != 99;
    };
    game_mind_start_task(cpu, mind, 5, 75);
    EXPECT_FALSE(started());
    mind->task->status |= kTaskIsFinished;
    EXPECT_TRUE(started());
    mind->task->entry->second_parameter = 2000;
    mind->task->status |= kTaskIsFinished;
    EXPECT_FALSE(started());
}

TEST_F(Minds, DoSubTasksOneAfterTheOther) {
    game_mind_set_decisions(mind, 1, 75);
    game_mind_start_task(cpu, mind, 1, 75);
    for (u32 i = 0; i < 30; ++i) game_mind_update(cpu, mind);
    EXPECT_EQ(done, "p2a2p3a3p4a4");
    EXPECT_EQ(task_pool->used, 1u);
    game_mind_destruct(cpu, mind, 2);
    EXPECT_EQ(task_pool->used, 0u);
}

TEST_F(Minds, GiveATaskUpWhenItsTimeIsOver) {
    task_vtable[task_is_done.slot].method = 0x800CCAA0;
    game_mind_set_decisions(mind, 1, 75);
    game_mind_start_task(cpu, mind, 1, 75);
    unit->input.buttons = 1;
    for (u32 i = 0; i < 30; ++i) game_mind_update(cpu, mind);
    EXPECT_EQ(done, "p2a2a2a2a2a2a2") << "six frames";
    EXPECT_EQ(mind->failed_task, 2u);
    EXPECT_EQ(unit->input.buttons, 0u);
}

// --- Memory ----------------------------------------------------------------------------------------

TEST_F(Minds, RememberSixteenPoints) {
    const Ptr<Point> point = make<Point>(2);
    EXPECT_EQ(game_way_point_last(mind), no_point);
    for (s16 i = 0; i < 17; ++i) {
        point->set(i, 0, 0);
        EXPECT_EQ(game_way_point_push(mind, point), i < 16);
    }
    EXPECT_FALSE(game_way_points_contain(mind, point));
    point->x = 3;
    EXPECT_TRUE(game_way_points_contain(mind, point));
    point->rest = 1;
    EXPECT_FALSE(game_way_points_contain(mind, point));
    for (s16 i = 16; i-- > 0;) EXPECT_EQ(game_way_point_pop(point + 1, mind)->x, i);
    EXPECT_EQ(game_way_point_pop(point + 1, mind)->x, no_point->x);
    EXPECT_EQ(mind->last_way_point, -1);
}

TEST_F(Minds, ForgetHitsAsTimePasses) {
    const auto value_after = [&](u32 time, s32 value) {
        match_clock->milliseconds = mind->hits_since + time;
        mind->recent_hits = value;
        return game_mind_recent_hits(mind);
    };
    EXPECT_EQ(value_after(999, 512), 512);
    EXPECT_EQ(value_after(1000, 512), 256);
    EXPECT_EQ(value_after(50000, 512), 2);
    EXPECT_EQ(value_after(1000, -3), -2);
    match_clock->milliseconds = mind->hits_since + 999;
    game_mind_add_hit(mind, 10);
    EXPECT_EQ(mind->recent_hits, 8);
    match_clock->milliseconds += 1;
    game_mind_add_hit(mind, 10);
    EXPECT_EQ(mind->recent_hits, 10);
}

TEST_F(Minds, ForgetWhoGoesAway) {
    const Ptr<Unit> other = make_unit();
    game_mind_set_target(mind, other);
    game_mind_set_other_unit(mind, other);
    game_mind_set_other_unit(mind, {});
    eng_object_unregister(cpu, other);
    EXPECT_FALSE(mind->target);
}

}  // namespace
