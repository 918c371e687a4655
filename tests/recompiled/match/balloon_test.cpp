// On the wide lawn balloons wait beside the beacons.
#include "battle/map_objects/map_object.h"
#include "battle/map_objects/map_objects.h"
#include "battle/objects/pools.h"
#include "battle/units/unit.h"
#include "battle/weapons/weapon.h"
#include "game_disc/files/numbers.h"
#include "tests/recompiled/match/match_game.h"

namespace {

using Balloons = MatchGame;

TEST_F(Balloons, AreFlownAndFiredFromByTheComputer) {
    constexpr s16 kHigh = -700;
    set_up = [] {
        match_settings->teams = 4;
        match_settings->level = kWideLawn;
        match_settings->script = kLastOneWinsOnLawn;
    };
    bool has_flown = false, has_fired = false;
    play_match([&](u32 frame) {
        for (const Ptr<MapObject> object : in_use<MapObject>(map_object_pool, *map_object_records, *map_object_size)) {
            if (object->type_number != kBalloon || !object->driver || object->position.y > kHigh) continue;
            has_flown = true;
            has_fired |= object->mounted_weapons[0]->last_triggered > 0;
        }
        return !has_fired && frame < 3000;
    });
    EXPECT_TRUE(has_flown);
    EXPECT_TRUE(has_fired);
}

}  // namespace
