#include "battle/map_objects/types.h"

#include "battle/blocks/contents.h"
#include "battle/level/entries.h"
#include "tests/recompiled/map_object_fixture.h"

namespace {

struct MapObjectTypes : MapObjectFixture {
    MapObjectType& type(u16 id) { return *game_map_object_type(id); }
    std::vector<u32> existing() {
        std::vector<u32> ids;
        for (u32 id = 0; id < 100; ++id)
            if (game_map_object_type(u16(id))) ids.push_back(id);
        return ids;
    }
};

TEST_F(MapObjectTypes, AreThoseOfTheLevelOfItsToysAndOfItsMap) {
    const Ptr<LevelEntry> toys = make<LevelEntry>(2);
    toys[0].category = kEntryMapObject;
    toys[0].value = 7;
    toys[1].category = kEntryWeapon;
    toys[1].value = 8;
    level_slots[17] = toys;
    level_slots[0] = toys + 1;
    match_settings->level = 22;
    build_types({7, 5, 5, 79});
    EXPECT_EQ(existing(), (std::vector<u32>{5, 7, 79, 83}));

    match_settings->level = 1;
    level_slots[17] = {};
    build_types({});
    EXPECT_TRUE(existing().empty());
    build_types({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 200});
    EXPECT_EQ(existing().size(), 12u) << "any number, but only ids that there are";
}

TEST_F(MapObjectTypes, ScaleTheNumbersOfTheDisc) {
    MapObjectTypeData& data = table->types[6];
    data.kind = kKindPlane;
    data.top_speed = 100 * 64;
    data.thrust = 4 * 64;
    data.brake = 64 * 3;
    data.steering_step = 20 * 4096;
    data.bank = 300;
    data.hard_bank = 8192;
    data.turn_step = 64 * 5;
    table->types[9].kind = kKindWalker;
    table->types[9].turn_step = 64 * 5;
    table->types[9].weapon = 88;
    table->types[9].second_weapon = 89;
    build_types({6, 9});
    EXPECT_EQ(type(9).weapons[0], 88);
    EXPECT_EQ(type(9).weapons[1], -1) << "there is no such weapon";
    EXPECT_EQ(type(6).top_speed, 100);
    EXPECT_EQ(type(6).brake, -3);
    EXPECT_EQ(type(6).track_steering, 20 * 1143 / 4);
    EXPECT_EQ(type(6).hard_bank, 600);
    EXPECT_EQ(type(6).turn_return, 5);
    EXPECT_EQ(type(9).turn_return, 15);
    EXPECT_EQ(type(9).track_steering, 0) << "no thrust";
    EXPECT_EQ(type(9).engine_sound, 8);
}

TEST_F(MapObjectTypes, FindTheirPartsInTheModel) {
    give_model(14, {{"HULL", {0, 0, 0}},
                    {"PERCH1", {0, -100, 50}},
                    {"PERCH2", {0, -150, -50}},
                    {"PERCH10", {0, 0, 0}},
                    {"TREADS2", {200, 0, 0}},
                    {"ROLLER4", {-100, 0, 0}},
                    {"SWIVEL", {10, -200, 30}},
                    {"FIRSTG_A", {15, -220, 90}},
                    {"GUNABAFT", {0, 0, 0}}});
    give_model(81, {{"HULL", {0, 0, 0}}, {"NECK", {0, -10, 0}}});
    give_model(15, {{"HULL", {0, 0, 0}}, {"NECK", {0, -10, 0}}});
    table->types[14].steering_limit = 512;
    table->types[15].steering_limit = 2048;
    build_types({14, 15, 81});
    const MapObjectType& tank = type(14);
    EXPECT_EQ(tank.seats, 2);
    EXPECT_EQ(tank.seat_points[0].y, 100) << "the rider's feet";
    EXPECT_EQ(tank.seat_points[1].z, -50);
    EXPECT_EQ(tank.operator_seat, 1);
    EXPECT_EQ(tank.track_nodes[0], -1);
    EXPECT_EQ(tank.track_nodes[1], 4);
    EXPECT_EQ(tank.wheel_nodes[3], 5);
    EXPECT_EQ(tank.other_steered_node, -1);
    EXPECT_EQ(tank.turret_node, 6);
    EXPECT_EQ(tank.pivot.y, -200);
    const ModelNode& gun = models[model_numbers[kCategoryMapObject][14]]->parts[0]->nodes[7];
    EXPECT_EQ(gun.position.x, 5) << "from the pivot";
    EXPECT_EQ(gun.position.z, 60);
    EXPECT_EQ(tank.box[0], 400) << "from the wheel to the tread";
    EXPECT_EQ(tank.centre.x, 50);
    EXPECT_EQ(tank.turret_box[1], 100);
    EXPECT_EQ(tank.turn_radius, 500);
    EXPECT_EQ(tank.point_count, 5);
    EXPECT_EQ(tank.points[2].x, -320);
    EXPECT_EQ(tank.points[2].rest, kPointIsBack | kPointIsLeft);

    EXPECT_EQ(type(15).turret_node, -1);
    EXPECT_EQ(type(15).turn_radius, 1) << "cannot be divided";
    EXPECT_EQ(type(81).turret_node, 1);
}

}  // namespace
