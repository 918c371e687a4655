// The battle's world with its registry and sectors, and plain objects to stand in it.
#pragma once
#include "battle/objects/references.h"
#include "battle/objects/sectors.h"
#include "tests/recompiled/battle_fixture.h"

struct WorldFixture : BattleFixture {
    WorldFixture();

    // Each one's class answers with its category alone. It is registered, and in no sector yet.
    static Ptr<HoldingObject> make_object(u32 category, s16 x = 0, s16 y = 0, s16 z = 0);

    // What slots 2 and 7 heard: whose they are, and about whom.
    using Heard = std::vector<std::pair<Ptr<RegisteredObject>, Ptr<RegisteredObject>>>;
    static inline Heard forgotten, touched;
};
