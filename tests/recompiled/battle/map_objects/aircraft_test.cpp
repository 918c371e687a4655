#include "battle/map_objects/map_object_type.h"
#include "battle/map_objects/vehicle_frame.h"
#include "sdk/maths.h"
#include "sdk/random.h"
#include "tests/recompiled/vehicle_fixture.h"

#include <array>
#include <cstdlib>
#include <random>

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

// How a plane flies in plain arithmetic, from the half-words where all of the game's code finds them.
struct PlainFlight {
    using Triple = std::array<s32, 3>;
    u32 body, type;
    s32 state, steering, bank_rate, pitch_rate;
    Triple push, turn;

    static s32 half(u32 address) { return *Ptr<Ram<s16>>{address}; }
    s32 at(u32 offset) const { return half(body + offset); }
    s32 number(u32 offset) const { return half(type + offset); }
    Triple three(u32 offset, u32 step = 2) const { return {at(offset), at(offset + step), at(offset + 2 * step)}; }
    void add(const Triple& along, s32 strength) {
        for (u32 c = 0; c < 3; ++c) push[c] = s16(push[c] + (s16(strength) * along[c] >> 12));
    }

    s32 follow(s32& rate, s32 wanted, s32 angle, u32 turning, u32 levelling) const {
        angle &= 0xFFF;
        if (angle >= 2049) angle -= 4096;
        const u32 limits = wanted == 0 && angle * rate < 0 ? levelling : turning;
        rate = s16(rate + ::steering(rate, s16(wanted - angle), number(limits + 2), number(limits)));
        return rate * 201 >> 11;
    }

    explicit PlainFlight(Ptr<Aircraft> plane) : body(plane.address), type(plane->type.get().address) {
        const Triple speed = three(52), nose = three(28, 6), up = three(26, 6);
        const s32 ratio = at(364), fall = half(0x800BC30C), ceiling = -number(348), edge = at(360);
        const s32 controls = edge ? 0x41 : at(900);
        state = at(422);
        push = three(580);
        if (controls & 1 && at(896) >> 6 < number(312)) {
            add(nose, number(318));
            state &= ~0x20;
        }
        add(speed, -number(336));
        const s32 rise = s16((up[0] * speed[0] + up[1] * speed[1] + up[2] * speed[2]) >> 12);
        add(up, -(rise * half(0x801173BC)) >> 12);

        s32 pitch = 0, bank = 0;
        if (ratio < 2000 && !(state & 0x20)) {
            state |= 0x20;
        } else if (controls & 4) {
            pitch = -number(346);
        } else if (controls & 8) {
            pitch = number(346);
            if (ratio >= 2001) state &= ~0x20;
        }
        const s32 most = number(controls & 0x40 ? 342 : 340);
        if (!(state & 0x20)) bank = controls & 0x20 ? most : controls & 0x10 ? -most : 0;
        steering = at(1048);
        steering = steering > 0 ? std::max(steering - number(324), 0) : std::min(steering + number(324), 0);

        if (state & 0x20) {
            pitch = -600;
        } else if (at(10) > ceiling) {
            s32 lift = -fall;
            if (edge) lift = -2 * fall;
            else if (controls & 8 && bank == 0) lift = -(fall * s16(ratio * half(0x801173BA) >> 6)) >> 12;
            else if (controls & 4) lift = 0;
            else if (ratio < 1000) lift = -(fall * ratio) >> 12;
            add({half(0x800C49D8), half(0x800C49DA), half(0x800C49DC)}, lift);
        }
        if (at(896) > 0) {
            Vector ahead{nose[0], 0, nose[2]};
            sdk_vector_normal_core(ahead);
            push[0] = s16(push[0] - speed[0]);
            push[2] = s16(push[2] - speed[2]);
            add({ahead.x, 0, ahead.z}, s32(sdk_isqrt(speed[0] * speed[0] + speed[2] * speed[2])));
        }
        if (at(10) < ceiling) {
            if (speed[1] < 0 && push[1] < -speed[1] / 2 - fall) push[1] += 200;
            if (bank == 0 && pitch > 0) pitch = 0;
        }
        bank_rate = at(1052);
        pitch_rate = at(1054);
        const s32 banked = (at(568) & 0xFFF) >= 2049 ? (at(568) & 0xFFF) - 4096 : at(568) & 0xFFF;
        turn = {follow(pitch_rate, pitch, at(564), 360, 364), s16(number(344) * banked >> 6) * 201 >> 11,
                follow(bank_rate, bank, at(568), 352, 356)};
    }
};

TEST_F(AircraftInFlight, PlanesFlyByTheForcesOnThem) {
    std::mt19937 random(1);
    const auto any = [&](s32 most) { return s16(s32(random() % u32(2 * most + 1)) - most); };
    const auto triple = [](const Point& point) { return PlainFlight::Triple{point.x, point.y, point.z}; };
    const Ptr<Aircraft> plane = create<Aircraft>(kKindPlane);
    MapObjectType& type = *plane->type;
    type.level_bank_rate.limit = 20;
    type.level_pitch_rate.acceleration = 150;
    for (u32 turn = 0; turn < 2000; ++turn) {
        plane->ground_points = 0;
        plane->map_edge = turn % 5 ? 0 : 5;  // no edge that it turns away from
        plane->position.y = s16(-type.ceiling + any(300));
        plane->state = random() & kMapObjectHasStalled;
        plane->controls = random() & 0x7F;
        plane->speed_ratio = s16(random() % 4097);
        plane->forward_speed = any(5000);
        plane->steering = any(200);
        plane->bank_rate = any(2500);
        plane->pitch_rate = any(2500);
        plane->velocity.set(any(4000), any(4000), any(4000));
        plane->points_push.set(any(500), any(500), any(500));
        plane->angles.set(any(600), any(2048), any(600));
        set_heading(plane->matrix, any(2048));
        plane->matrix.rows[1].set(any(900), 4000, any(900));
        const PlainFlight plain(plane);
        vehicle_drive(cpu, plane);
        ASSERT_EQ(triple(plane->points_push), plain.push) << turn;
        ASSERT_EQ(triple(plane->turn_push), plain.turn) << turn;
        ASSERT_EQ(plane->bank_rate, plain.bank_rate) << turn;
        ASSERT_EQ(plane->pitch_rate, plain.pitch_rate) << turn;
        ASSERT_EQ(plane->steering, plain.steering) << turn;
        ASSERT_EQ(plane->state, plain.state) << turn;
    }
}

}  // namespace
