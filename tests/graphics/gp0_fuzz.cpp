// Any words at the graphics processor's ports: it neither crashes nor hangs.
#include "graphics/gpu.h"
#include "graphics/renderer.h"

#include <cstring>

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    if (!gpu_renderer) gpu_renderer = gpu_create_soft_renderer();
    gpu_write_reg(4, 0);  // VRAM stays: clearing it would take most of the time
    // A word in 16 goes to the display's port, and reads a little.
    for (std::size_t at = 0; at + 5 <= size; at += 5) {
        u32 word;
        std::memcpy(&word, data + at + 1, sizeof word);
        if (data[at] < 16) {
            gpu_write_reg(4, word);
            gpu_read_data();
        } else {
            gpu_gp0_write(word);
        }
    }
    return 0;
}
