#include "battle/objects/motion.h"

#include "battle/level/transit_zones.h"
#include "battle/objects/transits.h"
#include "battle/units/unit.h"
#include "battle/units/unit_type.h"
#include "tests/recompiled/world_fixture.h"

namespace {

u32 keeps_its_heat() { return 4096; }
const TranslatedFunctions functions(kMain, {{0x80017930, translated<keeps_its_heat>}});

struct Motion : WorldFixture {
    Motion() {
        *level_temperature = 20;
        *highest_temperature = 90;
    }
    Ptr<HoldingObject> make_warm(u32 category) {
        const Ptr<HoldingObject> object = make_object(category);
        object->temperature = 20 * 64;
        return object;
    }
};

TEST_F(Motion, FallsUntilItLands) {
    for (const auto& [category, last_velocity] : {std::pair(3, 1), std::pair(2, 0)}) {
        const Ptr<HoldingObject> object = make_warm(u32(category));
        object->object_flags |= kObjectFalls | kObjectTumbles;
        object->velocity.y = -3200;
        eng_object_move_step(cpu, object);
        EXPECT_EQ(object->position.y, -50);
        EXPECT_EQ(object->velocity.y, -2560);
        int frames = 1;
        for (; object->object_flags & kObjectFalls; ++frames) eng_object_move_step(cpu, object);
        EXPECT_EQ(frames, 11);
        EXPECT_EQ(object->position.y, 0);
        EXPECT_EQ(object->velocity.y, last_velocity);
        EXPECT_EQ(object->object_flags & (kObjectHasLanded | kObjectTumbles | kObjectHasMoved),
                  kObjectHasLanded | kObjectHasMoved);
        EXPECT_EQ(object->sector, sectors + 36);
    }
}

TEST_F(Motion, DriftsBackFromTheEdge) {
    const Ptr<HoldingObject> crate = make_warm(2), stone = make_warm(3);
    for (const Ptr<HoldingObject> object : {crate, stone}) {
        object->position.x = 0x4000 - 256 - 30;
        object->speed = 20;
        object->travel.heading = 1024;
        eng_object_move_step(cpu, object);
        eng_object_move_step(cpu, object);
    }
    EXPECT_EQ(crate->position.x, 0x4000 - 256 - 30);
    EXPECT_EQ(crate->travel.heading, 3072);
    EXPECT_EQ(stone->position.x, 0x4000 - 256 - 30) << "only blocks and crates drift";
}

TEST_F(Motion, IsHurtByHeatAPointAtATime) {
    const Ptr<HoldingObject> object = make_object(3);
    object->vtable[object_insulation.slot].method = address_of<keeps_its_heat>();
    object->vtable[object_hurt.slot].method = object->vtable[object_touched.slot].method;
    object->temperature = 51 * 64;
    for (int frame = 1; frame < 64; ++frame) eng_object_temperature_update(cpu, object);
    EXPECT_TRUE(touched.empty());
    eng_object_temperature_update(cpu, object);
    EXPECT_EQ(touched, (Heard{{object, {1}}}));
    EXPECT_EQ(object->heat, 64);
    object->temperature = 50 * 64;
    eng_object_temperature_update(cpu, object);
    EXPECT_EQ(object->heat, 64);
}

TEST_F(Motion, ThawsSlowlyThenWarmsUp) {
    const Ptr<HoldingObject> object = make_warm(3);
    *level_temperature = -10;
    eng_object_change_temperature(object, -10000, true);
    EXPECT_EQ(object->temperature, -19200) << "frozen through";
    eng_object_change_temperature(object, -5, false);
    EXPECT_EQ(object->temperature, -19200);
    for (int frame = 0; frame < 60; ++frame) {
        eng_object_temperature_update(cpu, object);
        EXPECT_TRUE(object->object_flags & kObjectIsFrozen);
    }
    EXPECT_EQ(object->temperature, -19140);
    object->palette_row = 7;
    eng_object_temperature_update(cpu, object);
    EXPECT_EQ(object->temperature, -640);
    EXPECT_EQ(object->shown_palette_row, 7);

    object->temperature = 0;
    eng_object_change_temperature(object, 100, false);
    EXPECT_EQ(object->temperature, 3200) << "the mean of both";
    eng_object_change_temperature(object, 200, false);
    EXPECT_EQ(object->temperature, 90 * 64) << "no hotter than the level allows";
}

// --- Transits ------------------------------------------------------------------------------------------

struct Transits : Motion {
    const Ptr<TransitZone> zones = make<TransitZone>(2);
    const Ptr<HoldingObject> unit = make_warm(kCategoryUnit);

