#include "battle/weapons/shots.h"

#include "battle/ground/ground.h"
#include "battle/objects/pools.h"
#include "battle/weapons/shot_motion.h"
#include "battle/weapons/weapons.h"
#include "sdk/random.h"
#include "tests/recompiled/world_fixture.h"

#include <algorithm>
#include <vector>

namespace {

struct ShotPool : WorldFixture {
    const Ptr<ShotType> profile = make<ShotType>();

    ShotPool() {
        game_shots_init();
        game_shots_create();
        game_weapons_init();
        game_weapons_create();
        profile->next_kind = -1;
        profile->top_speed = 100;
        profile->radius = 100;
    }
    Ptr<Shot> make_shot(Ptr<WorldObject> owner = {}) { return game_shot_create(cpu, profile, owner); }
};

TEST_F(ShotPool, OfAllClassesShareSeventyRecords) {
    const auto constructors = {game_shot_construct,          game_strike_construct,
                               game_strong_strike_construct, game_grabbing_strike_construct,
                               game_blast_construct,         game_patch_construct};
    std::vector<Ptr<Shot>> live;
    for (int i = 0; i < 3000; ++i) {
        const u32 chance = sdk_rand() % 75;
        if (chance < live.size()) {
            object_destroy(cpu, live[chance], 3);
            live.erase(live.begin() + chance);
        } else if (const Ptr<Shot> record = game_shot_alloc(0)) {
            live.push_back(constructors.begin()[i % 6](record, true));
        } else {
            EXPECT_EQ(live.size(), 70u);
        }
        ASSERT_EQ(shot_pool->used, live.size());
    }
    std::ranges::sort(live, {}, &Ptr<Shot>::address);
    EXPECT_EQ(std::ranges::adjacent_find(live), live.end());
}

TEST_F(ShotPool, StartAsTheirKindSays) {
    const Ptr<WorldObject> owner = make_object(kCategoryUnit);
    profile->range = 500;
    profile->fuse = 45;
    profile->has_fuse = 1;
    profile->radius = 300;
    Ptr<Shot> shot = make_shot(owner);
    EXPECT_EQ(shot->flags, kShotIsActive | kShotHasRange | kShotHasFuse | kShotFuseRuns);
    EXPECT_TRUE(shot->object_flags & kObjectFalls);
    EXPECT_EQ(shot->shape.round.radius, 256);
    EXPECT_EQ(shot_damage(cpu, shot), 0);

    profile->guidance = kGuidesGrenade;
    profile->acceleration = 10;
    profile->top_speed = 16;
    profile->damage = 200;
    shot = make_shot(owner);
    EXPECT_FALSE(shot->flags & kShotFuseRuns) << "it waits for the ground";
    EXPECT_EQ(shot->drag, 256);
    shot->flags |= kShotIsBoosted;
    EXPECT_EQ(shot_damage(cpu, shot), 44) << "wraps";
    profile->top_speed = 0;
    EXPECT_EQ(make_shot(owner)->drag, 4096);

    eng_object_leave_world(cpu, owner);
    EXPECT_FALSE(shot->owner || shot->shooter);
    EXPECT_EQ(shot->range_left, 0);
}

TEST_F(ShotPool, HaveASpeedBetweenTwoLimits) {
    profile->acceleration = 30;
    profile->braking = 50;
    const Ptr<Shot> shot = make_shot();
    const Ptr<Point> direction = make<Point>();
    direction->set(0, 0, -4096);
    game_shot_send_off(shot, direction, 80);
    game_shot_thrust(shot);
    EXPECT_EQ(shot->velocity.z, -100);
    game_shot_thrust(shot);
    EXPECT_EQ(shot->speed, 100);
    game_shot_brake(shot);
    EXPECT_EQ(shot->velocity.z, -64);
    shot->speed = 30;
    game_shot_brake(shot);
    EXPECT_EQ(shot->speed, 64) << "a slower one gets faster";
}

TEST_F(ShotPool, StopAtTheMapsEdge) {
    const Ptr<Shot> shot = make_shot();
    shot->position.set(s16(map_bounds->max_x - 10), 0, s16(map_bounds->min_z + 3));
    shot->velocity.set(9, 5, 5);
    EXPECT_TRUE(game_shot_stay_on_map(shot));
    shot->velocity.x = 10;
    shot->flags = kShotIsActive | kShotHasFuse;
    EXPECT_FALSE(game_shot_stay_on_map(shot));
    EXPECT_EQ(shot->position.x, map_bounds->max_x - 1);
    EXPECT_EQ(shot->position.z, map_bounds->min_z + 3);
    EXPECT_EQ(shot->velocity.z, 0);
    EXPECT_EQ(shot->flags, kShotHasFuse | kShotFuseRuns);
}

TEST_F(ShotPool, PushWhatTheyHit) {
    const Ptr<Shot> shot = make_shot();
    const Ptr<Point> point = make<Point>(2), push = point + 1;
    shot->direction.set(0, 4096, 0);
    profile->push = 40000;
    point->set(50, 0, 0);
    game_shot_add_push(shot, point, push);
    EXPECT_EQ(push->y, 28672) << "along its flight";
    profile->radius = 300;
    game_shot_add_push(shot, point, push);
    EXPECT_EQ(push->x, 28672) << "away from a blast";
}

TEST_F(ShotPool, KnowTheAnglesOfAVector) {
    struct Case {
        s16 x, y, z, tilt, heading;
    };
    const Ptr<Point> angles = make<Point>();
    for (const Case& c : {Case{0, -10, 0, 0, 2048},
                          {0, 10, 0, 0, 0},
                          {300, 0, 0, 1024, 0},
                          {0, 0, -7, 1024, 3072},
                          {0, 100, 100, 512, 1024},
                          {-100, -100, 0, 1536, 2048}}) {
        game_packed_angles(0, u16(c.x) | u32(c.y) << 16, c.z, angles);
        EXPECT_EQ(angles->x, c.tilt) << c.x << ' ' << c.y << ' ' << c.z;
        EXPECT_EQ(angles->y, c.heading) << c.x << ' ' << c.y << ' ' << c.z;
    }
}

TEST_F(ShotPool, LeaveWeaponsTheirOwnTwentyEight) {
    std::vector<Ptr<Weapon>> weapons;
    while (const Ptr<Weapon> weapon = game_weapon_new(0)) weapons.push_back(game_weapon_construct(weapon, true));
    EXPECT_EQ(weapons.size(), 28u);
    object_destroy(cpu, weapons[5], 3);
    EXPECT_EQ(game_weapon_new(0), weapons[5]);
}

}  // namespace
