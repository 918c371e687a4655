// The mission screen's scene: where everything stands, and what of it is drawn.
#include "mission_screen/scene.h"

#include "battle/models/poses.h"
#include "menus/drawing.h"
#include "mission_screen/panel_contents.h"
#include "mission_screen/panels.h"
#include "mission_screen/pictures.h"
#include "sys/match_settings.h"
#include "tests/recompiled/mission_fixture.h"

namespace {

struct MissionScene : MissionFixture {
    MissionScene() {
        eng_model_handles_init();
        *model_defs = make<RotModelDef>(kLocations);
        add_mission(0, 2).level = 0;
        add_mission(7, 1).level = 12;
        add_mission(7, 4).level = 13;
        rot_scene->view_positions[1].set(1, 2, 3);
    }
};

TEST_F(MissionScene, BeginsWithTheMissionThatWasPlayed) {
    match_settings->level = 13;
    rot_scene_build();
    EXPECT_EQ(rot_scene->location, rot_locations + 7);
    EXPECT_EQ(rot_scene->location->mission, 4);
    EXPECT_EQ(rot_scene->location->position.y, -8704);
    EXPECT_EQ(rot_camera->position.z, 3);
    EXPECT_NE(rot_scene->turn, rot_scene->wanted_turn) << "so that all places are turned at once";
    EXPECT_EQ(*rot_phase, kRotBrowses);
    EXPECT_EQ(rot_locations[1].home.x, sine_table[585].sine * 17 / 16);
    EXPECT_EQ(rot_locations[1].missions[0], *missions + 6);
}

TEST_F(MissionScene, BeginsInTheFirstPlaceWhenThereIsNoSuchLevel) {
    match_settings->level = 40;
    rot_scene_build();
    EXPECT_EQ(rot_scene->location, rot_locations);
    EXPECT_EQ(rot_scene->location->mission, 2) << "the first that there is";
}

TEST_F(MissionScene, OpensTheResultAfterABattle) {
    match_settings->level = 0;
    sys_shared_word_set(1);
    rot_scene_build();
    EXPECT_EQ(*rot_phase, kRotBrowsesAgain);
    EXPECT_EQ(sys_shared_word_get(), 0u);
}

TEST_F(MissionScene, FramesTheCurrentMissionsCube) {
    constexpr s16 kHalf = 128, kDepth = 4096;
    for (u32 i = 0; i < 8; ++i)
        marker_box[i].set(i & 1 ? kHalf : s16(-kHalf), i & 2 ? kHalf : s16(-kHalf), i & 4 ? kHalf : s16(-kHalf));
    frame_minimum->x = frame_minimum->y = 0x7FFF;
    frame_maximum->x = frame_maximum->y = -0x8000;
    for (u32 i = 0; i < 7; ++i) selection_pictures[i].width = selection_pictures[i].height = 16;

    const Ptr<RotMarker> marker = rot_marker_construct(rot_marker_new());
    rot_locations->missions[0]->marker = marker;
    marker->matrix.set_identity();
    marker->state = kMarkerRests;
    struct Frame {
        std::size_t pieces;
        s32 left, right;
    };
    const auto frame_at = [&](s16 x) {
        marker->position.set(x, 0, kDepth);
        Frame frame{0, 1000, -1000};
        for (const Packet packet : drawn([] { rot_draw_selection_frame(); })) {
            ++frame.pieces;
            frame.left = std::min<s32>(frame.left, s16(packet[2]));
            frame.right = std::max<s32>(frame.right, s16(packet[4]));
        }
        return frame;
    };

    const s32 half_width = kHalf * kDistance / (kDepth - kHalf), around = 24;
    const Frame middle = frame_at(0), left = frame_at(-1280);
    EXPECT_EQ(middle.pieces, 10u);
    EXPECT_NEAR(middle.left, kWidth / 2 - half_width - around, 1);
    EXPECT_NEAR(middle.right, kWidth / 2 + half_width + around, 1);
    EXPECT_EQ(left.left, 0) << "cut off at the screen's edge";
    EXPECT_NEAR(left.right, kWidth / 2 - 1280 * kDistance / (kDepth + kHalf) + half_width + around, 2);

    marker->state = kMarkerSettles;
    EXPECT_EQ(frame_at(0).pieces, 0u);
    marker->state = kMarkerRests;
    mission_panel->state = kPanelIsOpen;
    EXPECT_EQ(frame_at(0).pieces, 0u);
}

}  // namespace
