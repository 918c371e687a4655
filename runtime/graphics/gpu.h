// The graphics processor as the game sees it: two ports, the packets that arrive there, the display's registers and
// the end of a frame. What it draws goes to the Renderer.
#pragma once
#include "host/types.h"

constexpr s32 kVramWidth = 1024, kVramHeight = 512;

struct GpuDisplayMode {
    s32 x, y;  // where the picture begins in VRAM
    s32 width, height;
    bool colour_24, enabled, interlaced;
};

void gpu_init();   // start-up
void gpu_reset();  // soft reset
u32 gpu_read_reg(u32 port);
void gpu_write_reg(u32 port, u32 value);

void gpu_gp0_write(u32 word);
void gpu_gp0_block(const u32* words, u32 count);
u32 gpu_read_data();

// The packet that the DMA walk hands over: where it lies, and what the additions say of it.
struct GpuPacketMarks {
    u32 address;
    bool left_out;  // belongs to another player's view: its state counts, its drawing does not
    u32 hud_class;
};
inline GpuPacketMarks gpu_packet_marks;

GpuDisplayMode gpu_display_mode();
u32 gpu_cycles_per_line();  // CPU cycles
u32 gpu_lines_per_frame();
u64 gpu_flip_count();  // frames that the game has shown
void gpu_flip();       // the vertical blank: the frame is finished and presented

extern u16 gpu_vram[kVramHeight][kVramWidth];  // the front end's own copy
