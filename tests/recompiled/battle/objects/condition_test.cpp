#include "battle/objects/condition.h"

#include "tests/recompiled/world_fixture.h"

namespace {

struct Condition : WorldFixture {
    const Ptr<HoldingObject> object = make_object(0);
};

TEST_F(Condition, TakesDamageAndRepairs) {
    object->damage = 90;
    EXPECT_FALSE(eng_object_take_damage(object, 10)) << "just enough strength";
    EXPECT_TRUE(eng_object_take_damage(object, 1));
    EXPECT_EQ(object->damage, 100);
    eng_object_repair(object, 75);
    EXPECT_EQ(eng_object_health(object), 3072);
    EXPECT_EQ(eng_object_health_percent(object), 75);
    eng_object_repair(object, 999);
    EXPECT_EQ(object->damage, 0);

    constexpr struct {
        s16 strength;
        s32 change, result;
    } kCases[] = {{250, 100, 300}, {320, 5, 320}, {320, -5, 300}, {10, -20, 0}, {10, 0x7FFFFFFF, 300}};
    for (const auto& [strength, change, result] : kCases) {
        object->strength = strength;
        eng_object_change_strength(object, change);
        EXPECT_EQ(object->strength, result) << strength << " " << change;
    }
    object->strength = 0;
    EXPECT_EQ(eng_object_health_percent(object), 0);
}

TEST_F(Condition, FlashesOnceForAHitThenPauses) {
    eng_object_flash(object, 1, 3);
    for (const u8 left : {3, 2, 1, 2}) EXPECT_EQ(eng_object_flash_update(object), left);
    eng_object_flash(object, 1, 3);
    EXPECT_EQ(object->flash, 0) << "refused in the pause";
    eng_object_flash_update(object);
    eng_object_flash_update(object);
    eng_object_flash(object, 1, 3);
    EXPECT_EQ(object->flash, 1);
    for (const auto& [order, flash] : {std::pair(573, 3), std::pair(263, 4), std::pair(262, 2)}) {
        eng_object_flash_for_order(object, u32(order), 10);
        EXPECT_EQ(object->flash, flash);
        EXPECT_EQ(object->flash_time, 18);
    }
}

TEST_F(Condition, RefersToWhatItRanInto) {
    const Ptr<HoldingObject> wall = make_object(3), tree = make_object(3);
    eng_object_set_touched(object, wall);
    eng_object_set_touched(object, wall);
    eng_object_set_touched(object, tree);
    eng_object_unregister(cpu, wall);
    EXPECT_TRUE(forgotten.empty());
    eng_object_unregister(cpu, tree);
    EXPECT_EQ(forgotten, (Heard{{object, tree}}));
    eng_object_forget_touched(object, wall);
    EXPECT_EQ(object->touched, tree);
    eng_object_forget_touched(object, tree);
    EXPECT_FALSE(object->touched);
}

TEST_F(Condition, IsInsideWhatIsLessThanTwiceItsSizeAway) {
    const Ptr<HoldingObject> other = make_object(3, 700);
    for (const Ptr<HoldingObject> o : {object, other}) {
        o->shape.kind = kShapeSphere;
        o->shape.round.radius = 100;
        o->shape.centre.x = o->position.x;
    }
    EXPECT_FALSE(eng_object_is_inside(cpu, object, other));
    object->position.set(401, -5000, 0);
    EXPECT_TRUE(eng_object_is_inside(cpu, object, other));
    object->position.x = 400;
    EXPECT_FALSE(eng_object_is_inside(cpu, object, other));
}

}  // namespace
