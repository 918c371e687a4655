#include "battle/views/cameras.h"

#include "battle/ground/ground.h"
#include "sdk/drawing/gte.h"
#include "sdk/random.h"
#include "sys/frames.h"
#include "sys/pads.h"
#include "tests/recompiled/battle_fixture.h"

#include <algorithm>

namespace {

struct Cameras : BattleFixture {
    Ptr<Camera> camera;
    const Ptr<WorldObject> object = make<WorldObject>();

    Cameras() {
        screen->width = 320;
        screen->height = 240;
        map_bounds->min_x = map_bounds->min_z = -0x4000;
        map_bounds->max_x = map_bounds->max_z = 0x4000;
        eng_cameras_init();
        camera = eng_camera_new();
    }
    void jump() {
        camera->flags |= kCameraJumps;
        eng_camera_update(cpu, camera, object);
    }
};

TEST_F(Cameras, ChangeTheirAimsWithTheMode) {
    camera->wanted_yaw = 700;
    eng_camera_set_mode(camera, kCameraOfScene);
    EXPECT_EQ(camera->last_mode, -1);
    EXPECT_EQ(camera->wanted_distance, 3200);
    EXPECT_EQ(camera->wanted_yaw, 700) << "it turns with the unit";
    eng_camera_set_mode(camera, kCameraOverUnit);
    EXPECT_EQ(camera->wanted_height, -4480);
    EXPECT_EQ(camera->wanted_yaw, 0);
    camera->wanted_height = 5;
    eng_camera_set_mode(camera, kCameraOverUnit);
    EXPECT_EQ(camera->wanted_height, 5) << "the same mode again changes nothing";
    EXPECT_EQ(camera->last_mode, kCameraOfScene);
}

TEST_F(Cameras, LookAroundInACircle) {
    camera->pan_x = 99;
    eng_camera_pan(camera, 4800, -6400, 500);
    EXPECT_EQ(camera->pan_x, 300);
    EXPECT_EQ(camera->pan_z, -400) << "exactly at the rim";
    eng_camera_pan(camera, 4800, -6400, 500);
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
    eng_camera_update(cpu, camera, object);
    EXPECT_EQ(camera->yaw, 4096 - 128);
    EXPECT_EQ(camera->look_at.x, 1000);
    EXPECT_EQ(camera->flags, 0u);
}

TEST_F(Cameras, StayOnTheMap) {
    eng_camera_set_mode(camera, kCameraOverUnit);
    object->position.set(0x3F00, 5, -0x4100);
    eng_camera_pan(camera, 0x2000, 0, 0x1000);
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
        eng_camera_face_object(cpu, camera, point, object);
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
        eng_camera_update(cpu, camera, {});
        EXPECT_EQ(camera->look_at.x, 100) << mode;
        EXPECT_EQ(camera->look_at.z, 300) << mode;
    }
}

// --- A frame in plain numbers ------------------------------------------------------------------------

s16 saturated(s32 value) { return s16(std::clamp(value, -0x8000, 0x7FFF)); }
void place_turned(ShortVector& to, const ShortVector& from, s32 yaw, s32 up, s32 ahead) {
    const s32 sine = sine_table[u32(yaw) & 0xFFF].sine, cosine = sine_table[u32(yaw) & 0xFFF].cosine;
    to.set(saturated(from.x + (sine * s16(ahead) >> 12)), saturated(from.y + s16(up)),
           saturated(from.z + (cosine * s16(ahead) >> 12)));
}

bool plain_goal(Camera& c, Ptr<WorldObject> object, Point& goal) {
    const u16 held = game_pads->held;
    switch (c.mode) {
        case kCameraOverUnit:
        case kCameraFromAbove:
        case kCameraLooksAround:
            c.wanted_yaw = c.mode == kCameraLooksAround ? 0 : s32(c.direction * 512);
            if (object) goal.set(object->position.x, object->position.y, object->position.z);
            return true;
        case kCameraOfRider:
            if (object) {
                place_turned(goal, object->position, object->heading, 0, 1024);
                c.wanted_yaw = s16(object->heading);
            }
            return true;
        case 2: {
            if (held & 0x80) c.angles.y -= 16;
            else if (held & 0x20) c.angles.y += 16;
            if (held & 0x1000) c.angles.x -= 16;
            else if (held & 0x4000) c.angles.x += 16;
            if (held & 0x400) c.position.y -= 16;
            else if (held & 0x100) c.position.y += 16;
            const SineCosine& turn = sine_table[u32(s32(c.angles.y)) & 0xFFF];
            const s32 sign = held & 0x10 ? 1 : held & 0x40 ? -1 : 0;  // the step is 4096 ahead
            c.position.x += sign * (turn.sine / 16);
            c.position.z += sign * (turn.cosine / 16);
            return false;
        }
        case kCameraStands: return false;
        case kCameraOfLifted:
            c.wanted_yaw = s32(c.direction * 512);
            if (object) goal.set(object->position.x, -77, object->position.z);
            return true;
        case kCameraOfPoint:
            c.flags &= ~1u;
            goal.set(c.point->x, c.point->y, c.point->z);
            return true;
        default: return true;
    }
}

