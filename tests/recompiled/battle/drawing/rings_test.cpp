/*
 * Draws rings and checks how many packets they take from the frame, which slots of the ordering
 * table they reach and what their quads contain. The fixture allocates packet memory, loads an
 * unturned camera into the GTE and clears the ordering table, all of which has to happen before a
 * ring is drawn. Counts are differences of the frame's packet counter, so several rings can follow
 * each other in one test.
 */
#include "battle/drawing/rings.h"

#include "battle/drawing/polygons.h"
#include "sdk/drawing/gte.h"
#include "sys/frames.h"
#include "tests/recompiled/battle_fixture.h"

namespace {

struct Rings : BattleFixture {
    const Ptr<Point> centre = make<Point>();

    Rings() {
        sys_frame_alloc_prims(145600);
        *current_frame_record = frame_record(0);
        const Ptr<Transform> camera = make<Transform>();
        for (u32 i = 0; i < 3; ++i) (&camera->rotation.rows[i].x)[i] = 4096;
        gte_load_transform(camera);
        gte_write_control(kGteDistance, 512);
        gte_write_control(kGteOffsetX, 160 << 16);
        gte_write_control(kGteOffsetY, 120 << 16);
        drawn_view->distance = 512;
        drawn_view->width = 321;
        drawn_view->height = 241;
        centre->set(0, 0, 2000);
        sys_ot_clear();
    }

    u32 drawn(auto draw) {
        const u32 before = current_frame().packets;
        draw();
        return current_frame().packets - before;
    }
    u32 ring(u32 shape, s32 radius = 400) {
        return drawn([&] { eng_draw_ring(radius, radius / 2, 0xFF, 0, shape, kBlendAdd, centre, 100); });
    }
};

TEST_F(Rings, HaveMorePartsTheLargerTheyAre) {
    EXPECT_EQ(ring(kRingAlongX), 8u) << "seven and a sliver";
    centre->z = 30000;
    EXPECT_EQ(ring(kRingAlongX, 8191), 32u);
    // At depth 30000 this is 32000 * 512 / 30000 = 546 to the right of the middle, far beyond a
    // width of 321.
    centre->x = 32000;
    EXPECT_EQ(ring(kRingAlongX), 0u) << "beside the screen";
}

TEST_F(Rings, AreDrawnBetweenTwoDepths) {
    for (const auto& [depth, parts] :
         {std::pair(499, 0u), std::pair(500, 8u), std::pair(32764, 8u), std::pair(32765, 0u)}) {
        centre->z = s16(depth);
        EXPECT_EQ(ring(kRingAlongX, 10), parts) << depth;
    }
    // Slots are depth / 16: 500 gives 31 and 32764 gives 2047.
    EXPECT_TRUE(ordering_table->slots[31].first);
    EXPECT_TRUE(ordering_table->slots[2047].first);
}

TEST_F(Rings, ShadeFromOneColourToTheOther) {
    eng_draw_flattened_ring(400, 200, 0x80112233, 0x445566, kRingFlat, kBlendSubtract, centre);
    const Packet packet = ordering_table->slots[2000 >> 4].first;
    ASSERT_TRUE(packet);
    EXPECT_EQ(packet[1], 0xE1000240u);
    EXPECT_EQ(packet[2], 0x3A112233u);
    EXPECT_EQ(packet[4], 0x80112233u);
    EXPECT_EQ(packet[6], 0x445566u);
}

TEST_F(Rings, AreLeftOutWhenTheFrameIsFull) {
    // Leaves 15 words. A part needs ten, for link, drawing mode, four colours and four corners, so
    // one fits and the second does not.
    frame_take(145600 / 4 - 15);
    EXPECT_EQ(ring(kRingAlongX), 1u);
}

}  // namespace
