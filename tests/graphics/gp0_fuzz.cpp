// Any words at the graphics processor's ports: neither it nor one of its renderers crashes or hangs.
#include "graphics/gpu.h"
#include "graphics/hardware/hw_renderer.h"
#include "host/settings.h"
#include "tests/graphics/fake_device.h"

#include <cstring>

static FakeDevice::Log asked;

static std::unique_ptr<Renderer> make_hw_renderer() {
    settings.resolution_scale = 2;
    settings.texture_filtering = Settings::xbr;
    settings.xbr_cache_mb = 4;
    return std::make_unique<HwRenderer>(std::make_unique<FakeDevice>(asked));
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    static std::unique_ptr<Renderer> renderers[] = {gpu_create_soft_renderer(), make_hw_renderer()};
    if (size == 0) return 0;
    std::unique_ptr<Renderer>& renderer = renderers[*data & 1];
    gpu_renderer = std::move(renderer);
    gpu_write_reg(4, 0);  // VRAM stays: clearing it would take most of the time
    // A word in 16 goes to the display's port, and reads a little.
    for (std::size_t at = 1; at + 5 <= size; at += 5) {
        u32 word;
        std::memcpy(&word, data + at + 1, sizeof word);
        if (data[at] >= 16) {
            gpu_gp0_write(word);
            continue;
        }
        gpu_write_reg(4, word);
        gpu_read_data();
        if (data[at] > 0) continue;
        gpu_renderer->begin_frame();
        gpu_renderer->present(gpu_display_mode());
    }
    renderer = std::move(gpu_renderer);
    asked = {};
    return 0;
}
