#include "battle/units/death.h"

#include "battle/units/voices.h"
#include "sdk/random.h"
#include "sys/match_settings.h"
#include "tests/recompiled/unit_fixture.h"

#include <algorithm>

namespace {

struct Death : UnitFixture {
    const Ptr<Unit> unit = make_unit();

    // How many random numbers are drawn meanwhile: the machines of an online game must agree on that.
    static u32 draws(auto act) {
        sdk_srand(7);
        act();
        const u32 next[] = {sdk_rand(), sdk_rand(), sdk_rand()};
        sdk_srand(7);
        u32 last[] = {sdk_rand(), sdk_rand(), sdk_rand()};
        u32 count = 0;
        for (; !std::ranges::equal(last, next) && count < 1000; ++count) {
            std::ranges::rotate(last, last + 1);
            last[2] = sdk_rand();
        }
        return count;
    }
};

TEST_F(Death, ThrowsDebrisByTheWayTheUnitDied) {
    const auto debris = [&](u32 way) {
        unit->holder_flags = way;
        return draws([&] { eng_unit_break_apart(cpu, unit); });
    };
    EXPECT_EQ(debris(0), 15 * 6u);
    EXPECT_EQ(debris(kHolderDiesBurnt), 15 * 6u);
    EXPECT_EQ(debris(kHolderDiesFrozen), 40 * 6u);
    EXPECT_EQ(debris(kHolderDiesBurnt | kHolderDiesFrozen), 0u);
}

TEST_F(Death, ComesOnce) {
    const Ptr<Unit> attacker = make_unit(1);
    match_settings->is_set_up = 1;
    for (const auto& [frames, boasts] : {std::pair(29, true), std::pair(30, false)}) {
        said.clear();
        recorded = {16};
        unit->state = 0;
        unit->attacker = attacker;
        unit->frames_since_hit = u8(frames);
        unit->hit_kind = 2;
        eng_unit_die(cpu, unit);
        EXPECT_EQ(said, boasts ? (std::vector<s16>{16, kSaysDeath}) : std::vector<s16>{kSaysDeath}) << frames;
        EXPECT_FALSE(unit->attacker);
    }
    eng_unit_die(cpu, unit);
    EXPECT_EQ(said.size(), 1u);
}

}  // namespace
