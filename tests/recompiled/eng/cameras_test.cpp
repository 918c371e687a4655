#include "eng/views/cameras.h"

#include "eng/ground/ground.h"
#include "main/gte.h"
#include "sys/frames.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct Cameras : BattleFixture {
    Ptr<Camera> camera;

    Cameras() {
        screen->width = 320;
        screen->height = 240;
        map_bounds->min_x = map_bounds->min_z = -0x4000;
        map_bounds->max_x = map_bounds->max_z = 0x4000;
        eng_view_records_reset();
        camera = eng_view_record_new();
    }
};

TEST_F(Cameras, ChangeTheirAimsWithTheMode) {
    camera->wanted_yaw = 700;
    eng_camera_set_mode(camera, kCameraSecond);
    EXPECT_EQ(camera->last_mode, -1);
    EXPECT_EQ(camera->wanted_distance, 3200);
    EXPECT_EQ(camera->wanted_yaw, 700) << "it turns with the unit";
    eng_camera_set_mode(camera, kCameraOverUnit);
    EXPECT_EQ(camera->wanted_height, -4480);
    EXPECT_EQ(camera->wanted_yaw, 0);
    camera->wanted_height = 5;
    eng_camera_set_mode(camera, kCameraOverUnit);
    EXPECT_EQ(camera->wanted_height, 5) << "the same mode again changes nothing";
    EXPECT_EQ(camera->last_mode, kCameraSecond);
}

TEST_F(Cameras, LookAroundInACircle) {
    camera->pan_x = 99;
    eng_view_pan(camera, 4800, -6400, 500);
    EXPECT_EQ(camera->pan_x, 300);
    EXPECT_EQ(camera->pan_z, -400) << "exactly at the rim";
    eng_view_pan(camera, 4800, -6400, 500);
    EXPECT_NEAR(camera->pan_x, 300, 4);
    EXPECT_NEAR(camera->pan_z, -400, 4);
}

}  // namespace
