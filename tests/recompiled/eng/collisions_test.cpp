#include "eng/units/collisions.h"

#include "eng/objects/crates.h"
#include "eng/objects/scenery.h"
#include "eng/shapes/shapes.h"
#include "tests/recompiled/unit_fixture.h"

namespace {

struct Collisions : UnitFixture {
    const Ptr<Unit> unit = make_unit();

    Collisions() {
        unit_area->min_x = unit_area->min_z = -10000;
        unit_area->max_x = unit_area->max_z = 10000;
        give_shape(unit, 100, 200);
    }
    // An upright cylinder around its position
    void give_shape(Ptr<WorldObject> object, u16 radius, u16 height) {
        CollisionShape& shape = object->shape;
        shape.owner = object;
        shape.kind = kShapeCylinder;
        shape.round.radius = radius;
        shape.round.radius_squared = u32(radius * radius);
        shape.round.height = height;
        shape.centre = object->position;
        eng_object_update_sector(cpu, object, false);
    }
    Ptr<Scenery> stand(s16 x, s16 y, s16 z) {
        const Ptr<HoldingObject> object = make_object(kCategoryScenery, x, y, z);
        give_shape(object, 300, 200);
        return object.as<Scenery>();
    }
    bool move_to(s16 x, s16 y, s16 z, s16 previous_y) {
        unit->position.set(x, y, z);
        unit->previous_position.set(-2000, previous_y, -2000);
        unit->shape.centre = unit->position;
        eng_object_update_sector(cpu, unit, false);
        return unit_collide(cpu, unit);
    }
};

TEST_F(Collisions, LandOnTopOfThings) {
    const Ptr<Scenery> tower = stand(0, -500, 0);
    EXPECT_TRUE(move_to(100, -550, 0, -650));
    EXPECT_EQ(unit->position.y, -601);
    EXPECT_EQ(unit->stands_on, tower);
    EXPECT_TRUE(unit->object_flags & kObjectHasLanded);
    EXPECT_TRUE(move_to(2000, -550, 0, -650));
    EXPECT_FALSE(unit->stands_on) << "walked off it";
}

TEST_F(Collisions, StepBesideThingsWithinTheMap) {
    stand(0, 0, 0);
    EXPECT_TRUE(move_to(10, 0, 0, 0));
    EXPECT_GE(unit->position.x, 400);
    EXPECT_EQ(unit->position.z, 0);
    unit_area->max_x = 250;
    EXPECT_TRUE(move_to(10, 0, 0, 0));
    EXPECT_LT(unit->position.x, 250);
    EXPECT_GE(std::abs(unit->position.z), 400);
    unit_area->min_x = unit_area->min_z = -250;
    unit_area->max_z = 250;
    EXPECT_TRUE(move_to(10, 0, 0, 0));
    EXPECT_EQ(unit->position.x, -2000) << "nowhere to go";
}

TEST_F(Collisions, BounceOffOtherUnits) {
    const Ptr<Unit> other = make_unit(1);
    other->position.set(0, -500, 0);
    give_shape(other, 300, 200);
    EXPECT_TRUE(move_to(0, -550, 0, -650));
    EXPECT_EQ(unit->velocity.y, -8960);
    unit->partner = other;
    unit->velocity.y = 0;
    EXPECT_TRUE(move_to(0, -550, 0, -650));
    EXPECT_EQ(unit->velocity.y, 0) << "not off the one that it holds";
}

TEST_F(Collisions, BurstInflatedUnitsOnSharpThings) {
    const Ptr<Scenery> cactus = stand(0, 0, 0);
    cactus->kind = make<SceneryKind>();
    unit->inflation = 3072;
    EXPECT_TRUE(move_to(10, 0, 0, 0));
    EXPECT_EQ(unit->position.x, 10) << "it rolls over the others";
    cactus->kind->flags = kSceneryKindIsSharp;
    EXPECT_FALSE(move_to(10, 0, 0, 0));
    EXPECT_EQ(hurt, std::vector<u32>{999});
}

}  // namespace
