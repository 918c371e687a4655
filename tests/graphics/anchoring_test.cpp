// 2D pieces on wide screens.
#include "console/hooks.h"
#include "console/images.h"
#include "game_hooks.h"
#include "graphics/hooks.h"
#include "graphics/world_vertices.h"
#include "host/hooks.h"
#include "host/present.h"
#include "host/settings.h"
#include "host/widescreen.h"
#include "sys/frames.h"
#include "tests/graphics/recording_renderer.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <span>

namespace {

struct Anchoring : testing::Test {
    Anchoring() {
        settings = {};
        gpu_reset();
        gpu_renderer.reset(renderer);
        gpu_write_reg(4, 0x08000001);  // 320 pixels wide
        send({0xE3000000, 0xE4000000 | 239 << 10 | 319});
        gpu_flip();
        for (s32 i = 0; i < 64; ++i) world_vertices.mark(100 + i, 100);
    }
    ~Anchoring() override {
        gpu_renderer.reset();
        gpu_packet_marks = {};
        settings = {};
        gpu_flip();
    }

    static void send(std::initializer_list<u32> words) { gpu_gp0_block(words.begin(), u32(words.size())); }
    static void rect(u32 x, u32 y, u32 width, u32 height) { send({0x60000000, y << 16 | x, height << 16 | width}); }
    static void triangle(u32 x, u32 y) { send({0x20000000, y << 16 | x, y << 16 | (x + 9), (y + 9) << 16 | x}); }

