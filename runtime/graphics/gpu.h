// The graphics processor as the game sees it: two ports, the packets that arrive there, the display's registers and
// the end of a frame. What it draws goes to the Renderer.
#pragma once
#include "graphics/vram.h"

struct GpuDisplayMode {
    s32 x, y;  // where the picture begins in VRAM
    s32 width, height;
    bool colour_24, enabled, interlaced;
};

void gpu_init();                          // start-up
void gpu_reset();                         // soft reset
u32 gpu_read_reg(u32 port);               // 0 data, 4 status
void gpu_write_reg(u32 port, u32 value);  // 0 packets, 4 display control

void gpu_gp0_write(u32 word);
void gpu_gp0_block(const u32* words, u32 count);
u32 gpu_read_data();

// What is known about the packet being handed over: the DMA walk and the additions set it, and clear it afterwards.
struct GpuPacketMarks {
    u32 address = 0;        // where it lies in RAM, or a tag of the additions' own
    bool left_out = false;  // belongs to another player's view: its state counts, its drawing does not
    u32 hud_class = 0;
    bool injected = false;  // made by the additions, not by the game
};
inline GpuPacketMarks gpu_packet_marks;

GpuDisplayMode gpu_display_mode();
u32 gpu_cycles_per_line();  // CPU cycles
u32 gpu_lines_per_frame();
u64 gpu_flip_count();  // frames that the game has shown
void gpu_flip();       // the vertical blank: the frame is finished and presented

// Pictures from outside the game, and a chance to replace one of the game's own on its way to the renderer.
void gpu_upload_rect(s32 x, s32 y, s32 width, s32 height, const u16* pixels);
inline const u16* (*gpu_replace_upload)(s32 x, s32 y, s32 width, s32 height, const u16* pixels) = nullptr;
