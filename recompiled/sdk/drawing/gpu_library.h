// The game's way to the graphics processor. Work that is handed over runs at once or in its turn, and sdk_gpu_draw_sync
// waits for it. Until then pixels and display lists are used where they lie; a rectangle is free again at once.
#pragma once
#include "console/calls.h"
#include "sdk/drawing/gpu_lists.h"

struct GpuRect {
    Ram<s16> x, y, w, h;  // in VRAM, in pixels of 16 bits

    void set(s16 new_x, s16 new_y, s16 new_w, s16 new_h) {
        x = new_x;
        y = new_y;
        w = new_w;
        h = new_h;
    }
};

u32 sdk_gpu_reset(CpuState&, u32 mode);      // 0: everything, 1: only what is waiting or being drawn
u32 sdk_gpu_set_debug(CpuState&, u8 level);  // 1: reports bad rectangles, 2: every call. Gives the old level
u32 sdk_gpu_get_debug();
void sdk_gpu_set_disp_mask(CpuState&, bool on);  // the picture on the screen
u32 sdk_gpu_get_ode(CpuState&);                  // 1 while the display shows odd lines

s32 sdk_gpu_draw_sync(CpuState&, u32 mode);               // 0: waits. Others only ask: 0 when all is done
u32 sdk_gpu_draw_sync_callback(CpuState&, u32 callback);  // runs whenever all is done. Gives the old one

// These give how many operations are waiting now, or -1 when the GPU does not answer.
s32 sdk_gpu_clear_image(CpuState&, Ptr<GpuRect>, u8 r, u8 g, u8 b);
s32 sdk_gpu_clear_shown_image(CpuState&, Ptr<GpuRect>, u8 r, u8 g, u8 b);  // where the display shows it as well
s32 sdk_gpu_load_image(CpuState&, Ptr<GpuRect> to, Ptr<Ram<u32>> pixels);
s32 sdk_gpu_store_image(CpuState&, Ptr<GpuRect> from, Ptr<Ram<u32>> pixels);
s32 sdk_gpu_draw_otag(CpuState&, Packet first);

Packet sdk_gpu_clear_otag_r(CpuState&, Packet table, u32 entries);  // drawing begins with its last entry

// Colour tables in VRAM. The id is how primitives name one.
u16 sdk_gpu_clut_id(u32 x, u32 y);
u16 sdk_gpu_load_clut(CpuState&, Ptr<Ram<u32>> colours, u32 x, u32 y);    // 256 of them
u16 sdk_gpu_load_clut16(CpuState&, Ptr<Ram<u32>> colours, u32 x, u32 y);  // 16
