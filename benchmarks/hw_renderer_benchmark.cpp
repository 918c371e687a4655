// A busy frame on its way to the graphics card: 4,000 textured quads through the GPU front end and the hardware
// renderer.
#include "graphics/gpu.h"
#include "graphics/hardware/hw_renderer.h"
#include "host/settings.h"
#include "tests/graphics/fake_device.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

namespace {

// Pieces of 8 texture pages, all over a screen of 320 x 240; every eighth one is half transparent.
std::vector<u32> busy_frame(u32 primitives) {
    std::mt19937 random(1);
    const auto number = [&](u32 below) { return u32(random() % below); };
    std::vector<u32> packets;
    for (u32 i = 0; i < primitives; ++i) {
        const u32 x = number(300), y = number(220), size = 4 + number(28), page = 5 + i * 8 / primitives,
                  clut = 480 << 6;
        const u32 u = number(8) * 32, v = number(8) * 32, command = i % 8 ? 0x2C808080 : 0x2E808080;
        const auto corner = [&](u32 dx, u32 dy, u32 high) {
            packets.push_back((y + dy) << 16 | (x + dx));
            packets.push_back(high << 16 | (v + dy) << 8 | (u + dx));
        };
        packets.push_back(command);
        corner(0, 0, clut);
        corner(size, 0, page);
        corner(0, size, 0);
        corner(size, size, 0);
    }
    return packets;
}

void draw_busy_frame(benchmark::State& state, Settings::TextureFiltering filtering) {
    settings = {};
    settings.resolution_scale = 4;
    settings.texture_filtering = filtering;
    FakeDevice::Log log;
    gpu_renderer = std::make_unique<HwRenderer>(std::make_unique<FakeDevice>(log));
    gpu_reset();
    const std::vector<u32> packets = busy_frame(4000);
    for (auto _ : state) {
        gpu_renderer->begin_frame();
        gpu_gp0_block(packets.data(), u32(packets.size()));
        gpu_renderer->flush();
        log = {};
    }
    gpu_renderer.reset();
}
BENCHMARK_CAPTURE(draw_busy_frame, plain, Settings::nearest)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(draw_busy_frame, xbr, Settings::xbr)->Unit(benchmark::kMillisecond);

}  // namespace