    Transits() {
        *transit_zones = zones;
        *transit_zone_count = 2;
        for (u32 i = 0; i < 2; ++i) {
            zones[i].destination = u16(1 - i);
            zones[i].is_active = 1;
            zones[i].first_column = zones[i].first_row = s16(60 + 40 * i);
            zones[i].last_column = zones[i].last_row = s16(61 + 40 * i);
        }
        unit.as<Actor>()->type = make<UnitType>();
        unit->heading = 2048;
        unit->holder_flags = kHolderCanEnterZone;
        unit->object_flags |= kObjectKeepsToGround;
        unit->position.set(-800, 0, -800);
    }
    bool is_in_transit() const { return unit->holder_flags & kHolderIsInTransit; }
};

TEST_F(Transits, EndAfterTheirTimeInAnotherZone) {
    constexpr struct {
        u8 kind;
        int frames;
        bool ends_at_door;
    } kCases[] = {{0, 28, true}, {1, 25, false}, {2, 53, false}, {3, 33, false}, {5, 53, false}};
    const Ptr<Point> goal = make<Point>();
    for (const auto& [kind, frames, ends_at_door] : kCases) {
        zones[0].kind = kind;
        unit->position.set(-800, 0, -800);
        unit->holder_flags = kHolderCanEnterZone;
        eng_object_motion_update(cpu, unit);
        int frame = 0;
        for (; is_in_transit() && frame < 100; ++frame) eng_object_motion_update(cpu, unit);
        EXPECT_EQ(frame, frames) << int(kind);
        if (ends_at_door) eng_transit_zone_exit(zones + 1, goal);
        else eng_transit_zone_centre(zones + 1, goal);
        EXPECT_EQ(unit->position.x, goal->x) << int(kind);
        EXPECT_EQ(unit->position.z, goal->z) << int(kind);
        EXPECT_EQ(unit->position.y, 0) << int(kind);
        EXPECT_EQ(unit->holder_flags, kHolderZonePause) << int(kind);
        EXPECT_TRUE(unit->object_flags & kObjectIsDrawn);
    }
}

TEST_F(Transits, ThrowOverTheMapAndLeaveTheRestToTheFall) {
    zones[0].kind = 4;
    eng_object_motion_update(cpu, unit);
    eng_object_motion_update(cpu, unit);
    EXPECT_FALSE(is_in_transit());
    EXPECT_TRUE(unit->object_flags & kObjectIsFlung);
    EXPECT_EQ(unit->velocity.y, -64 * unit->speed);
    EXPECT_NEAR(unit->speed * unit->speed, 7 * 14534, 700);

    unit->object_flags &= ~kObjectIsFlung;
    unit->holder_flags = kHolderIsInTransit;
    unit->transit_zone = zones;
    unit->position.set(9472, 0, 9472);
    eng_object_motion_update(cpu, unit);
    EXPECT_EQ(unit->speed, 0) << "there already";
}

TEST_F(Transits, BeginOnlyForWhoCameFromOutsideOrFacesTheDoor) {
    constexpr struct {
        u8 kind;
        u16 heading;
        u32 flags;
        bool begins;
    } kCases[] = {{0, 1153, 0, true},  {0, 2943, 0, true}, {0, 1152, 1, false},
                  {0, 2944, 1, false}, {3, 0, 1, true},    {3, 2048, 0, false}};
    for (const auto& [kind, heading, flags, begins] : kCases) {
        zones[0].kind = kind;
        unit->heading = heading;
        unit->holder_flags = flags;
        EXPECT_EQ(eng_object_enter_transit(cpu, unit), begins) << int(kind) << " " << heading;
    }
    unit->holder_flags = kHolderCanEnterZone;
    unit->position.y = -51;
    EXPECT_FALSE(eng_object_enter_transit(cpu, unit)) << "too high";
    unit->position.y = 0;
    zones[0].destination = 2;
    EXPECT_FALSE(eng_object_enter_transit(cpu, unit)) << "it leads nowhere";
    unit->holder_flags = 0;
    unit->position.x = 0;
    EXPECT_FALSE(eng_object_enter_transit(cpu, unit));
    EXPECT_EQ(unit->holder_flags, kHolderCanEnterZone);
}

}  // namespace
