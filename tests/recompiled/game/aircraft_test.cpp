#include "main/maths.h"
#include "main/random.h"
#include "tests/recompiled/vehicle_fixture.h"

#include <cstdlib>

namespace {

struct AircraftInFlight : VehicleFixture {
    static s32 heading(const Vehicle& vehicle) { return vehicle.angles.y & 0xFFF; }
};

TEST_F(AircraftInFlight, TurnTheirBodiesWithoutOvershooting) {
    constexpr u32 kSteerRatio = 0x800F3740;
    const auto change = [&](s32 rate, s32 error, s32 acceleration, s32 limit) {
        return call_at<s16>(cpu, kSteerRatio, 0u, rate, error, acceleration, limit);
    };
    EXPECT_EQ(change(100, 11, 200, 30), 64 * 11 - 100);
    EXPECT_EQ(change(0, 12, 2, 0), 0);
    EXPECT_EQ(change(0, 12, 2, 30), 2);
    EXPECT_EQ(change(0, -500, 200, 30), -200);
    EXPECT_EQ(change(-300, 500, 200, 30), 200) << "the wrong way";
    EXPECT_EQ(change(1920, 500, 200, 30), 0) << "at its limit";
    for (const s32 wanted : {400, -400}) {
        s32 rate = 0, angle = 0;
        for (u32 i = 0; i < 80; ++i) {
            rate += change(rate, wanted - angle, 200, 30);
            angle += rate / 64;
            EXPECT_LE(std::abs(angle), 420);
        }
        EXPECT_NEAR(angle, wanted, 12);
    }
}

// The same rule once more, case by case
s16 steering(s32 rate, s32 error, s32 acceleration, s32 limit) {
    if (std::abs(error) < 12) return s16(64 * error - rate);
    if (rate * error < 0) return s16(error >= 0 ? acceleration : -acceleration);
    const s32 way = quotient(rate * rate, acceleration / 2 * 2);
    const s32 slower = s32(u32(quotient(-(rate * rate), 2 * error)) * 1024) >> 16;
    if (std::abs(error) >= way >> 6) {
        if (std::abs(rate) >> 6 >= limit) return 0;
        if (error >= 0) return s16(error >= (acceleration + rate) >> 6 ? acceleration : slower);
        return s16((rate - acceleration) >> 6 >= error ? -acceleration : slower);
    }
    if (error < 0 && rate + slower < 64 * error) return s16(64 * error - rate);
    if (error > 0 && 64 * error < rate + slower) return s16(64 * error - rate);
    return s16(slower);
}

TEST_F(AircraftInFlight, SteerByOneRuleToBothSides) {
    constexpr u32 kSteerRatio = 0x800F3740;
    for (u32 i = 0; i < 20000; ++i) {
        const s32 width = 1 << (4 + i % 12), rate = s32(sdk_rand()) % width - width / 2;
        const s32 error = s32(sdk_rand()) % 4096 - 2048, acceleration = s32(sdk_rand()) % 400, limit = sdk_rand() & 63;
        ASSERT_EQ(call_at<s16>(cpu, kSteerRatio, 0u, rate, error, acceleration, limit),
                  steering(rate, error, acceleration, limit))
            << rate << " " << error << " " << acceleration << " " << limit;
    }
}

TEST_F(AircraftInFlight, PlanesTakeOffAndStayUnderTheirCeiling) {
    const Ptr<Aircraft> plane = create<Aircraft>(kKindPlane, 0, 0, -12000);
    UnitInput& input = give_driver(plane)->input;
    run(5);
    input.buttons = kButtonDrive;
    run(80);
    EXPECT_GT(plane->ground_points, 0u) << "without lift it stays on the ground";
    input.pad_y = -127;
    run(60);
    EXPECT_EQ(plane->ground_points, 0u);
    EXPECT_LT(plane->position.y, -100);
    s32 highest = 0;
    for (u32 i = 0; i < 400; ++i) {
        run(1);
        highest = std::min<s32>(highest, plane->position.y);
        ASSERT_LT(std::abs(plane->position.x), 17500) << i;
        ASSERT_LT(std::abs(plane->position.z), 17500) << i;
    }
    EXPECT_LT(highest, -1000);
    EXPECT_GT(highest, -2800);
    EXPECT_EQ(plane->landing_gear, 0);
}

TEST_F(AircraftInFlight, TurnBackAtEveryEdge) {
    struct Edge {
        s16 x, z, outward;
    };
    for (const auto& [x, z, outward] : {Edge{-16300, 0, 3072}, {16300, 0, 1024}, {0, -16300, 2048}, {0, 16300, 0}}) {
        const Ptr<Aircraft> helicopter = create<Aircraft>(kKindHelicopter, x, -1000, z);
        helicopter->ground_points = 0;
        helicopter->angles.y = outward;
        vehicle_stay_on_map(cpu, helicopter);
        EXPECT_NE(helicopter->map_edge, 0u);
        call_at(cpu, 0x800FE85C, helicopter);
        EXPECT_EQ(helicopter->controls, kVehicleDrives | kVehicleStickDown | kVehicleStickRight) << outward;
        helicopter->angles.y = s16(outward + 1000);
        call_at(cpu, 0x800FE85C, helicopter);
        EXPECT_EQ(helicopter->controls, kVehicleDrives | kVehicleStickDown | kVehicleStickRight) << outward;
        helicopter->angles.y = s16(outward - 1000);
        call_at(cpu, 0x800FE85C, helicopter);
        EXPECT_EQ(helicopter->controls, kVehicleDrives | kVehicleStickDown | kVehicleStickLeft) << outward;
        object_destroy(cpu, helicopter, 3);
    }
}

TEST_F(AircraftInFlight, HelicoptersRiseHoverAndFly) {
    const Ptr<Aircraft> helicopter = create<Aircraft>(kKindHelicopter);
    run(5);
    UnitInput& input = give_driver(helicopter)->input;
    input.pressed = kButtonDrive;
    run(1);
    EXPECT_TRUE(helicopter->state & kMapObjectTakesOff);
    input.pressed = 0;
    run(120);
    EXPECT_FALSE(helicopter->state & kMapObjectTakesOff);
    EXPECT_EQ(helicopter->ground_points, 0u);
    const s32 height = helicopter->position.y;
    EXPECT_LT(height, -900);
    input.buttons = kButtonDrive;
    run(60);
    EXPECT_GT(helicopter->position.z, 600) << "flies ahead";
    input.buttons = kButtonAim;
    input.pad_x = 127;
    const s32 before = helicopter->position.x, course = heading(*helicopter);
    run(60);
    EXPECT_GT(helicopter->position.x, before + 200) << "slides aside";
    EXPECT_NEAR(heading(*helicopter), course, 100);
    EXPECT_EQ(helicopter->rotor_speed, 600);
}

}  // namespace
