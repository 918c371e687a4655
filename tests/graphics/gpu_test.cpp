/*
 * Drives the graphics processor through its two ports and checks what comes out: status bits,
 * answers, VRAM, the picture shown and the records handed to the renderer. The fixture resets the
 * processor and installs a recorder, gp0 and gp1 send words, and the tests then read what the
 * recorder noted. Tests that need real pixels put the software renderer in its place, which
 * destroys the recorder, so the fixture's pointer must not be used from there on. Vertical blanks
 * are made by calling gpu_flip directly.
 */
#include "graphics/gpu.h"

#include "graphics/world_vertices.h"
#include "host/headless/headless.h"
#include "host/pacing.h"
#include "host/settings.h"
#include "host/widescreen.h"
#include "tests/graphics/recording_renderer.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kStatusPort = 4;

void gp1(u32 value) { gpu_write_reg(kStatusPort, value); }
void gp0(std::initializer_list<u32> words) { gpu_gp0_block(words.begin(), u32(words.size())); }
u32 status() { return gpu_read_reg(kStatusPort); }
// The question goes to the control port, and the answer waits in the data port until it is read.
u32 ask(u32 question) {
    gp1(0x10000000 | question);
    return gpu_read_data();
}
// Both halves are masked, or the sign of a negative x would fill the half of y: (-30, 20) becomes
// 0x0014FFE2.
u32 place(s32 x, s32 y) { return (u32(y) & 0xFFFF) << 16 | (u32(x) & 0xFFFF); }

struct Gpu : testing::Test {
    Gpu() {
        gpu_reset();
        gpu_renderer.reset(renderer);
    }
    // These are globals, so whatever a test leaves in them would reach the next one.
    ~Gpu() override {
        gpu_renderer.reset();
        gpu_packet_marks = {};
        world_vertices.precise = false;
    }
    RecordingRenderer* const renderer = new RecordingRenderer;  // gpu_renderer owns it
};

TEST_F(Gpu, DisplayModeFollowsItsRegisters) {
    // The height is the range's end less its start: 16 to 255 gives 239 lines. An empty range and
    // one of 257 lines both give 240, while 256 is kept. Mode 0x27 doubles 240 to 480; 0x07 has
    // the bit for the height but no interlacing, and stays at 240.
    const struct {
        u32 mode, vertical_range;
        s32 width, height;
        bool colour_24, interlaced;
    } cases[] = {
        {0x00, 16 | 255 << 10, 256, 239, false, false},
        {0x01, 16 | 256 << 10, 320, 240, false, false},
        {0x02, 0, 512, 240, false, false},
        {0x03, 1 | 258 << 10, 640, 240, false, false},
        {0x41, 0 | 256 << 10, 368, 256, false, false},
        {0x27, 16 | 256 << 10, 640, 480, false, true},
        {0x13, 16 | 256 << 10, 640, 240, true, false},
        {0x07, 16 | 256 << 10, 640, 240, false, false},
    };
    for (const auto& c : cases) {
        gp1(0x08000000 | c.mode);
        gp1(0x07000000 | c.vertical_range);
        const GpuDisplayMode mode = gpu_display_mode();
        EXPECT_EQ(mode.width, c.width) << c.mode;
        EXPECT_EQ(mode.height, c.height) << c.mode;
        EXPECT_EQ(mode.colour_24, c.colour_24) << c.mode;
        EXPECT_EQ(mode.interlaced, c.interlaced) << c.mode;
        // The mode's bit 6 lands in the status below the other six: 0x41 reads back as 1 | 1 << 1,
        // which is 3.
        EXPECT_EQ(status() >> 16 & 0x7F, c.mode >> 6 | (c.mode & 0x3F) << 1) << c.mode;
    }
}

TEST_F(Gpu, VideoModeSetsTheGamesRate) {
    // Bit 3 of the mode selects PAL. The reset below goes back to the NTSC rate.
    gp1(0x08000008);
    EXPECT_NEAR(pace_game_rate, 49.75, 0.01);
    EXPECT_EQ(gpu_lines_per_frame(), 314u);
    gp1(0);
    EXPECT_NEAR(pace_game_rate, 59.84, 0.01);
}

TEST_F(Gpu, OnlyANewDisplayStartIsAFlip) {
    const u64 before = gpu_flip_count();
    // The reset already left the start at 0, so this changes nothing.
    gp1(0x05000000);
    EXPECT_EQ(gpu_flip_count(), before);
    gp1(0x45000000 | 240 << 10 | 321);  // bit 30 does not count, nor an odd place
    EXPECT_EQ(gpu_flip_count(), before + 1);
    EXPECT_EQ(gpu_display_mode().x, 320);
    EXPECT_EQ(gpu_display_mode().y, 240);
    gp1(0x25000000);  // no command
    EXPECT_EQ(gpu_display_mode().x, 320);
}

