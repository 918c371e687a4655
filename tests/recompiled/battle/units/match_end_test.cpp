#include "battle/units/match_end.h"

#include "battle/match/match.h"
#include "battle/units/animation.h"
#include "battle/views/view.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

struct MatchEnd : UnitFixture {
    const Ptr<Unit> unit = make_unit(1);
    const Ptr<MotionEntry> cheers = make<MotionEntry>(), sulks = make<MotionEntry>(2);

    MatchEnd() {
        cheers->flags = kMotionCheers;
        cheers->first_frame = 10;
        cheers->last_frame = 20;
        sulks->flags = sulks[1].flags = kMotionSulks;
        sulks->next = sulks + 1;
        profile->motions->first[5] = cheers;
        profile->motions->counts[5] = 1;
        profile->motions->first[11] = sulks;
        profile->motions->counts[11] = 2;
        match_outcome->flags = kMatchIsOver | 1;  // one winner
        match_outcome->teams[0] = 1;
        drawn_view->visible_sectors[0] = drawn_view->visible_sectors[1] = ~0u;
    }
    void frame() { eng_unit_match_end_update(cpu, unit); }
};

TEST_F(MatchEnd, LetsWinnersCheer) {
    frame();
    EXPECT_TRUE(unit->state & kActorIsProtected);
    EXPECT_EQ(unit->mind.order, 4u);
    EXPECT_FALSE(unit->motion[kUpperBody]);
    frame();
    EXPECT_EQ(unit->motion[kLowerBody], cheers);
    EXPECT_EQ(unit->frame[kUpperBody], 10);
    unit->frame[kUpperBody] = 15;
    frame();
    EXPECT_EQ(unit->frame[kUpperBody], 15) << "until it is over";
    unit->frame[kUpperBody] = 20;
    frame();
    EXPECT_EQ(unit->frame[kUpperBody], 10);
}

TEST_F(MatchEnd, LetsLosersSulk) {
    match_outcome->teams[0] = 0;
    unit->mind.order = 4;
    frame();
    EXPECT_EQ(unit->motion[kUpperBody], sulks);
    unit->frame[kUpperBody] = unit->last_frame[kUpperBody];
    frame();
    EXPECT_EQ(unit->motion[kUpperBody], sulks + 1);
}

TEST_F(MatchEnd, BringsUnseenUnitsToWhereTheyAreSeen) {
    unit->mind.order = 4;
    unit->mind.last_way_point = 0;
    drawn_view->visible_sectors[0] = drawn_view->visible_sectors[1] = 0;
    unit->mind.way_points[0].set(500, 0, 500);
    frame();
    EXPECT_EQ(unit->position.x, 500);
    EXPECT_EQ(unit->mind.order, 1u);
}

}  // namespace
