#include "battle/units/arrival.h"

#include "battle/match/match.h"
#include "battle/units/animation.h"
#include "battle/units/voices.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

struct Arrival : UnitFixture {
    const Ptr<Unit> unit = make_unit();

    Arrival() {
        match_settings->humans = 1;
        profile->arrives_falling = 1;
        profile->jump_speed = 30;
        unit->owner->arrival_heading = 1024;
        unit->state = kActorHasNotArrived;
    }
    bool arrive() { return eng_unit_arrive(cpu, unit); }
};

TEST_F(Arrival, FallsFromTheSky) {
    EXPECT_FALSE(arrive());
    EXPECT_EQ(unit->position.y, -256);
    EXPECT_EQ(unit->velocity.y, 480);
    EXPECT_EQ(unit->heading, 1024);
    EXPECT_FALSE(arrive()) << "still in the air";
    unit->position.y = 0;
    unit->velocity.y = -1;
    EXPECT_FALSE(arrive()) << "on its way up";
    unit->velocity.y = 0;
    EXPECT_TRUE(arrive());
    EXPECT_FALSE(unit->state & (kActorIsBusy | kActorHasNotArrived));
    EXPECT_TRUE(unit->object_flags & kObjectKeepsToGround);
}

TEST_F(Arrival, PlaysTheLandingBeforeAnythingElse) {
    const Ptr<MotionEntry> landing = make<MotionEntry>();
    landing->flags = kMotionLands;
    landing->last_frame = 10;
    profile->motions->first[7] = landing;
    EXPECT_FALSE(arrive());
    unit->position.y = unit->velocity.y = 0;
    for (s16 frame = 0; frame < 10; ++frame) {
        EXPECT_FALSE(arrive()) << frame;
        EXPECT_EQ(unit->motion[kLowerBody], landing);
        ++unit->frame[kUpperBody];
    }
    EXPECT_EQ(said, std::vector<s16>{kSaysArrival});
    EXPECT_TRUE(arrive());
    EXPECT_FALSE(unit->motion[kUpperBody]);
}

TEST_F(Arrival, IsAtOnceWithoutPlayers) {
    match_settings->humans = 0;
    EXPECT_TRUE(arrive());
    EXPECT_FALSE(unit->state & kActorHasNotArrived);
    EXPECT_EQ(said, std::vector<s16>{kSaysArrival});
}

}  // namespace
