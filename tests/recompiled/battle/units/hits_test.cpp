#include "battle/units/hits.h"

#include "battle/blocks/block.h"
#include "battle/match/match.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

struct Hits : UnitFixture {
    const Ptr<Unit> unit = make_unit();
};

TEST_F(Hits, HealAndHurtPointByPoint) {
    const auto left_of = [&](s16 healing) {
        unit->healing = healing;
        eng_unit_recover(cpu, unit);
        return s16(unit->healing);
    };
    EXPECT_EQ(left_of(64), 64);
    EXPECT_EQ(left_of(65), 1);
    EXPECT_EQ(left_of(-64), -64);
    EXPECT_EQ(hurt.size(), 0u);
    EXPECT_EQ(left_of(-130), -2);
    EXPECT_EQ(hurt, (std::vector<u32>{1, 1}));
    profile->number = 58;
    EXPECT_EQ(left_of(0), 210 - 3 * 64);
}

TEST_F(Hits, StunForAsLongAsTheKindSays) {
    profile->stun_threshold = 640;
    profile->stun_time = 12;
    profile->stun_decay = 100;
    unit->stun = 639;
    eng_unit_stun_update(cpu, unit);
    EXPECT_FALSE(unit->state & kActorIsStunned);
    EXPECT_EQ(unit->stun, 539);

    unit->stun = 640;
    u32 frames = 0;
    do {
        eng_unit_stun_update(cpu, unit);
        ++frames;
    } while (unit->state & kActorIsStunned && frames < 100);
    EXPECT_EQ(frames, 12u);
    EXPECT_EQ(unit->stun, 0);
    EXPECT_FALSE(unit->object_flags & kObjectTumbles);
}

TEST_F(Hits, LetAShockedUnitFallDownStunned) {
    constexpr u32 kShocked = 2;
    const Ptr<UnitType> attacker = make<UnitType>();
    attacker->hit_strength = 10;
    unit_types[3] = attacker;
    profile->stun_threshold = 5;
    eng_unit_start_reaction(cpu, unit, kShocked, 3);
    u32 frames = 0;
    for (; unit->reaction; ++match_clock->frames, ++frames) eng_unit_react_to_blow(cpu, unit);
    EXPECT_EQ(frames, 47u);
    EXPECT_EQ(unit->healing, -470);
    EXPECT_EQ(unit->stun, 5 * 64);

    unit->crate_effect = kEffectShielded;
    eng_unit_start_reaction(cpu, unit, kShocked, 3);
    for (; unit->reaction; ++match_clock->frames) eng_unit_react_to_blow(cpu, unit);
    EXPECT_EQ(unit->healing, -470) << "it only sees the flashes";
}

TEST_F(Hits, MakeCombos) {
    profile->motions->counts[2] = 3;
    const auto strike = [&] { return unit_strike(cpu, unit); };
    match_clock->frames = 1000;
    for (const u32 action : {kActionFirstBlow, kActionSecondBlow, kActionLastBlow, kActionFirstBlow, kActionSecondBlow})
        EXPECT_EQ(strike(), action);
    match_clock->frames += 151;
    EXPECT_EQ(strike(), kActionFirstBlow) << "too late to go on";
    unit->state |= kActorTargetIsStunned;
    EXPECT_EQ(strike(), kActionFirstBlow);
    profile->motions->counts[2] = 0;
    EXPECT_EQ(strike(), kActionFirstBlow);
    EXPECT_EQ(unit->shots, 8);
}

}  // namespace
