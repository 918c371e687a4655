// Both renderers get the same work, and must leave the same VRAM.
#include "graphics/gpu.h"
#include "graphics/renderer.h"
#include "host/display.h"
#include "host/platform.h"
#include "host/settings.h"
#include "tests/graphics/display_list.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace {

using Picture = std::vector<u16>;

struct D3DRendererTest : testing::Test {
    static void SetUpTestSuite() {
        _putenv("VG_HIDDEN=1");
        static const bool window = platform_create_window();
        ASSERT_TRUE(window);
    }
    ~D3DRendererTest() override { gpu_renderer.reset(); }

    static void start(int scale, Settings::AntiAliasing anti_aliasing = Settings::aa_off) {
        settings = {};
        settings.resolution_scale = scale;
        settings.anti_aliasing = anti_aliasing;
        settings.true_color = false;
        gpu_renderer = gpu_create_d3d_renderer();
        ASSERT_TRUE(gpu_renderer);
        gpu_reset();
    }

    static void run(const std::vector<u32>& packet) { gpu_gp0_block(packet.data(), u32(packet.size())); }
    static Picture read_back() {
        gpu_renderer->read_back(0, 0, kVramWidth, kVramHeight);
        return vram();
    }
    static Picture vram() { return {gpu_vram[0], gpu_vram[0] + kVramWidth * kVramHeight}; }

    // What the software renderer makes of it.
    static Picture run_in_software(const Picture& before, const std::vector<u32>& packet) {
        std::unique_ptr<Renderer> card = std::exchange(gpu_renderer, gpu_create_soft_renderer());
        std::memcpy(gpu_vram, before.data(), sizeof gpu_vram);
        run(packet);
        gpu_renderer = std::move(card);
        return vram();
    }
};

int difference(u16 a, u16 b) {
    int largest = (a ^ b) & 0x8000 ? 32 : 0;
    for (const int shift : {0, 5, 10}) largest = std::max(largest, std::abs((a >> shift & 31) - (b >> shift & 31)));
    return largest;
}

struct Comparison {
    int drawn = 0, wrong = 0;

    void add(const Picture& before, const Picture& wanted, const Picture& found, int tolerance) {
        for (std::size_t i = 0; i < wanted.size(); ++i) {
            drawn += wanted[i] != before[i] || found[i] != before[i];
            wrong += difference(wanted[i], found[i]) > tolerance;
        }
    }
};

// Where an edge runs exactly through a pixel, or a texture coordinate lies exactly between two texels, the card may
// decide otherwise: that is a pixel here and there. Everything without slanted edges is exact.
struct Comparisons {
    Comparison textured, polygons, lines, blended, straight;

    void add(u32 command, const Picture& before, const Picture& wanted, const Picture& found) {
        const bool polygon = command >= 0x20 && command < 0x40, line = command >= 0x40 && command < 0x60;
        const bool rectangle = command >= 0x60 && command < 0x80;
        // Quads and lines that cross themselves are blended twice.
        if (polygon && (command & 4)) textured.add(before, wanted, found, 2);
        else if (polygon) polygons.add(before, wanted, found, 2);
        else if (line) lines.add(before, wanted, found, 2);
        else if (rectangle && (command & 2)) blended.add(before, wanted, found, 1);
        else straight.add(before, wanted, found, 0);
    }
};

Comparisons compare_random_lists(u32 seeds, int packets) {
    Comparisons result;
    for (u32 seed = 0; seed < seeds; ++seed) {
        gpu_reset();
        DisplayList list(seed);
        Picture before = D3DRendererTest::vram();
        for (int i = 0; i < packets; ++i) {
            const std::vector<u32> packet = i < packets / 8 ? list.upload() : list.next();
            D3DRendererTest::run(packet);
            const Picture found = D3DRendererTest::read_back(), wanted = D3DRendererTest::run_in_software(before, packet);
            result.add(packet[0] >> 24, before, wanted, found);
            if (found != wanted) gpu_renderer->upload(0, 0, kVramWidth, kVramHeight, wanted.data(), {});
            before = wanted;
        }
    }
    return result;
}

TEST_F(D3DRendererTest, DrawsWhatTheSoftwareRendererDraws) {
    start(1);
    const Comparisons result = compare_random_lists(8, 150);
    EXPECT_GT(result.straight.drawn, 1000000);
    EXPECT_EQ(result.straight.wrong, 0);
    EXPECT_GT(result.blended.drawn, 5000);
    EXPECT_EQ(result.blended.wrong, 0);
    for (const Comparison& slanted : {result.polygons, result.textured, result.lines}) {
        EXPECT_GT(slanted.drawn, 10000);
        EXPECT_LT(slanted.wrong, slanted.drawn / 50);
    }
}

// A read-back takes from each enlarged pixel the place where the console would have drawn it. Lines are thicker or
// thinner there, and slanted textures show the texels between those that the console picks.
TEST_F(D3DRendererTest, LargerTargetsGiveTheGameTheSamePixels) {
    const struct {
        int scale, packets;
    } runs[] = {{2, 80}, {4, 60}, {8, 30}};
    for (const auto [scale, packets] : runs) {
        start(scale);
        const Comparisons result = compare_random_lists(1, packets);
        EXPECT_EQ(result.straight.wrong + result.blended.wrong, 0) << scale;
        EXPECT_LE(result.polygons.wrong, result.polygons.drawn / 50) << scale;
    }
}

}  // namespace
