#include "battle/level/placing.h"

#include "battle/blocks/team_base.h"
#include "battle/ground/ground.h"
#include "battle/level/map.h"
#include "battle/shapes/shapes.h"
#include "battle/teams/team.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct Placing : BattleFixture {
    const Ptr<Point> point = make<Point>();

    Placing() {
        map_bounds->min_x = map_bounds->min_z = -0x4000;
        map_bounds->max_x = map_bounds->max_z = 0x4000;
    }
};

TEST_F(Placing, PointsBesideObjectsStayOnTheMap) {
    const Ptr<Actor> unit = make<Actor>();
    eng_shape_construct(FIELD(unit, shape));
    unit->shape.round.radius = 72;
    unit->position.set(1000, -50, 2000);
    unit->heading = 1024;  // along x
    const struct {
        s16 x, angle, to_x, to_z;
    } cases[] = {{1000, 0, 1200, 2000},
                 {1000, 1024, 1000, 1800},
                 {1000, 2048, 800, 2000},
                 {16300, 0, 16383, 2000},
                 {-16184, 2048, -16383, 2000}};
    for (const auto& [x, angle, to_x, to_z] : cases) {
        unit->position.x = x;
        eng_object_point_beside(unit, point, angle);
        EXPECT_EQ(point->x, to_x);
        EXPECT_EQ(point->y, 0);
        EXPECT_EQ(point->z, to_z);
    }

    unit->shape.kind = kShapeBox;
    unit->shape.front.set(500, 0, 600);
    eng_object_point_beside(unit, point, 0);
    EXPECT_EQ(point->x, 628);
}

TEST_F(Placing, WorkIsDoneInTheBaseThatIsNear) {
    const Ptr<Actor> unit = make<Actor>();
    const Ptr<TeamBase> base = make<TeamBase>();
    eng_shape_construct(FIELD(unit, shape));
    unit->position.set(0, 0, 40);
    unit->heading = 1024;
    eng_object_cell_ahead(unit, point);
    EXPECT_EQ(point->x, 384) << "the middle of a half-cell";
    EXPECT_EQ(point->z, 128);

    base->grid_x = 300;
    base->grid_z = -256;
    base->width = base->depth = 512;
    teams->base = base;
    unit->owner = teams;
    eng_object_cell_ahead(unit, point);
    EXPECT_EQ(point->x, 384) << "428 is the footprint's near end";
    EXPECT_EQ(point->z, 128);
    unit->position.x = 600;
    eng_object_cell_ahead(unit, point);
    EXPECT_EQ(point->x, 640) << "684 is its far end";
}

TEST_F(Placing, TheNearestSceneryIsOneThatStands) {
    const Ptr<Scenery> objects = make<Scenery>(5);
    const Ptr<Ram<Ptr<Scenery>>> found = make<Ram<Ptr<Scenery>>>();
    *scenery = objects;
    *scenery_count = 4;
    for (u32 i = 0; i < 5; ++i) objects[i].position.x = s16(10 * (4 - i));  // the last is a spare one
    EXPECT_EQ(eng_scenery_nearest(found, point, 0, 0), 100u);
    EXPECT_EQ(*found, objects + 3);
    objects[3].flags = kSceneryIsWrecked;
    objects[2].id = -1;
    EXPECT_EQ(eng_scenery_nearest(found, point, 0, 0), 900u);
    EXPECT_EQ(eng_scenery_nearest(found, point, 901, 1601), 1600u);
    EXPECT_EQ(*found, objects);
    EXPECT_EQ(eng_scenery_nearest(found, point, 0, 900), ~0u);
    EXPECT_EQ(*found, objects) << "stays as it was";
}

TEST_F(Placing, FocusPointsAreDrawnFromThoseThatThereAre) {
    const Ptr<Ram<u32>> block = make<Ram<u32>>(40);
    *level_block = block.as<LevelBlock>();
    const Ptr<PointList> points{(block + 20).address};
    level_block->get()->focus_points = 80;
    EXPECT_EQ(eng_level_block_section(offsetof(LevelBlock, focus_points)), points.address);
    focus_picks[0] = 7;
    eng_level_pick_focus_points();
    EXPECT_EQ(focus_picks[0], 7);
    points->count = 3;
    eng_level_pick_focus_points();
    for (u32 i = 0; i < 4; ++i) EXPECT_LT(focus_picks[i], 3);
}

}  // namespace
