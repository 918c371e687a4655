#include "graphics/gpu.h"

#include "console/scheduler.h"
#include "graphics/gpu_state.h"
#include "graphics/gpu_trace.h"
#include "graphics/in_between/interp.h"
#include "graphics/renderer.h"
#include "host/log.h"
#include "host/pacing.h"
#include "host/platform.h"

#include <algorithm>

constexpr u32 kGp1 = 4;  // the ports' places in the memory map; GP0 lies at 0

static u32 cycles_per_line = 2152, lines_per_frame = 263;  // of the video mode
static u64 flip_count;

// GP1 00 leaves these alone.
static bool texture_disable_allowed;
static u32 data_latch;  // the last word that the read port gave

bool gpu_texture_disabled() { return texture_disable_allowed && (gpu.draw.texpage & 0x800); }

static void set_video_mode(u32 bits) {
    const bool pal = bits & 8;
    gpu.display_mode = bits;
    const u32 cycles = pal ? 2168 : 2152, lines = pal ? 314 : 263;
    if (cycles == cycles_per_line && lines == lines_per_frame) return;
    cycles_per_line = cycles;
    lines_per_frame = lines;
    pace_game_rate = kCpuClock / (lines * cycles);
    log_printf("gpu: %s video mode, %u lines a frame (%.2f Hz)\n", pal ? "PAL" : "NTSC", lines, pace_game_rate);
}

static void reset_registers() {
    gpu = {};
    set_video_mode(0);
}

void gpu_reset() {
    std::fill_n(gpu_vram[0], kVramWidth * kVramHeight, 0);
    std::fill_n(gpu_vram_copy[0], kVramWidth * kVramHeight, 0);
    gpu_vram_changed();
    gpu_anchoring_reset();
    reset_registers();
    texture_disable_allowed = false;
    data_latch = 0;
    gpu_field = 0;
    if (!gpu_renderer) return;
    gpu_renderer->upload(0, 0, kVramWidth, kVramHeight, gpu_vram[0], {});
    gpu_renderer->flush();
}

void gpu_init() { gpu_reset(); }

u32 gpu_cycles_per_line() { return cycles_per_line; }
u32 gpu_lines_per_frame() { return lines_per_frame; }
u64 gpu_flip_count() { return flip_count; }

GpuDisplayMode gpu_display_mode() {
    static constexpr s32 kWidths[] = {256, 320, 512, 640};
    const s32 lines = s32(gpu.vertical_range >> 10 & 0x3FF) - s32(gpu.vertical_range & 0x3FF);
    const s32 height = lines > 0 && lines <= 256 ? lines : 240;
    return {.x = s32(gpu.display_x),
            .y = s32(gpu.display_y),
            .width = gpu.display_mode & 0x40 ? 368 : kWidths[gpu.display_mode & 3],
            .height = gpu.is_interlaced() ? height * 2 : height,
            .colour_24 = (gpu.display_mode & 0x10) != 0,
            .enabled = !gpu.display_disabled,
            .interlaced = gpu.is_interlaced()};
}

static void set_display_start(u32 x, u32 y) {
    if (x != gpu.display_x || y != gpu.display_y) {
        gpu.display_x = x;
        gpu.display_y = y;
        interp_display_start(gpu_display_mode());
        ++flip_count;
        gpu_new_frame_window();
    }
    if (!gpu_trace_active()) return;
    log_printf("  display %u,%u\n", x, y);
    static int stacks = 2;
    if (stacks > 0 && stacks--) platform_log_stack();
}

static void answer_question(u32 question) {
    const DrawState& draw = gpu.draw;
    switch (question) {
        case 2:
            data_latch =
                draw.window_mask_x | draw.window_mask_y << 5 | draw.window_offset_x << 10 | draw.window_offset_y << 15;
            break;
        case 3: data_latch = u32(draw.area_x1 | draw.area_y1 << 10); break;
        case 4: data_latch = u32(draw.area_x2 | draw.area_y2 << 10); break;
        case 5: data_latch = (gpu.offset_x & 0x7FF) | (gpu.offset_y & 0x7FF) << 11; break;
        case 7: data_latch = 2; break;  // the chip's version
    }
}

static void write_gp1(u32 value) {
    gpu_flush_2d();
    const u32 command = value >> 24 & 0x3F;
    switch (command) {
        case 0x00: return reset_registers();
        case 0x01:
            gpu_abandon_packet();
            gpu.upload = {};
            return;
        case 0x02: gpu.interrupt = false; return;
        case 0x03: gpu.display_disabled = value & 1; return;
        case 0x04: gpu.dma_direction = value & 3; return;
        case 0x05: return set_display_start(value & 0x3FE, value >> 10 & 0x1FF);
        case 0x06: gpu.horizontal_range = value & 0xFFFFFF; return;
        case 0x07: gpu.vertical_range = value & 0xFFFFF; return;
        case 0x08: return set_video_mode(value & 0x7F);
        case 0x09: texture_disable_allowed = value & 1; return;
    }
    if (command >> 4 == 1) answer_question(value & 7);
}

static u32 read_status() {
    const u32 line = u32(sched_cpu_cycles() / cycles_per_line % lines_per_frame);
    const bool interlaced = gpu.is_interlaced(), sends = gpu.read.active;
    const bool odd = line < 240 && (interlaced ? gpu_field : line & 1);
    const bool wants_dma = gpu.dma_direction == 3 ? sends : gpu.dma_direction != 0;
    const u32 mode = gpu.display_mode;
    return (gpu.draw.texpage & 0x7FFu) | gpu.draw.set_mask << 11 | gpu.draw.check_mask << 12 |
           (interlaced ? gpu_field : 1u) << 13 | (gpu.draw.texpage >> 11 & 1u) << 15 | (mode >> 6) << 16 |
           (mode & 0x3F) << 17 | gpu.display_disabled << 23 | gpu.interrupt << 24 | wants_dma << 25 | 1u << 26 |
           sends << 27 | 1u << 28 | gpu.dma_direction << 29 | u32(odd) << 31;
}

u32 gpu_read_data() {
    if (gpu.read.active) {
        const u32 low = gpu_next_pixel();
        data_latch = low | gpu_next_pixel() << 16;
    }
    return data_latch;
}

u32 gpu_read_reg(u32 port) { return port == kGp1 ? read_status() : gpu_read_data(); }

void gpu_write_reg(u32 port, u32 value) {
    if (port == kGp1) write_gp1(value);
    else gpu_gp0_write(value);
}