void plain_bounds(Ram<s16>& goal, Ram<s16>& pan, bool pans) {
    if (pans) {
        const s32 sum = goal + pan;
        if (sum < -0x4000) {
            pan = s16(-0x4000 - goal);
            goal = -0x4000;
        } else if (sum > 0x4000) {
            pan = s16(0x4000 - goal);
            goal = 0x4000;
        } else {
            goal = s16(sum);
        }
    }
    goal = s16(std::clamp<s32>(goal, -0x4000, 0x4000));
}

void plain_update(Camera& c, Ptr<WorldObject> object, Point& goal) {
    goal = c.look_at;
    const bool glides = plain_goal(c, object, goal);
    const bool pans = c.flags & 2;
    plain_bounds(goal.x, c.pan_x, pans);
    plain_bounds(goal.z, c.pan_z, pans);
    if (glides) {
        if (c.flags & 1) {
            c.look_at = goal;
            c.distance = c.wanted_distance;
            c.height = c.wanted_height;
            c.yaw = c.wanted_yaw;
            c.flags &= ~1u;
        } else {
            c.look_at.x += (goal.x - c.look_at.x) * c.follow_factor >> 12;
            c.look_at.y += (goal.y - c.look_at.y) * c.follow_factor >> 12;
            c.look_at.z += (goal.z - c.look_at.z) * c.follow_factor >> 12;
            c.distance += (c.wanted_distance - c.distance) * c.follow_factor >> 12;
            c.height += (c.wanted_height - c.height) * c.follow_factor >> 12;
            const s32 yaw = c.yaw;
            s32 wanted = c.wanted_yaw;
            if (yaw != wanted) {
                if (wanted > yaw && wanted - yaw > 2048) wanted -= 4096;
                else if (wanted < yaw && yaw - wanted > 2048) wanted += 4096;
                c.yaw = (yaw + ((wanted - yaw) * c.turn_factor >> 12)) & 0xFFF;
            }
        }
        std::memcpy(&c.last_placement, &c, sizeof c.last_placement);
        place_turned(c.position, c.look_at, c.yaw, c.height, -c.distance);
        c.pitch = sdk_atan2(c.height, c.distance);
        c.angles.set(s16(c.pitch), s16(c.yaw), 0);
    }
    if (c.shake_time == 0) return;
    c.shake_time -= 1;
    if (c.shake == 0) return;
    s32 shaken[4];
    for (s32& by : shaken) by = s32(sdk_rand()) % c.shake - c.shake / 2;
    c.position.x += shaken[0];
    c.position.y += shaken[1];
    c.position.z += shaken[2];
    c.angles.z += shaken[3] >> 2;
}

TEST_F(Cameras, MoveAsInPlainNumbers) {
    const Ptr<Camera> plain = make<Camera>();
    const Ptr<Point> goal = make<Point>(), point = make<Point>();
    for (u32 i = 0; i < kCornersAcross * kCornersAcross; ++i) (*ground_vertices)[i].height = -77;
    const auto random = [](s32 least, s32 most) { return least + s32(sdk_rand()) % (most - least + 1); };
    const auto place = [&](ShortVector& at) {
        at.set(s16(random(-9000, 9000) * 2), s16(random(-3000, 500)), s16(random(-9000, 9000) * 2));
    };
    constexpr s32 kModes[] = {-1, 0, 1, 2, 3, 4, 5, 6, 7, 9, 10};
    for (u32 i = 0; i < 4000; ++i) {
        sdk_srand(i);
        for (ShortVector* at :
             {static_cast<ShortVector*>(&*point), static_cast<ShortVector*>(&object->position),
              static_cast<ShortVector*>(&camera->look_at), static_cast<ShortVector*>(&camera->position)})
            place(*at);
        object->heading = u16(random(-4096, 4096));
        camera->angles.set(s16(random(-2048, 2048)), s16(random(0, 4095)), 0);
        camera->distance = random(0, 6000);
        camera->wanted_distance = random(0, 6000);
        camera->height = random(-19200, 100);
        camera->wanted_height = random(-19200, 100);
        camera->yaw = random(0, 4095);
        camera->wanted_yaw = random(-2048, 4095);
        camera->follow_factor = random(0, 4096);
        camera->turn_factor = random(0, 4096);
        camera->direction = u32(random(0, 7));
        camera->mode = kModes[i % std::size(kModes)];
        camera->flags = u32(random(0, 3));
        camera->pan_x = s16(random(-5000, 5000));
        camera->pan_z = s16(random(-5000, 5000));
        camera->point = point;
        camera->shake_time = u16(random(0, 2));
        camera->shake = s16(random(-3, 64));
        game_pads->held = u16(random(0, 0x7FFF));
        const Ptr<WorldObject> followed = random(0, 7) ? object : Ptr<WorldObject>{};

        *plain = *camera;
        sdk_srand(i);
        plain_update(*plain, followed, *goal);
        const u32 next = sdk_rand();
        sdk_srand(i);
        eng_camera_update(cpu, camera, followed);
        ASSERT_EQ(sdk_rand(), next) << i;
        for (u32 word = 0; word < sizeof(Camera) / 4; ++word)
            ASSERT_EQ(Ptr<Ram<u32>>{camera.address}[word], Ptr<Ram<u32>>{plain.address}[word])
                << "case " << i << ", mode " << camera->mode << ", word " << word;
    }
}

}  // namespace