    RecordingRenderer* const renderer = new RecordingRenderer;  // gpu_renderer owns it
    std::vector<Primitive>& drawn = renderer->drawn;
};

TEST_F(Anchoring, PiecesKeepToTheirPartOfTheScreen) {
    settings.hud_scale = 50;
    const struct {
        u32 x, y;
        f32 anchor_x, anchor_y;
    } cases[] = {{10, 10, 0, 0}, {150, 10, 160, 0}, {300, 110, 320, 120}, {10, 220, 0, 240}};
    for (const auto& c : cases) {
        drawn.clear();
        rect(c.x, c.y, 8, 8);
        rect(c.x + 10, c.y, 2, 8);  // so near that it is the same piece
        EXPECT_TRUE(drawn.empty());
        send({0x02000000, 0, 0});  // fills keep their turn
        ASSERT_EQ(drawn.size(), 2u);
        for (const Primitive& record : drawn) {
            EXPECT_FLOAT_EQ(record.state.scale_x, 0.375f);
            EXPECT_FLOAT_EQ(record.state.scale_y, 0.5f);
            EXPECT_FLOAT_EQ(record.state.anchor_x, c.anchor_x) << c.x;
            EXPECT_FLOAT_EQ(record.state.anchor_y, c.anchor_y) << c.y;
        }
    }
}

TEST_F(Anchoring, MarksOnTargetsStayWithThem) {
    world_vertices.place_packets(0x80001000, 0x80001010);
    world_vertices.place_packets(0x80001010, 0x80001028);
    gpu_packet_marks.address = 0x1010;
    rect(20, 100, 40, 20);
    gpu_packet_marks.address = 0x1028;
    rect(62, 100, 8, 8);  // the HUD's, however near
    send({0x02000000, 0, 0});
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_FLOAT_EQ(drawn[0].state.anchor_x, 40);
    EXPECT_FLOAT_EQ(drawn[1].state.anchor_x, 0);

    world_vertices.forget_packets(0x80001000, 0x80002000);  // the next view's packets are written there
    EXPECT_FALSE(world_vertices.is_placed(0x1010));
}

TEST_F(Anchoring, TheWorldIsDrawnAsItIs) {
    rect(10, 10, 8, 8);
    triangle(100, 100);           // two of its corners were projected
    ASSERT_EQ(drawn.size(), 2u);  // what was held lay behind it in the same view, so it belongs to the world
    EXPECT_FLOAT_EQ(drawn[0].state.scale_x, 0.75f);
    EXPECT_FLOAT_EQ(drawn[0].state.anchor_x, 14);
    EXPECT_FLOAT_EQ(drawn[0].state.scale_y, 1);
    EXPECT_FLOAT_EQ(drawn[1].state.scale_x, 1);

    drawn.clear();
    send({0x40000000, 100 << 16 | 100, 90 << 16 | 100});  // a line that begins at a projected place
    send({0xE5000000 | 50, 0x02000000, 0, 0});            // where the next vertices lie does not matter
    EXPECT_FLOAT_EQ(drawn.at(0).state.anchor_x, 100.5);
    send({0xE5000000});
    drawn.clear();
    rect(100, 100, 8, 8);  // a sprite there is still a part of the HUD
    send({0x02000000, 0, 0});
    EXPECT_FLOAT_EQ(drawn.at(0).state.anchor_x, 0);
    drawn.clear();

    gpu_packet_marks.injected = true;  // the additions' own pieces are never the world
    triangle(100, 100);
    EXPECT_TRUE(drawn.empty());
}

TEST_F(Anchoring, UprightPicturesAreOfTheWorldWithAllTheirCorners) {
    const auto picture = [] {
        send({0x28000000, 100 << 16 | 100, 100 << 16 | 140, 130 << 16 | 100, 130 << 16 | 140});
        send({0x02000000, 0, 0});
    };
    picture();  // two corners lie where something was projected
    EXPECT_FLOAT_EQ(drawn.at(0).state.scale_x, 0.75f);
    drawn.clear();
    for (const s32 x : {100, 140}) world_vertices.mark(x, 130);
    picture();
    EXPECT_FLOAT_EQ(drawn.at(0).state.scale_x, 1);
}

TEST_F(Anchoring, WideRecordsKeepTheOrder) {
    rect(10, 10, 8, 8);
    rect(0, 0, 320, 240);
    rect(300, 10, 8, 8);
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_EQ(drawn[0].width, 8);
    EXPECT_EQ(drawn[1].width, 320);
    EXPECT_FLOAT_EQ(drawn[1].state.scale_x, 1);
    gpu_flip();
    EXPECT_EQ(drawn.size(), 3u);
}

// The radar beside the modern HUD: marks at its edge do not move it, and belong to it.
TEST_F(Anchoring, PicturesKeepTheMarginOfTheModernHud) {
    cpu_build_registry();  // a game that has this HUD
    settings.hud_style = Settings::hud_modern;
    gpu_write_reg(4, 0x03000000);  // the picture is on
    const Ptr<Ram<u8>> clock{0x80100000};
    *clock = '9';
    hud_tag_text({clock.address});
    hud_tag_list_end();
    hud_frame_swap();
    const OverlayPiece* pieces[4]{};
    hud_frame(1280, 720, pieces);
    const f32 margin = 320 * 24 / 1280.f;

    const auto picture = [](u32 x) {
        send({0x2C000000, 20 << 16 | x, 0, 20 << 16 | (x + 40), 0, 60 << 16 | x, 0, 60 << 16 | (x + 40), 0});
    };
    picture(30);
    rect(24, 30, 8, 8);
    picture(250);
    send({0x02000000, 0, 0});
    ASSERT_EQ(drawn.size(), 5u);  // a picture is two triangles
    const auto shown_x = [&](u32 record, f32 x) {
        const DrawState& state = drawn[record].state;
        return state.anchor_x + (x - state.anchor_x) * state.scale_x;
    };
    EXPECT_NEAR(shown_x(0, 30), margin, 0.01f);
    EXPECT_FLOAT_EQ(drawn[2].state.anchor_x, drawn[0].state.anchor_x);
    EXPECT_NEAR(shown_x(4, 291), 320 - margin, 0.01f);
    EXPECT_FLOAT_EQ(drawn[0].state.scale_y, 1);
}

TEST_F(Anchoring, TheRadarOfTheModernHudIsASmoothDisc) {
    cpu_build_registry();
    *current_frame_record = frame_record(0);
    current_frame().next_packet = 0x80101000;
    {
        const HudTag tag(kHudRadar);
        current_frame().next_packet = 0x80101100;
    }
    EXPECT_EQ(hud_tag_classify(0x101000), kHudDrawn);
    settings.hud_style = Settings::hud_modern;
    gpu_packet_marks.hud_class = hud_tag_classify(0x101000);
    const auto draw_quarter = [](u32 x, u32 y) {  // from the middle to a corner
        send({0x2E606060, 57 << 16 | 134, 0, 57 << 16 | x, 0, y << 16 | 134, 0, y << 16 | x, 0});
    };
    for (const u32 y : {25, 89})
        for (const u32 x : {70, 198}) draw_quarter(x, y);
    gpu_packet_marks = {};
    rect(100, 50, 8, 8);
    send({0x02000000, 0, 0});
    hud_tag_list_end();

    ASSERT_EQ(drawn.size(), 97u);
    EXPECT_EQ(drawn.back().kind, Primitive::rectangle);  // marks lie on it
    drawn.pop_back();
    f32 left = 320, right = 0, top = 240, bottom = 0;
    for (const Primitive& part : drawn) {
        EXPECT_EQ(part.mode, kSemiTransparent);
        for (const PrimitiveVertex& vertex : std::span(part.vertex, 3)) {
            EXPECT_EQ(vertex.r, 0x60);
            left = std::min(left, f32(vertex.x) + vertex.fx), right = std::max(right, f32(vertex.x) + vertex.fx);
            top = std::min(top, f32(vertex.y) + vertex.fy), bottom = std::max(bottom, f32(vertex.y) + vertex.fy);
        }
    }
    EXPECT_NEAR(left, 70.5, 0.01);
    EXPECT_NEAR(right, 197.5, 0.01);
    EXPECT_NEAR(top, 25.25, 0.01);
    EXPECT_NEAR(bottom, 88.75, 0.01);
}

// The pictures in between tell things apart by their packets.
TEST_F(Anchoring, HeldRecordsKeepTheMarksOfTheirPackets) {
    for (const u32 packet : {0x100u, 0x200u}) {
        gpu_packet_marks = {.address = packet};
        rect(10, 10, 8, 8);
    }
    gpu_packet_marks = {.address = 0x300};
    rect(0, 0, 320, 240);
    EXPECT_EQ(renderer->packets, (std::vector<u32>{0x100, 0x200, 0x300}));
    EXPECT_EQ(gpu_packet_marks.address, 0x300u);
}

TEST_F(Anchoring, HoldsNoMoreThanItMust) {
    for (int i = 0; i < 1025; ++i) rect(10, 10, 8, 8);
    EXPECT_EQ(drawn.size(), 1024u);
    send({0xE4000000 | 239 << 10 | 318});
    rect(10, 10, 8, 8);  // another view
    EXPECT_EQ(drawn.size(), 1025u);
    settings.widescreen_2d = false;
    gpu_flip();
    drawn.clear();
    rect(10, 10, 8, 8);
    EXPECT_EQ(drawn.size(), 1u);
    EXPECT_FLOAT_EQ(drawn[0].state.scale_x, 1);
}

TEST_F(Anchoring, AGameWithoutAWorldIsFlat) {
    auto show_frame = [y = 0u]() mutable { gpu_write_reg(4, 0x05000000 | (y ^= 1) << 10); };
    show_frame();
    show_frame();
    EXPECT_FALSE(widescreen.picture_is_flat());  // the marks are still those of the last frame but one
    for (int i = 0; i < 3; ++i) show_frame();
    EXPECT_TRUE(widescreen.picture_is_flat());
    for (int i = 0; i < 64; ++i) world_vertices.mark(i, 0);
    for (int i = 0; i < 4; ++i) {  // a game that draws in place
        rect(0, 0, 320, 240);
        gpu_flip();
    }
    EXPECT_FALSE(widescreen.picture_is_flat());
    for (int i = 0; i < 20; ++i) gpu_flip();  // and one that waits while its last frame is shown
    EXPECT_FALSE(widescreen.picture_is_flat());
}

}  // namespace
