/*
 * Checks the software renderer by giving the same packets to it and to the slow reference, then
 * comparing the whole video memory after every packet. Both sides carry settings and pixels from
 * one packet to the next, so they have to start alike and see the same sequence. Random lists
 * cover the breadth of commands, and a second test goes for triangles close to the size limit.
 */
#include "graphics/gpu.h"
#include "graphics/renderer.h"
#include "tests/graphics/display_list.h"
#include "tests/graphics/reference_drawer.h"

#include <gtest/gtest.h>
#include <cstring>
#include <random>

namespace {

struct SoftRendererTest : testing::Test {
    SoftRendererTest() {
        gpu_renderer = gpu_create_soft_renderer();
        gpu_reset();
    }
    ~SoftRendererTest() override { gpu_renderer.reset(); }

    // One packet through both.
    static void draw_and_compare(ReferenceDrawer& reference, const std::vector<u32>& packet) {
        gpu_gp0_block(packet.data(), u32(packet.size()));
        reference.execute(packet);
        if (std::memcmp(gpu_vram, reference.vram().data(), sizeof gpu_vram) == 0) return;
        const u16* drawn = gpu_vram[0];
        // The first difference in row order is reported; an index of 3077 is shown as 5,3.
        const auto [ours, theirs] = std::mismatch(drawn, drawn + 1024 * 512, reference.vram().begin());
        const auto place = ours - drawn;
        FAIL() << std::hex << packet[0] << std::dec << " draws " << *ours << " instead of " << *theirs << " at "
               << place % 1024 << "," << place / 1024;
    }
};

TEST_F(SoftRendererTest, DrawsWhatTheReferenceDraws) {
    for (u32 seed = 0; seed < 24; ++seed) {
        gpu_reset();
        // A new reference begins with cleared memory and default settings, so the comparison holds
        // gpu_reset to the same state.
        ReferenceDrawer reference;
        DisplayList list(seed);
        for (int i = 0; i < 250; ++i) {
            // The first 20 packets are uploads, which gives the later textured ones something to
            // read.
            const std::vector<u32> packet = i < 20 ? list.upload() : list.next();
            draw_and_compare(reference, packet);
            // FAIL leaves just the helper. Without this the loop would go on with two memories
            // that already differ, and the first message would drown.
            ASSERT_FALSE(HasFailure()) << "seed " << seed << ", packet " << i;
        }
    }
}

// The last pixels of a long row are as exact as the first.
TEST_F(SoftRendererTest, LargeTrianglesStayExact) {
    std::mt19937 random(1);
    const auto any = [&](u32 mask) { return u32(random()) & mask; };
    ReferenceDrawer reference;
    draw_and_compare(reference, DisplayList(1).upload());
    for (u32 i = 0; i < 12; ++i) {
        // The two corners are 1019 by 509 apart, and the third lies within 1023 by 511, so the
        // triangle is just under the limit at which it would be dropped. The sum carries nothing
        // from x into y.
        const u32 corner = any(0x00010003), far_corner = corner + (509 << 16 | 1019), third = any(0x01FF03FF);
        draw_and_compare(reference, {0x34000000 | any(0xFFFFFF), corner, any(0xFFFF), any(0xFFFFFF), far_corner,
                                     0x01000000 | any(0xFFFF), any(0xFFFFFF), third, any(0xFFFF)});
        draw_and_compare(reference, {0x30000000 | any(0xFFFFFF), 1020, any(0xFFFFFF), 508 << 16 | any(3), any(0xFFFFFF),
                                     third | 1023});
    }
}

}  // namespace
