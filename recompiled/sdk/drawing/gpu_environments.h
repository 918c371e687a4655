// Where the GPU draws, and what of it the display shows. The game has one pair of these for each of its two pictures.
#pragma once
#include "sdk/drawing/gpu_library.h"

enum VideoMode : u32 { kNtsc, kPal };
u32 sdk_set_video_mode(u32 mode);  // gives the old one
u32 sdk_get_video_mode();

struct DispEnv {
    GpuRect area;    // what is shown; its size selects the resolution
    GpuRect screen;  // where on the screen; width and height 0: all of it
    Ram<u8> interlace, colour_24;
    Ram<u8> video_mode;  // written when it is put
    Ram<u8> spare;
};
static_assert(sizeof(DispEnv) == 20);

struct DrawEnv {
    GpuRect clip;
    Ram<s16> offset_x, offset_y;
    GpuRect texture_window;
    Ram<u16> texture_page;
    Ram<u8> dither, draw_on_display;
    Ram<u8> has_background, r, g, b;  // the clip area is filled first
    Ram<u32> packet[16];              // all of this in command words
};
static_assert(sizeof(DrawEnv) == 92);

Ptr<DispEnv> sdk_gpu_set_def_disp_env(Ptr<DispEnv>, s16 x, s16 y, s16 w, s16 h);
Ptr<DrawEnv> sdk_gpu_set_def_draw_env(Ptr<DrawEnv>, s16 x, s16 y, s16 w, s32 h);
Ptr<DispEnv> sdk_gpu_put_disp_env(CpuState&, Ptr<DispEnv>);
Ptr<DrawEnv> sdk_gpu_put_draw_env(CpuState&, Ptr<DrawEnv>);

// Packets for the game's own lists. The first gives the number of its words, the others the last setting.
u32 sdk_gpu_set_draw_env(Packet, Ptr<DrawEnv>);

// Single command words
u32 sdk_gpu_tex_window_word(Ptr<GpuRect> window);  // 0 for none
u32 sdk_gpu_area_start_word(s16 x, s16 y);
u32 sdk_gpu_area_end_word(s16 x, s16 y);
u32 sdk_gpu_offset_word(u32 x, u32 y);
