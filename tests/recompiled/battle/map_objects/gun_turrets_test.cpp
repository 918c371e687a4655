#include "battle/map_objects/gun_turrets.h"

#include "battle/objects/scenery.h"
#include "sdk/maths.h"
#include "tests/recompiled/vehicle_fixture.h"

namespace {

struct GunTurrets : VehicleFixture {
    const Ptr<GunTurret> turret = create<GunTurret>(kKindGunTurret);

    GunTurrets() { turret->type->steering_step = 40; }
};

TEST_F(GunTurrets, PickTheNearestEnemyAndTurnToIt) {
    turret->is_automatic = 1;
    turret->team = 0;
    stand_unit(300, 0, 0);
    const Ptr<Unit> far = stand_unit(0, 0, -3000, 1), near = stand_unit(-2000, -500, 0, 1);
    run(1);
    EXPECT_EQ(turret->target, near);
    EXPECT_TRUE(turret->state & kMapObjectIsEngaged);
    run(19);
    EXPECT_EQ(turret->target, near) << "holds on to it for a while";
    run(40);
    EXPECT_EQ(turret->aim.y & 0xFFF, 3072);
    EXPECT_EQ(turret->aim.x, sdk_atan2(500, 2000));
    EXPECT_NEAR(turret->matrix.rows[0].z, -4096, 10) << "its matrix looks there";

    near->state = kActorIsDead;
    run(30);
    EXPECT_EQ(turret->target, far);
    const Ptr<Vehicle> car = create(kKindCar, 0, 0, -3000);
    far->carrier = car;
    run(30);
    EXPECT_EQ(turret->target, car) << "what it rides in";
    object_forget(cpu, turret, car);
    EXPECT_FALSE(turret->target);
    far->state = kActorIsDead;
    run(1);
    EXPECT_FALSE(turret->target);
    EXPECT_FALSE(turret->state & kMapObjectIsEngaged);
}

TEST_F(GunTurrets, FollowTheStickOfTheirRider) {
    turret->is_automatic = 0;
    UnitInput& input = give_driver(turret)->input;
    input.pad_x = 126;
    run(3);
    EXPECT_EQ(turret->aim.y, 0);
    input.pad_x = -127;
    input.pad_y = -127;
    run(3);
    EXPECT_EQ(turret->aim.y, 4096 - 120);
    EXPECT_EQ(turret->aim.x, 120);
    run(30);
    EXPECT_EQ(turret->aim.x, 512) << "no higher";
    input.pad_y = 127;
    run(60);
    EXPECT_EQ(turret->aim.x, 3584) << "no lower";
}

TEST_F(GunTurrets, AreADomeWhileSceneryKeepsIt) {
    *scenery = make<Scenery>();
    *scenery_count = 1;
    (*scenery)->flags = kSceneryKeepsDome;
    const Ptr<GunTurret> dome = create_id<GunTurret>(kDomeId, 3000, 0, 0);
    const Ptr<MapObject> bomb = create(kKindCar, -5000);
    bomb->type->hit_strength = 30;
    bomb->strikes = 1;
    run(1);
    EXPECT_EQ(dome->shape.kind, kShapeCylinder);
    object_touched(cpu, dome, bomb);
    EXPECT_EQ(dome->flash, 0) << "nothing happens to a dome";
    (*scenery)->flags = 0;
    run(1);
    EXPECT_EQ(dome->shape.kind, kShapeBox);
    object_touched(cpu, dome, bomb);
    EXPECT_NE(dome->flash, 0);
}

}  // namespace
