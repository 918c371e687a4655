#include "battle/views/screen_views.h"

#include "graphics/gte.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "sys/match_settings.h"
#include "sys/ordering_table.h"
#include "tests/recompiled/battle_fixture.h"

#include <array>

namespace {

using Rect = std::array<s32, 4>;
Rect numbers(const GpuRect& r) { return {r.x, r.y, r.w, r.h}; }

struct ScreenViews : BattleFixture {
    Ptr<ScreenView> view;

    ScreenViews() {
        screen->width = 320;
        screen->height = 240;
        sys_frame_alloc_prims(145600);
        *current_frame_record = frame_record(1);
        screen->frame = 1;
        current_frame().drawing.clip.set(0, 240, 320, 240);
        current_frame().list = make<Ram<u32>>(2);
        sys_ot_clear();
        eng_screen_views_init();
        view = eng_screen_view_new();
    }
    void place(u32 last_view, u8 number) {
        match_settings->last_view = last_view;
        eng_screen_view_place(view, true, number);
    }
};

TEST_F(ScreenViews, ShareTheScreen) {
    struct {
        u32 last_view;
        u8 number;
        Rect place;
        u32 distance, width_angle, height_angle;
    } const cases[] = {
        {0, 0, {0, 0, 320, 240}, 772, 512, 393},   {1, 0, {0, 0, 320, 119}, 514, 768, 294},
        {1, 1, {0, 120, 320, 119}, 514, 768, 294}, {2, 1, {160, 0, 159, 119}, 514, 400, 310},
        {3, 2, {0, 120, 159, 119}, 514, 400, 310}, {3, 3, {160, 120, 159, 119}, 514, 400, 310},
    };
    for (const auto& c : cases) {
        place(c.last_view, c.number);
        EXPECT_EQ(numbers(view->place), c.place);
        EXPECT_EQ(view->distance, c.distance);
        EXPECT_EQ(view->width_angle, c.width_angle);
        EXPECT_EQ(view->height_angle, c.height_angle);
    }
}

TEST_F(ScreenViews, AreCutOffAtTheDisplaysEdges) {
    view->place.set(-10, 230, 100, 100);
    eng_screen_view_clip(view);
    EXPECT_EQ(numbers(view->visible), (Rect{0, 230, 90, 10}));
    view->place.set(300, -5, 100, 10);
    eng_screen_view_clip(view);
    EXPECT_EQ(numbers(view->visible), (Rect{300, 0, 20, 5}));
    view->place.set(320, 0, 10, 10);
    eng_screen_view_clip(view);
    EXPECT_EQ(view->is_hidden, 1u);
    view->place.set(0, 0, 10, 10);
    eng_screen_view_clip(view);
    EXPECT_EQ(view->is_hidden, 1u) << "for good";
    eng_screen_view_draw_into(view);
    EXPECT_EQ(current_frame().packets, 0u);
}

TEST_F(ScreenViews, KeepTheirMiddleWhereTheyAreCutOff) {
    view->place.set(300, 0, 100, 60);
    view->distance = 514;
    eng_screen_view_project(view);
    EXPECT_EQ(drawn_view->width, 21);
    EXPECT_EQ(drawn_view->height, 61);
    EXPECT_EQ(drawn_view->distance, 514);
    EXPECT_EQ(gte_read_control(kGteOffsetX), 50u << 16);
    EXPECT_EQ(gte_read_control(kGteOffsetY), 30u << 16);
}

TEST_F(ScreenViews, TellTheGpuWhereToDrawBeforeAllElse) {
    place(1, 1);
    eng_screen_view_clip(view);
    eng_screen_view_draw_into(view);
    const Packet packet = ordering_table->slots[2047].first;
    ASSERT_TRUE(packet);
    EXPECT_EQ(packet[0], 0x04000000u);
    EXPECT_EQ(packet[1], sdk_gpu_area_start_word(0, 360));
    EXPECT_EQ(packet[2], sdk_gpu_area_end_word(319, 478));
    EXPECT_EQ(packet[3], 0xE5000000u | 360 << 11);

    const Packet list = current_frame().list;
    packet_set_length(list, 0);
    eng_draw_into_whole_frame();
    const Packet whole{list[0] & 0xFFFFFF};
    EXPECT_EQ(list[0] >> 24, 0u);
    EXPECT_EQ(whole[2], sdk_gpu_area_end_word(319, 479));
    EXPECT_EQ(current_frame().packets, 2u);
}

}  // namespace
