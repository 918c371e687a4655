#include "eng/views/cameras.h"

#include "eng/ground/ground.h"
#include "main/gte.h"
#include "sys/frames.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct Cameras : BattleFixture {
    Ptr<Camera> camera;
    const Ptr<WorldObject> object = make<WorldObject>();

    Cameras() {
        screen->width = 320;
        screen->height = 240;
        map_bounds->min_x = map_bounds->min_z = -0x4000;
        map_bounds->max_x = map_bounds->max_z = 0x4000;
        eng_view_records_reset();
        camera = eng_view_record_new();
    }
    void jump() {
        camera->flags |= kCameraJumps;
        eng_view_update(cpu, camera, object);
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

// What it looks at is in the middle of the picture, as far away as distance and height say.
TEST_F(Cameras, SeeTheirObjectInTheMiddle) {
    eng_camera_set_mode(camera, kCameraOverUnit);
    for (u32 direction = 0; direction < 8; ++direction) {
        camera->direction = direction;
        object->position.set(s16(1000 * direction), -300, -2000);
        jump();
        EXPECT_EQ(camera->yaw, s32(512 * direction));
        gte_load_transform(FIELD(drawn_view, camera));
        gte_load_vertex(0, object->position);
        gte_execute(gte_multiply(kGteByRotation, kGteOfVertex0, kGtePlusTranslation));
        const Vector seen = gte_mac();
        EXPECT_NEAR(seen.x, 0, 8) << direction;
        EXPECT_NEAR(seen.y, 0, 8) << direction;
        EXPECT_NEAR(seen.z, 6336, 8) << direction;
    }
}

TEST_F(Cameras, GlideAndTurnTheShorterWay) {
    eng_camera_set_mode(camera, kCameraOverUnit);
    jump();
    camera->direction = 7;
    object->position.x = 4000;
    eng_view_update(cpu, camera, object);
    EXPECT_EQ(camera->yaw, 4096 - 128);
    EXPECT_EQ(camera->look_at.x, 1000);
    EXPECT_EQ(camera->flags, 0u);
}

TEST_F(Cameras, StayOnTheMap) {
    eng_camera_set_mode(camera, kCameraOverUnit);
    object->position.set(0x3F00, 5, -0x4100);
    eng_view_pan(camera, 0x2000, 0, 0x1000);
    EXPECT_EQ(camera->pan_x, 0x200);
    jump();
    EXPECT_EQ(camera->look_at.x, 0x4000);
    EXPECT_EQ(camera->look_at.z, -0x4000);
    EXPECT_EQ(camera->pan_x, 0x100) << "no farther in later frames either";
}

// Whoever is looked at from the front turns away from a hill in his back.
TEST_F(Cameras, SeeFacesWithoutHillsBehind) {
    const Ptr<Point> point = make<Point>();
    camera->position.set(0, -3000, 3000);
    const auto face = [&](s16 hill) {
        (*ground_vertices)[30 * kCornersAcross + 32].height = hill;
        object->heading = 0;
        object->shape.centre.set(0, -200, 0);
        eng_view_face_object(cpu, camera, point, object);
        return u32(object->heading);
    };
    EXPECT_EQ(face(0), 0u);
    EXPECT_EQ(point->z, 1024);
    EXPECT_EQ(camera->wanted_yaw, 2048);
    EXPECT_EQ(face(-500), 64u);
    EXPECT_EQ(object->wanted_heading, 64);

    camera->wanted_height = -5000;
    camera->position.set(0, -100, -3000);
    face(-1500);
    EXPECT_EQ(camera->wanted_height, -5256) << "the hill hides him: the camera rises";
    EXPECT_EQ(face(-1500), 128u) << "and when it is high enough he turns";
}

TEST_F(Cameras, WithoutObjectOrPointStayWhereTheyLook) {
    camera->look_at.set(100, -200, 300);
    for (u32 mode = 0; mode < 12; ++mode) {
        eng_camera_set_mode(camera, mode);
        camera->flags = kCameraJumps;
        eng_view_update(cpu, camera, {});
        EXPECT_EQ(camera->look_at.x, 100) << mode;
        EXPECT_EQ(camera->look_at.z, 300) << mode;
    }
}

}  // namespace
