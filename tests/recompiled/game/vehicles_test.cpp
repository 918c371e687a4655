#include "main/maths.h"
#include "tests/recompiled/vehicle_fixture.h"

#include <cstdlib>

namespace {

struct Vehicles : VehicleFixture {
    static s32 speed_on_ground(const Vehicle& vehicle) {
        return std::abs(vehicle.velocity.x) + std::abs(vehicle.velocity.z);
    }
};

TEST_F(Vehicles, FallSettleAndRest) {
    for (const u16 kind : {kKindTank, kKindCar, kKindBike, kKindHovercraft, kKindWalker}) {
        const Ptr<Vehicle> vehicle = create(kind, s16(2000 * kind), -400);
        run(1);
        EXPECT_EQ(vehicle->awake, 1) << kind;
        EXPECT_LT(vehicle->position.y, 0);
        run(120);
        EXPECT_EQ(vehicle->awake, 0) << kind;
        EXPECT_NEAR(vehicle->points[0].y, 0, 4) << kind;
        EXPECT_NEAR(vehicle->matrix.rows[1].y, 4096, 40) << kind;
        vehicle->point_speeds[0].x = 101;
        run(1);
        EXPECT_EQ(vehicle->awake, 1) << "pushed";
    }
}

TEST_F(Vehicles, LieOnSlopes) {
    slope(100);
    const Ptr<Vehicle> car = create(kKindCar, 0, -600);
    run(100);
    EXPECT_NEAR(car->angles.x, sdk_atan2(100, 512), 60);
    EXPECT_EQ(car->ground_points, 5);
}

TEST_F(Vehicles, DriveUpToTheirTopSpeedAndTurn) {
    for (const u16 kind : {kKindTank, kKindCar, kKindBike, kKindHovercraft, kKindWalker}) {
        const Ptr<Vehicle> vehicle = create(kind, 0, 0, -8000);
        const Ptr<Unit> driver = give_driver(vehicle);
        run(10);
        driver->input.buttons = kButtonDrive;
        run(120);
        EXPECT_NEAR(vehicle->forward_speed / 64, 60, 6) << kind;
        EXPECT_NEAR(vehicle->speed_ratio, 4096, 400) << kind;
        EXPECT_GT(vehicle->position.z, -5000) << kind;
        EXPECT_NEAR(vehicle->position.x, 0, 150) << kind;
        driver->input.pad_x = 127;
        run(20);
        EXPECT_GT(vehicle->angles.y, 100) << kind;
        driver->input.pad_x = 0;
        driver->input.buttons = 0;
        driver->input.pad_y = -127;
        run(200);
        EXPECT_LT(vehicle->forward_speed, 0) << kind << " goes back";
        object_destroy(cpu, vehicle, 3);
    }
}

TEST_F(Vehicles, StopAtTheEdgeOfTheMap) {
    const Ptr<Vehicle> car = create(kKindCar, 0, 0, 15000);
    give_driver(car)->input.buttons = kButtonDrive;
    run(150);
    EXPECT_LE(car->points[0].z, 16384 - 200);
    EXPECT_GT(car->points[0].z, 16000);
}

TEST_F(Vehicles, PushEachOtherApart) {
    const Ptr<Vehicle> a = create(kKindCar, 0, 0, -700), b = create(kKindTank, 0, 0, 700);
    give_driver(a)->input.buttons = kButtonDrive;
    run(80);
    const s32 distance = b->position.z - a->position.z;
    EXPECT_GT(distance, 50) << "of two boxes that are 100 long";
    EXPECT_GT(b->position.z, 750) << "pushed away";
}

TEST_F(Vehicles, AreSetUprightWhenTheyHaveTippedOver) {
    const Ptr<Vehicle> car = create(kKindCar);
    run(5);
    for (u32 i = 0; i < 5; ++i) car->points[i].x = s16(-car->points[i].x);
    run(1);
    EXPECT_LT(car->points[0].x, car->points[1].x);
    EXPECT_GT(car->matrix.rows[1].y, 4000);
}

}  // namespace