TEST_F(Gpu, AnswersQuestionsAboutItsState) {
    gp0({0xE2000000 | 0x12345, 0xE3000000 | 7 << 10 | 5, 0xE4000000 | 200 << 10 | 300,
         0xE5000000 | 0x7FF << 11 | 0x400});
    EXPECT_EQ(ask(2), 0x12345u);
    EXPECT_EQ(ask(3), 7u << 10 | 5);
    EXPECT_EQ(ask(4), 200u << 10 | 300);
    EXPECT_EQ(ask(5), 0x7FFu << 11 | 0x400);
    EXPECT_EQ(ask(7), 2u);
    // Questions without an answer leave the data port alone, so the 2 from question 7 is read
    // again.
    EXPECT_EQ(ask(0), 2u);  // the last answer stays
    EXPECT_EQ(ask(6), 2u);
}

TEST_F(Gpu, StatusTellsItsState) {
    gp0({0xE1000000 | 0xDFF, 0xE6000003});
    // Bit 11 of the page word appears as status bit 15, and the two mask settings as bits 11 and
    // 12.
    EXPECT_EQ(status() & 0x9FFF, 0x9DFFu | 0x1800);
    gp1(0x03000000);
    gp0({0x1F000000});
    gp1(0x04000002);
    // The list below runs from the lowest bit, 23, upwards; a 0 there means that the display is
    // on.
    EXPECT_EQ(status() >> 23 & 0xFF,
              0b10101110u);  // on, interrupt, DMA wanted, ready, nothing to send, ready, direction 2
    gp1(0x02000000);
    gp1(0x04000003);
    // In direction 3 the DMA bit follows the one for data to send, so both stay 0 until the VRAM
    // read below begins.
    EXPECT_EQ(status() >> 23 & 0xFF, 0b11101000u);
    gp0({0xC0000000, 0, place(1, 1)});
    EXPECT_EQ(status() >> 23 & 0xFF, 0b11111100u);
}

TEST_F(Gpu, TransfersPassTwoPixelsAWord) {
    gpu_renderer = gpu_create_soft_renderer();
    // Three pixels fill a word and a half, and the 0xFFFF left over is dropped. The row wraps from
    // column 1023 to columns 0 and 1 of the same line.
    gp0({0xA0000000, place(1023, 511), place(3, 1), 0x00020001, 0xFFFF0003});
    EXPECT_EQ(gpu_vram[511][1023], 1);
    EXPECT_EQ(gpu_vram[511][1], 3);
    EXPECT_EQ(gpu_vram[511][2], 0);
    EXPECT_EQ(gpu_vram_copy[511][0], 2);

    gp0({0xC0000000, place(0, 511), place(3, 1)});
    EXPECT_EQ(gpu_read_data(), 0x00030002u);
    EXPECT_EQ(gpu_read_data(), 0u);
    EXPECT_FALSE(status() >> 27 & 1);

    gp0({0xA0000000, 0, place(4, 1), 0x00050005});  // given up half way
    gp1(0x01000000);
    // Had the reset not ended the upload, this word would be taken for its missing two pixels.
    gp0({0x68000000 | 0xFFFFFF, place(9, 9)});
    EXPECT_EQ(gpu_vram[0][0], 0);
    EXPECT_EQ(gpu_vram[9][9], 0x7FFF);
    EXPECT_EQ(gpu_vram_copy[9][9], 0);  // drawing never gets there
}

TEST_F(Gpu, PolylinesRunUntilTheirEnd) {
    std::vector<u32> words{0x48000000, place(0, 0), 0x55555555};  // too early: a place like any other
    for (s32 i = 0; i < 100; ++i) words.push_back(place(i, i));
    // Only these bits mark an end, so this stops the line just as 0x55555555 does further on.
    words.push_back(0x50005000);
    words.insert(words.end(), {0x58000001, place(1, 1), 2, place(2, 2), 3, place(3, 3), 0x55555555});
    words.insert(words.end(), {0x68000000, place(7, 7)});
    gpu_gp0_block(words.data(), u32(words.size()));
    // The first polyline has 102 places and so 101 lines. The shaded one adds 2, and the rectangle
    // behind it adds 1, which shows that the end mark was consumed.
    ASSERT_EQ(renderer->drawn.size(), 101u - 2 + 2 + 1);  // the two lines to the early word are too long
    const Primitive& last = renderer->drawn[100];
    EXPECT_EQ(last.vertex[0].x, 2);
    EXPECT_EQ(last.vertex[0].r, 2);
    EXPECT_EQ(last.vertex[1].r, 3);
    EXPECT_EQ(renderer->drawn.back().kind, Primitive::rectangle);
}

