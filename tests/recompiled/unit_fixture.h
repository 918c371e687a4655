// Units of teams that stand in the battle's world. What they say and what hurts them is noted, not done.
#pragma once
#include "battle/models/model.h"
#include "battle/models/motions.h"
#include "battle/teams/team.h"
#include "battle/units/construction.h"
#include "tests/recompiled/world_fixture.h"

#include <set>

struct UnitFixture : WorldFixture {
    const Ptr<UnitType> profile = make<UnitType>();  // of all of them

    UnitFixture();
    Ptr<Unit> make_unit(u32 team = 0);

    static inline std::vector<s16> said;
    static inline std::set<s16> recorded;  // what they have words for
    static inline Ptr<VoiceSlot> voice;    // that they speak with
    static inline std::vector<u32> hurt;   // the damage
};