TEST_F(Gpu, RecordsCarryTheirState) {
    // The page here is 0x0A00, bits 11 and 9. A polygon's page does not set bit 9, so the record
    // shows 0x800.
    const u32 textured_triangle[] = {0x24808080, place(0, 0), 0x00400000, place(9, 0), 0x0A000000, place(0, 9), 0};
    gpu_gp0_block(textured_triangle, 7);  // the page's bit 11 disables the texture, where that is allowed
    gp1(0x09000001);
    gpu_gp0_block(textured_triangle, 7);
    gp0({0x60000000, place(0, 0), place(0, 5), 0x02000000, 0, 0});  // no width: nothing, and the next packet is whole
    ASSERT_EQ(renderer->drawn.size(), 2u);
    EXPECT_EQ(renderer->drawn[0].mode, u32(kTextured));
    EXPECT_EQ(renderer->drawn[0].state.clut, 0x40);
    EXPECT_EQ(renderer->drawn[0].state.texpage, 0x800);
    EXPECT_EQ(renderer->drawn[1].mode, 0u);
    EXPECT_EQ(renderer->calls.back(), "fill");
}

TEST_F(Gpu, PacketsOfOtherViewsOnlySetState) {
    gpu_packet_marks.left_out = true;
    // The triangle's page 5 must still take effect, since packets that are drawn later may rely on
    // it, as the sprite below does.
    gp0({0x24808080, place(0, 0), 0x00400000, place(9, 0), 0x00050000, place(0, 9), 0, 0x02000000, 0, place(16, 1)});
    EXPECT_TRUE(renderer->drawn.empty());
    EXPECT_TRUE(renderer->calls.empty());
    gpu_packet_marks = {};
    gp0({0x64000000, 0, 0, place(1, 1)});
    EXPECT_EQ(renderer->drawn[0].state.texpage, 5);
}

TEST_F(Gpu, VerticesKnowWhereTheyReallyLie) {
    world_vertices.precise = true;
    world_vertices.keep(10, 20, 0.25f, 0.5f, 3);
    world_vertices.keep(-30, 20, 0.75f, 0, 4);
    const auto draw = [&](s32 third_x) {
        renderer->drawn.clear();
        // The offset of 100 shows that vertices are looked up by the place in their packet, before
        // the offset is added.
        gp0({0xE5000000 | 100, 0x20000000, place(10, 20), place(-30, 20), place(third_x, 40)});
        return renderer->drawn.at(0);
    };
    Primitive triangle = draw(0);
    EXPECT_EQ(triangle.vertex[0].fx, 0.25f);
    EXPECT_EQ(triangle.vertex[1].fx, 0.75f);
    EXPECT_EQ(triangle.vertex[0].w, 1);  // one is unknown
    // Depths are used only once all three corners are known; until then each has a w of 1.
    world_vertices.keep(1, 40, 0, 0, 5);
    EXPECT_EQ(draw(1).vertex[1].w, 4);
    // A kept place outlives one change of frame but not the second.
    world_vertices.next_frame();
    EXPECT_EQ(draw(1).vertex[1].w, 4);
    world_vertices.next_frame();
    EXPECT_EQ(draw(1).vertex[0].fx, 0);  // too old
}

// The game computes its vertices with it: also while nobody sees them.
TEST_F(Gpu, TheWiderViewFollowsTheWindowAtVerticalBlanks) {
    gpu_renderer.reset();
    settings.aspect = Settings::aspect_wide;
    settings.window_width = 2400;
    settings.window_height = 900;
    // The factor is 4:3 divided by the picture's shape, in 65536ths. 16:9 gives 3/4 or 0xC000, and
    // 2400 by 900 gives 1/2 or 0x8000. New settings count only from the next blank.
    EXPECT_EQ(widescreen.factor, 0xC000);
    gpu_flip();
    EXPECT_EQ(widescreen.factor, 0x8000);
    settings = {};
    gpu_flip();
    EXPECT_EQ(widescreen.factor, 0xC000);
}

TEST_F(Gpu, AVerticalBlankShowsThePicture) {
    pace_set_fast(true);  // a busy machine leaves out none
    gpu_flip();
    EXPECT_EQ(renderer->calls, (std::vector<std::string>{"begin_frame", "present"}));

    gpu_renderer = gpu_create_soft_renderer();
    gp1(0x03000000);
    gp1(0x05000000 | 511 << 10 | 1022);
    gp0({0xA0000000, place(1022, 511), place(3, 2), 0x7C00001F, 0x000103E0, 0x00030002});
    gpu_flip();
    ASSERT_EQ(headless_picture.width, 256u);
    EXPECT_EQ(headless_picture.pixels[0], 0xFF0000FF);
    EXPECT_EQ(headless_picture.pixels[1], 0xFFFF0000);
    EXPECT_EQ(headless_picture.pixels[2], 0xFF00FF00);  // VRAM's left edge
    EXPECT_EQ(headless_picture.pixels[256], 0xFF000008);
    // Three bytes now make a pixel. The line's bytes are 1F 00 00 7C E0 03, so the first pixel is
    // 1F 00 00 and the second 7C E0 03, red first.
    gp1(0x08000010);  // the same memory as bytes
    gpu_flip();
    EXPECT_EQ(headless_picture.pixels[0], 0xFF00001F);
    EXPECT_EQ(headless_picture.pixels[1], 0xFF03E07C);
    pace_set_fast(false);
}

}  // namespace
